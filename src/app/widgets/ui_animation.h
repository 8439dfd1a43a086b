// The motions that all screens share. Each runs on the node that it is given, from where that node stands
// now. `done` is an action that follows the motion, such as screen::call([this] { ... }); null is none.
//
//     UIAnimation::popup(frame, screen::call([this] { enableButtons(); }));
#pragma once

#include <memory>

#include "engine/nodes/sprite.h"
#include "engine/nodes/sprite_frame.h"
#include "engine/scene/action.h"

struct QVListViewEventArgs;

class UIAnimation {
public:
    using Node = engine::Node;
    using Done = engine::FiniteAction*;

    static constexpr float DEFAULT_DURATION = 0.25f;
    static constexpr float DEFAULT_MOMENTUM = 0.5f;          // rate of the ease
    static constexpr float DEFAULT_OVER_MOVE_DISTANCE = 70;  // points beyond the window's width
    static constexpr float getDefaultDuration() { return DEFAULT_DURATION; }
    enum kLocation { kLeft = 0, kRight = 1, kFarLeft = 2, kFarRight = 3 };

    // ---- Slides. "From" jumps to the offset at once and comes back; "to" leaves.
    static void addEaseMoveFrom(Node* node, const engine::Point& offset, float duration, float rate,
                                Done done = nullptr);
    static void addEaseMoveTo(Node* node, const engine::Point& offset, float duration, float rate,
                              Done done = nullptr);
    // In from the right; rows in order take longer the later they stand.
    static void sliding(Node* node, float duration, Done done = nullptr);
    static void slidingInOrder(Node* node, int index, Done done = nullptr);
    static void slidingInOrder(Node* node, int index, float step);
    static void slidIn(Node* node, kLocation from, Done done = nullptr);
    static void slidIn(Node* node, Done done = nullptr) { slidIn(node, kRight, done); }
    static void slidOut(Node* node, Done done = nullptr, kLocation to = kLeft);
    // Up from below the window, and down again.
    static void grow(Node* node);
    static void shrink(Node* node);
    // Down from above the window, and up again.
    static void rollDown(Node* node, float duration, Done done = nullptr);
    static void rollUp(Node* node, float duration, Done done = nullptr);
    static void scrollUpperScreen(Node* node, Done done, float duration, float rate);

    // ---- Windows: open in 0.55 s, closed in 0.2 s.
    static void popup(Node* node, Done done = nullptr);
    static void popupClose(Node* node, Done done = nullptr);
    static engine::FiniteAction* createPopupAction();  // the caller sets the scale to 0
    static engine::FiniteAction* createPopupCloseAction();
    // Adds a darkening layer behind the node's children.
    static void backGroundGrayOut(Node* node);

    // ---- Fades and blinking
    static void fadeIn(Node* node, float duration);
    static void fadeOut(Node* node, float duration);
    // All below the node, not the node itself.
    static void fadeInAll(Node* node);
    static void fadeOutAll(Node* node);
    static void flashForever(Node* node, float duration = 0.7f);
    // Two nodes that start together take turns.
    static void flashForeverAlternateFirst(Node* node);
    static void flashForeverAlternateSecond(Node* node);
    static void fadeAwayRepeatForever(Node* node);
    static void fadeInSlideshowSpriteFrame(Node* node, engine::Animation* animation);

    // ---- Pointing and attention
    static void keepJumping(Node* node);
    static void keepPointToRight(Node* node);
    static void pointThisWayX(Node* node, float distance);
    static void pointThisWayY(Node* node, float distance);
    // These two take null.
    static void animateNewIcon(engine::Sprite* icon);
    static void animateFooterBadge(Node* badge, float scale);

    // ---- Marquees, without end
    static void scrollMarqueeUnitInfoSkill(engine::Sprite* label, float startOffset);
    // In by a + b, out by a - b, then `between`.
    static void scrollMarqueeBottomNaviBar(Node* label, float a, float b, Done between);

    // ---- Rows and other nodes that are pressed like a button
    static void runPushDownButtonAnimation(Node* node);
    // A release that is still under way is cut off, with the sound of a decision.
    static void runButtonReleaseAnimation(Node* node, Done done = nullptr);
    // The same for the touched item of a list; these two are part of app/views.
    static void runPushDownButtonAnimation(const QVListViewEventArgs* args);
    static void runButtonReleaseAnimation(const QVListViewEventArgs* args, Done done = nullptr);
};

// For whoever wants the motions as an object; they need none.
class UIAnimationAdapter {
public:
    static UIAnimationAdapter* getInstance();
    static std::unique_ptr<UIAnimation> create() { return std::make_unique<UIAnimation>(); }
    static void dispose(std::unique_ptr<UIAnimation> animation) { animation.reset(); }
};

// The press of rows: a little smaller and darker while the finger is down. A release goes back to the scale
// that the last press of this object found, on whichever node.
class ZQLegacyAnimationObject {
public:
    // Also the tags of the actions.
    enum kAnimType { kPress = 0, kRelease = 1, kFullPush = 2 };

    // The one that UIAnimation uses.
    static ZQLegacyAnimationObject& shared();

    void mRunPushDownButtonAnimation(engine::Node* node, engine::FiniteAction* done, kAnimType kind);
    static engine::FiniteAction* mMakePushDownButtonAnimationPush();
    engine::FiniteAction* mMakePushDownButtonAnimationRelease(engine::FiniteAction* done) const;
    engine::FiniteAction* mMakePushDownButtonAnimation(engine::FiniteAction* done) const;

    // Only the pause of a press, then `done`.
    static engine::FiniteAction* mRunWhiteInOutButtonAnimation(engine::Node* node,
                                                               engine::FiniteAction* done);
    static engine::FiniteAction* mMakeWhiteInOutButtonAnimation(engine::FiniteAction* done);

private:
    float savedScale_ = 1;
};
