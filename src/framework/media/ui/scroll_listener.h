// What a scroll view tells of the finger and of its own motion: the framework's view and the game's alike.
#pragma once

#include "engine/scene/touch.h"
#include "framework/media/worker/listeners.h"

namespace tamselApp::ui {

// Listeners may remove the view, its content or themselves inside any of these calls.
template <class View>
class ScrollListener : public util::ListenerBase<ScrollListener<View>> {
public:
    virtual ~ScrollListener() = default;
    // Asked before each step of a drag: the content follows only if every listener agrees.
    virtual bool scrollViewTouchWillMove(engine::Touch* touch, engine::Event* event) { return true; }
    virtual void scrollViewDidScroll(View* view) {}
    virtual void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) {}
    virtual void scrollViewTouchMoved(engine::Touch* touch, engine::Event* event) {}
    virtual void scrollViewTouchCancelled(engine::Touch* touch, engine::Event* event) {}
    virtual void scrollViewTouchEnded(engine::Touch* touch, engine::Event* event) {}
    // The touch was dropped without an end, for a second finger for example.
    virtual void scrollViewTouchForceCancelled() {}
    // A slide, a spring back or an animated move.
    virtual void scrollViewSlideBegan(View* view) {}
    virtual void scrollViewSlideEnded(View* view) {}
};

}  // namespace tamselApp::ui
