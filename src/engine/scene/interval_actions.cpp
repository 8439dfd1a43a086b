#include "engine/scene/interval_actions.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/node.h"

namespace engine {
namespace {

// Interpolates linearly. Returns exactly `to` if `t` is 1.
template <class Value>
Value interpolate(const Value& from, const Value& to, float t) {
    return t == 1 ? to : from + (to - from) * t;
}
// Clamps the result to the range of a byte, because eases may overshoot.
unsigned char interpolate(unsigned char from, unsigned char to, float t) {
    return static_cast<unsigned char>(std::clamp(interpolate(float(from), float(to), t), 0.0f, 255.0f));
}

}  // namespace

// ---- Position

MoveTo* MoveTo::create(float seconds, const Point& position) {
    return createWith<MoveTo>([&](MoveTo& move) { return move.initWithDuration(seconds, position); });
}
bool MoveTo::initWithDuration(float seconds, const Point& position) {
    to_ = position;
    return initWithDuration(seconds);
}
Action* MoveTo::copy() const {
    return create(getDuration(), to_);
}
void MoveTo::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    if (target) start_ = target->getPosition();
}
void MoveTo::update(float t) {
    if (Node* node = getTarget()) node->setPosition(interpolate(start_, to_, t));
}

MoveBy* MoveBy::create(float seconds, const Point& offset) {
    return createWith<MoveBy>([&](MoveBy& move) { return move.initWithDuration(seconds, offset); });
}
bool MoveBy::initWithDuration(float seconds, const Point& offset) {
    offset_ = offset;
    return MoveTo::initWithDuration(seconds, offset);
}
Action* MoveBy::copy() const {
    return create(getDuration(), offset_);
}
void MoveBy::startWithTarget(Node* target) {
    MoveTo::startWithTarget(target);
    to_ = start_ + offset_;
}

JumpTo* JumpTo::create(float seconds, const Point& position, float height, int jumps) {
    return createWith<JumpTo>([&](JumpTo& jump) {
        jump.to_ = position;
        jump.height_ = height;
        jump.jumps_ = jumps;
        return jump.initWithDuration(seconds);
    });
}
Action* JumpTo::copy() const {
    return create(getDuration(), to_, height_, jumps_);
}
void JumpTo::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    if (target) start_ = target->getPosition();
}
void JumpTo::update(float t) {
    Node* node = getTarget();
    if (!node) return;
    Point position = interpolate(start_, to_, t);
    if (t != 1) {
        const float part = std::fmod(t * static_cast<float>(jumps_), 1.0f);
        position.y += height_ * 4 * part * (1 - part);
    }
    node->setPosition(position);
}

BezierTo* BezierTo::create(float seconds, const Curve& curve) {
    return createWith<BezierTo>([&](BezierTo& bezier) {
        bezier.curve_ = curve;
        return bezier.initWithDuration(seconds);
    });
}
Action* BezierTo::copy() const {
    return create(getDuration(), curve_);
}
void BezierTo::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    if (target) start_ = target->getPosition();
}
void BezierTo::update(float t) {
    Node* node = getTarget();
    if (!node) return;
    const float s = 1 - t;
    node->setPosition(start_ * (s * s * s) + curve_.control1 * (3 * s * s * t) +
                      curve_.control2 * (3 * s * t * t) + curve_.end * (t * t * t));
}

// ---- Scale and rotation

ScaleTo* ScaleTo::create(float seconds, float scaleX, float scaleY) {
    return createWith<ScaleTo>(
        [&](ScaleTo& scale) { return scale.initWithDuration(seconds, scaleX, scaleY); });
}
bool ScaleTo::initWithDuration(float seconds, float scaleX, float scaleY) {
    toX_ = scaleX;
    toY_ = scaleY;
    return initWithDuration(seconds);
}
Action* ScaleTo::copy() const {
    return create(getDuration(), toX_, toY_);
}
void ScaleTo::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    if (!target) return;
    startX_ = target->getScaleX();
    startY_ = target->getScaleY();
}
void ScaleTo::update(float t) {
    Node* node = getTarget();
    if (!node) return;
    node->setScaleX(interpolate(startX_, toX_, t));
    node->setScaleY(interpolate(startY_, toY_, t));
}

