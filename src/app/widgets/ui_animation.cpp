#include "app/widgets/ui_animation.h"

#include <cmath>

#include "app/sound/sound_manager.h"
#include "app/widgets/descendants.h"
#include "app/widgets/screen.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

// Only values that several animations share have a name here. The other numbers below are seconds, points and
// opacities.
namespace {

constexpr float kRowDistance = 320;
constexpr double kRowStep = 0.07;  // extra duration per row, in seconds
constexpr float kGrowSeconds = 0.5f;
constexpr float kFlashSeconds = 0.7f;

void run(Node* node, std::initializer_list<FiniteAction*> steps) {
    node->runAction(Sequence::create(steps));
}

void runForever(Node* node, std::initializer_list<FiniteAction*> steps) {
    node->runAction(RepeatForever::create(Sequence::create(steps)));
}

Point offsetOf(UIAnimation::kLocation location) {
    const bool far = location == UIAnimation::kFarLeft || location == UIAnimation::kFarRight;
    const bool left = location == UIAnimation::kLeft || location == UIAnimation::kFarLeft;
    const float distance =
        std::trunc(screen::size().width + (far ? UIAnimation::DEFAULT_OVER_MOVE_DISTANCE : 0));
    return {left ? -distance : distance, 0};
}

Point oneWindowUp() {
    return {0, screen::size().height};
}

void pointThisWay(Node* node, const Point& way) {
    runForever(node, {MoveBy::create(0.15f, way), MoveBy::create(0.15f, -way), Delay::create(0.5f)});
}

}  // namespace

// ---- Slides

void UIAnimation::addEaseMoveFrom(Node* node, const Point& offset, float duration, float rate, Done done) {
    const Point home = node->getPosition();
    node->setPosition(home + offset);
    run(node, {EaseOut::create(MoveTo::create(duration, home), rate), done});
}

void UIAnimation::addEaseMoveTo(Node* node, const Point& offset, float duration, float rate, Done done) {
    run(node, {EaseOut::create(MoveTo::create(duration, node->getPosition() + offset), rate), done});
}

void UIAnimation::sliding(Node* node, float duration, Done done) {
    addEaseMoveFrom(node, {kRowDistance, 0}, duration, DEFAULT_MOMENTUM, done);
}

void UIAnimation::slidingInOrder(Node* node, int index, Done done) {
    sliding(node, static_cast<float>((index + 1) * kRowStep), done);
}

void UIAnimation::slidingInOrder(Node* node, int index, float step) {
    sliding(node, static_cast<float>(index + 1) * step);
}

void UIAnimation::slidIn(Node* node, kLocation from, Done done) {
    addEaseMoveFrom(node, offsetOf(from), DEFAULT_DURATION, DEFAULT_MOMENTUM, done);
}

void UIAnimation::slidOut(Node* node, Done done, kLocation to) {
    addEaseMoveTo(node, offsetOf(to), DEFAULT_DURATION, DEFAULT_MOMENTUM, done);
}

void UIAnimation::grow(Node* node) {
    constexpr float kAlmostAtOnce = 50;
    addEaseMoveFrom(node, -oneWindowUp(), kGrowSeconds, kAlmostAtOnce);
}

void UIAnimation::shrink(Node* node) {
    addEaseMoveTo(node, -oneWindowUp(), kGrowSeconds, DEFAULT_MOMENTUM);
}

void UIAnimation::rollDown(Node* node, float duration, Done done) {
    addEaseMoveFrom(node, oneWindowUp(), duration, DEFAULT_MOMENTUM, done);
}

void UIAnimation::rollUp(Node* node, float duration, Done done) {
    addEaseMoveTo(node, oneWindowUp(), duration, DEFAULT_MOMENTUM, done);
}

void UIAnimation::scrollUpperScreen(Node* node, Done done, float duration, float rate) {
    run(node, {EaseIn::create(MoveBy::create(duration, oneWindowUp()), rate), done});
}

// ---- Popups

void UIAnimation::popup(Node* node, Done done) {
    node->setScale(0);
    run(node, {createPopupAction(), done});
}

void UIAnimation::popupClose(Node* node, Done done) {
    run(node, {createPopupCloseAction(), done});
}

