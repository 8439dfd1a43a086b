// The icon for the phone's game service, in a corner of the title screen. Tapping it signs the player in. If
// he is already signed in, it opens a small window for signing out and for the achievements. The layer
// updates itself when the state of the service changes.
#pragma once

#include "engine/scene/layer.h"

class ZQButton;

class PlayGameLayerListener {
public:
    virtual ~PlayGameLayerListener() = default;
    virtual void callbackLogin() = 0;
    virtual void callbackLogout() = 0;
    virtual void callbackAchive() = 0;
};

class GooglePlayGameLayer : public engine::Layer {
public:
    // The listener is not owned.
    static GooglePlayGameLayer* create(PlayGameLayerListener* listener);

    void setSignIn(bool signedIn);
    void setVisiblePlayWindow(bool visible);
    void update(float) override;

private:
    void initView(bool signedIn);
    void buttonCallback(Object* sender);

    PlayGameLayerListener* listener_ = nullptr;
    bool signedIn_ = false;  // the state that the icon shows
    // Descendant nodes of the layer.
    ZQButton* signedInIcon_ = nullptr;
    ZQButton* signedOutIcon_ = nullptr;
    engine::Layer* window_ = nullptr;
};