ScaleBy* ScaleBy::create(float seconds, float factorX, float factorY) {
    return createWith<ScaleBy>([&](ScaleBy& scale) {
        scale.factorX_ = factorX;
        scale.factorY_ = factorY;
        return scale.initWithDuration(seconds, factorX, factorY);
    });
}
Action* ScaleBy::copy() const {
    return create(getDuration(), factorX_, factorY_);
}
void ScaleBy::startWithTarget(Node* target) {
    ScaleTo::startWithTarget(target);
    toX_ = startX_ * factorX_;
    toY_ = startY_ * factorY_;
}

RotateTo* RotateTo::create(float seconds, float degrees) {
    return createWith<RotateTo>([&](RotateTo& rotate) {
        rotate.to_ = degrees;
        return rotate.initWithDuration(seconds);
    });
}
Action* RotateTo::copy() const {
    return create(getDuration(), to_);
}
void RotateTo::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    if (target) start_ = target->getRotation();
}
void RotateTo::update(float t) {
    if (Node* node = getTarget()) node->setRotation(interpolate(start_, to_, t));
}

RotateBy* RotateBy::create(float seconds, float degrees) {
    return createWith<RotateBy>([&](RotateBy& rotate) {
        rotate.by_ = degrees;
        return rotate.initWithDuration(seconds);
    });
}
Action* RotateBy::copy() const {
    return create(getDuration(), by_);
}
void RotateBy::startWithTarget(Node* target) {
    RotateTo::startWithTarget(target);
    to_ = start_ + by_;
}

// ---- Opacity and colour

void ColorAction::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    tinted_ = dynamic_cast<Tinted*>(target);
}
void ColorAction::stop() {
    tinted_ = nullptr;
    IntervalAction::stop();
}

FadeTo* FadeTo::create(float seconds, unsigned char opacity) {
    return createWith<FadeTo>([&](FadeTo& fade) {
        fade.to_ = opacity;
        return fade.initWithDuration(seconds);
    });
}
Action* FadeTo::copy() const {
    return create(getDuration(), to_);
}
void FadeTo::startWithTarget(Node* target) {
    ColorAction::startWithTarget(target);
    if (getTinted()) start_ = getTinted()->getOpacity();
}
void FadeTo::update(float t) {
    if (getTinted()) getTinted()->setOpacity(interpolate(start_, to_, t));
}

FadeIn* FadeIn::create(float seconds) {
    return createWith<FadeIn>([&](FadeIn& fade) { return fade.initWithDuration(seconds); });
}
Action* FadeIn::copy() const {
    return create(getDuration());
}
void FadeIn::update(float t) {
    if (getTinted()) getTinted()->setOpacity(interpolate(static_cast<unsigned char>(0), 255, t));
}

FadeOut* FadeOut::create(float seconds) {
    return createWith<FadeOut>([&](FadeOut& fade) { return fade.initWithDuration(seconds); });
}
Action* FadeOut::copy() const {
    return create(getDuration());
}
void FadeOut::update(float t) {
    if (getTinted()) getTinted()->setOpacity(interpolate(static_cast<unsigned char>(255), 0, t));
}

TintTo* TintTo::create(float seconds, const Color& color) {
    return createWith<TintTo>([&](TintTo& tint) {
        tint.to_ = color;
        return tint.initWithDuration(seconds);
    });
}
Action* TintTo::copy() const {
    return create(getDuration(), to_);
}
void TintTo::startWithTarget(Node* target) {
    ColorAction::startWithTarget(target);
    if (getTinted()) start_ = getTinted()->getColor();
}
void TintTo::update(float t) {
    if (!getTinted()) return;
    getTinted()->setColor(
        {interpolate(start_.r, to_.r, t), interpolate(start_.g, to_.g, t), interpolate(start_.b, to_.b, t)});
}

// ---- Others

Blink* Blink::create(float seconds, int times) {
    return createWith<Blink>([&](Blink& blink) {
        blink.times_ = std::max(times, 1);
        return blink.initWithDuration(seconds);
    });
}
Action* Blink::copy() const {
    return create(getDuration(), times_);
}
void Blink::update(float t) {
    Node* node = getTarget();
    if (node) node->setVisible(t >= 1 || std::fmod(t * static_cast<float>(times_), 1.0f) >= 0.5f);
}

Delay* Delay::create(float seconds) {
    return createWith<Delay>([&](Delay& delay) { return delay.initWithDuration(seconds); });
}
Action* Delay::copy() const {
    return create(getDuration());
}

}  // namespace engine