FiniteAction* UIAnimation::createPopupAction() {
    return Together::create({EaseElasticOut::create(ScaleTo::create(0.3f, 1), 1.2f), FadeIn::create(0.55f)});
}

FiniteAction* UIAnimation::createPopupCloseAction() {
    return Together::create({EaseExponentialInOut::create(ScaleTo::create(0.18f, 0)), FadeOut::create(0.2f)});
}

void UIAnimation::backGroundGrayOut(Node* node) {
    ColorLayer* const shade = screen::add(node, ColorLayer::create({0, 0, 0, 0}), {.z = -1});
    shade->runAction(EaseExponentialInOut::create(FadeTo::create(0.9f, 115)));
}

// ---- Fades and blinking

void UIAnimation::fadeIn(Node* node, float duration) {
    node->runAction(FadeIn::create(duration));
}

void UIAnimation::fadeOut(Node* node, float duration) {
    node->runAction(FadeOut::create(duration));
}

void UIAnimation::fadeInAll(Node* node) {
    for (Node* const descendant : descendantsOf(node)) fadeIn(descendant, DEFAULT_DURATION);
}

void UIAnimation::fadeOutAll(Node* node) {
    for (Node* const descendant : descendantsOf(node)) fadeOut(descendant, DEFAULT_DURATION);
}

void UIAnimation::flashForever(Node* node, float duration) {
    runForever(node, {FadeTo::create(duration, 255), FadeTo::create(duration, 128)});
}

void UIAnimation::flashForeverAlternateFirst(Node* node) {
    runForever(node, {Show::create(), FadeTo::create(kFlashSeconds, 255), FadeTo::create(kFlashSeconds, 0),
                      Hide::create(), Delay::create(2 * kFlashSeconds)});
}

void UIAnimation::flashForeverAlternateSecond(Node* node) {
    runForever(node, {Hide::create(), Delay::create(2 * kFlashSeconds), FadeTo::create(0, 0), Show::create(),
                      FadeTo::create(kFlashSeconds, 255), FadeTo::create(kFlashSeconds, 0)});
}

void UIAnimation::fadeAwayRepeatForever(Node* node) {
    runForever(node, {Together::create({FadeOut::create(0.3f), ScaleTo::create(0.3f, 1.8f)}),
                      ScaleTo::create(0, 1), Delay::create(1)});
}

void UIAnimation::fadeInSlideshowSpriteFrame(Node* node, Animation* animation) {
    if (animation->getFrames().empty()) return;
    animation->setDelayPerUnit(1.5f);
    FiniteAction* const slide =
        Sequence::create({FadeTo::create(0.3f, 255), Delay::create(0.9f), FadeTo::create(0.3f, 50)});
    const auto slides = static_cast<unsigned>(animation->getFrames().size());
    runForever(node, {Together::create({Repeat::create(slide, slides), Animate::create(animation)})});
}

// ---- Pointing and attention

void UIAnimation::keepJumping(Node* node) {
    constexpr Point kUp{0, 3};
    runForever(node, {EaseOut::create(MoveBy::create(0.5f, kUp), 2), MoveBy::create(0, -kUp)});
}

void UIAnimation::keepPointToRight(Node* node) {
    constexpr Point kAhead{3, 0};
    runForever(node, {MoveBy::create(0, kAhead), EaseOut::create(MoveBy::create(0.5f, -kAhead), 2)});
}

void UIAnimation::pointThisWayX(Node* node, float distance) {
    pointThisWay(node, {distance, 0});
}

void UIAnimation::pointThisWayY(Node* node, float distance) {
    pointThisWay(node, {0, distance});
}

void UIAnimation::animateNewIcon(Sprite* icon) {
    if (!icon) return;
    const auto nod = [] {
        return Sequence::create({RotateBy::create(0.1f, -15), RotateBy::create(0.1f, 15)});
    };
    icon->setOpacity(0);
    icon->setScale(3);
    run(icon, {Delay::create(0.35f), Together::create({FadeIn::create(0.2f), ScaleTo::create(0.3f, 1)}),
               Delay::create(0.2f), nod(), Delay::create(0.05f), nod()});
}

void UIAnimation::animateFooterBadge(Node* badge, float scale) {
    if (!badge) return;
    run(badge, {Together::create({ScaleTo::create(0.2f, 4), FadeTo::create(0.2f, 37)}),
                Together::create({ScaleTo::create(0.2f, scale), FadeTo::create(0.2f, 255)})});
}

