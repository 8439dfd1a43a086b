// Tells the player that the game's day is over, and starts the game anew. Every footer can; the home screen,
// which has a dialog of its own, derives from the listener itself.
#pragma once

#include <string>

#include "app/scene/qv_scene.h"

class DateChangeWatcher {
public:
    virtual ~DateChangeWatcher() = default;

    virtual void setListenerScene(tamselBase::QVSceneBaseLayer* scene) { listenerScene_ = scene; }
    // True when the day has changed and the dialog is up.
    virtual bool checkDateChange();
    // On the listener scene, if there is one.
    virtual void showChangeDateDialog(const std::string& text);
    virtual void gotoStartScene(engine::Object* sender);

private:
    tamselBase::QVSceneBaseLayer* listenerScene_ = nullptr;  // this object itself, or what holds it
};

class DateChangeLayer : public engine::Layer, public DateChangeWatcher {};

template <class T>
using DateChangeListener = DateChangeWatcher;
template <class T>
using DateChangeListenerLayer = DateChangeLayer;
