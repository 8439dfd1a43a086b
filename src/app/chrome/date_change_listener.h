// The base class of all footers and of the home screen. When the day changes, it shows a message and then
// restarts the game from the start scene.
#pragma once

#include <string>

#include "app/scene/qv_scene.h"

class DateChangeWatcher {
public:
    virtual ~DateChangeWatcher() = default;

    virtual void setListenerScene(tamselBase::QVSceneBaseLayer* scene) { listenerScene_ = scene; }
    // If the day has changed, shows a message in a dialog and returns true.
    virtual bool checkDateChange();
    // Shows the dialog on the listener scene. Does nothing if no listener scene is set.
    virtual void showChangeDateDialog(const std::string& text);
    virtual void gotoStartScene(engine::Object* sender);

private:
    tamselBase::QVSceneBaseLayer* listenerScene_ = nullptr;  // the scene that shows the dialog
};

class DateChangeLayer : public engine::Layer, public DateChangeWatcher {};

template <class T>
using DateChangeListener = DateChangeWatcher;
template <class T>
using DateChangeListenerLayer = DateChangeLayer;