// ---- Marquees

void UIAnimation::scrollMarqueeUnitInfoSkill(Sprite* label, float startOffset) {
    constexpr float kRestingX = 4, kOvershoot = 10, kPointsPerSecond = 44;
    const float way = label->getTextureRect().size.width + kOvershoot;
    runForever(label, {MoveBy::create(0, {startOffset, 0}), Show::create(), Delay::create(0.5f),
                       MoveBy::create(0.75f, {kRestingX - startOffset, 0}), Delay::create(2),
                       MoveBy::create(way / kPointsPerSecond, {-way, 0}), Hide::create(), Delay::create(0.1f),
                       Place::create(label->getPosition())});
}

void UIAnimation::scrollMarqueeBottomNaviBar(Node* label, float a, float b, Done between) {
    runForever(label, {Delay::create(1.5f), MoveBy::create(0.75f, {a + b, 0}), Delay::create(1.5f),
                       MoveBy::create(6, {a - b, 0}), between, Delay::create(1)});
}

// ---- Presses

void UIAnimation::runPushDownButtonAnimation(Node* node) {
    ZQLegacyAnimationObject::shared().mRunPushDownButtonAnimation(node, nullptr,
                                                                  ZQLegacyAnimationObject::kPress);
}

void UIAnimation::runButtonReleaseAnimation(Node* node, Done done) {
    if (node && node->getActionByTag(ZQLegacyAnimationObject::kRelease)) {
        SoundManager::playDecideSE();
        node->stopActionByTag(ZQLegacyAnimationObject::kRelease);
    }
    ZQLegacyAnimationObject::shared().mRunPushDownButtonAnimation(node, done,
                                                                  ZQLegacyAnimationObject::kRelease);
}

UIAnimationAdapter* UIAnimationAdapter::getInstance() {
    static UIAnimationAdapter _self;
    return &_self;
}

namespace {

constexpr float kPressSeconds = 0.05f, kPressedScale = 0.97f, kPauseAfterPress = 0.2f;
constexpr Color kPressedColor{200, 200, 200};

}  // namespace

ZQLegacyAnimationObject& ZQLegacyAnimationObject::shared() {
    static ZQLegacyAnimationObject mInstance;
    return mInstance;
}

void ZQLegacyAnimationObject::mRunPushDownButtonAnimation(Node* node, FiniteAction* done, kAnimType kind) {
    if (!node || kind < kPress || kind > kFullPush) return;
    if (kind != kRelease) savedScale_ = node->getScale();
    FiniteAction* const action = kind == kPress     ? mMakePushDownButtonAnimationPush()
                                 : kind == kRelease ? mMakePushDownButtonAnimationRelease(done)
                                                    : mMakePushDownButtonAnimation(done);
    action->setTag(kind);
    node->runAction(action);
}

FiniteAction* ZQLegacyAnimationObject::mMakePushDownButtonAnimationPush() {
    return Together::create(
        {ScaleBy::create(kPressSeconds, kPressedScale), TintTo::create(kPressSeconds, kPressedColor)});
}

FiniteAction* ZQLegacyAnimationObject::mMakePushDownButtonAnimationRelease(FiniteAction* done) const {
    return Sequence::create({Together::create({ScaleTo::create(kPressSeconds, savedScale_),
                                               TintTo::create(kPressSeconds, kWhite)}),
                             Delay::create(kPauseAfterPress), done});
}

FiniteAction* ZQLegacyAnimationObject::mMakePushDownButtonAnimation(FiniteAction* done) const {
    return Sequence::create({mMakePushDownButtonAnimationPush(), mMakePushDownButtonAnimationRelease(done)});
}

FiniteAction* ZQLegacyAnimationObject::mRunWhiteInOutButtonAnimation(Node* node, FiniteAction* done) {
    FiniteAction* const action = mMakeWhiteInOutButtonAnimation(done);
    if (node) node->runAction(action);
    return action;
}

FiniteAction* ZQLegacyAnimationObject::mMakeWhiteInOutButtonAnimation(FiniteAction* done) {
    return Sequence::create({Delay::create(kPauseAfterPress), done});
}
