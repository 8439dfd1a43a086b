// The corner of the title that belongs to the phone's game service: an icon that signs in, and for who is
// signed in a small window with sign-out and achievements. It follows the service by itself.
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
    bool signedIn_ = false;  // as it is shown
    // Its descendants.
    ZQButton* signedInIcon_ = nullptr;
    ZQButton* signedOutIcon_ = nullptr;
    engine::Layer* window_ = nullptr;
};
