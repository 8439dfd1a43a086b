// The base of the game's screens: a QVScene that can wait, under a waiting layer and with its touches and its
// back key locked. Beside it the small interfaces that screens mix in.
#pragma once

#include "app/scene/qv_scene.h"
#include "app/widgets/interaction_control.h"
#include "client/http/zq_http_error_event_handler.h"

class HttpLoadingLayer;

class SceneWaiting {
public:
    // A layer with this tag goes on taking touches under the lock.
    static constexpr int kExclusiveTag = 0x7FFFFFFF;

    explicit SceneWaiting(engine::Layer& scene) : scene_(scene) {}

    // Both false, and nothing changes, when it is so already.
    bool showLoadingLayer(int zOrder = 0);
    bool closeLoadingLayer();
    // Null while none shows (app/loading/http_loading_layer.h).
    HttpLoadingLayer* getLoadingLayer() const;

    // The lock alone, of the node and all below it.
    void beginInteractionControl(engine::Node* node) { lock_.lock(node, kExclusiveTag); }
    void loadInteraction() { lock_.unlock(); }

private:
    engine::Layer& scene_;
    engine::Ref<engine::Layer> loadingLayer_;
    InteractionLock lock_;
};

template <class T>
class ZQBaseScene : public tamselBase::QVScene<T>, public SceneWaiting, public ZQHttpErrorEventHandler {
public:
    ZQBaseScene() : SceneWaiting(static_cast<engine::Layer&>(*this)) {}

    // How a screen's layers reach it: the newest T that lives, or null.
    static T* mScene() { return tamselBase::QVScene<T>::thisInstance(); }
};

// For a screen with a help popup, which it shows only when the question says so.
template <class T>
class ZQAdviceDelegate {
public:
    virtual ~ZQAdviceDelegate() = default;
    virtual bool shouldShowAdvicePopup() { return false; }
    virtual void showAdvicePopup() {}
};
