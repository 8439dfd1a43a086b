#include "engine/ui/slider.h"

namespace engine {

Slider::Slider() {
    setTouchMode(TouchMode::OneByOne);
    setTouchPriority(kTouchPriority);
}

Slider* Slider::create(const std::string& track, const std::string& progress, const std::string& thumb) {
    return create(Sprite::create(track), Sprite::create(progress), Sprite::create(thumb));
}

Slider* Slider::create(Sprite* track, Sprite* progress, Sprite* thumb) {
    return createWith<Slider>([&](Slider& slider) { return slider.initWithSprites(track, progress, thumb); });
}

bool Slider::initWithSprites(Sprite* track, Sprite* progress, Sprite* thumb) {
    if (!track || !progress || !thumb || !Layer::init()) return false;
    track_ = track;
    progress_ = progress;
    thumb_ = thumb;
    progressRect_ = progress->getTextureRect();
    setIgnoreAnchorPointForPosition(false);
    setAnchorPoint({0.5f, 0.5f});
    setContentSize({track->getContentSize().width,
                    std::max(track->getContentSize().height, thumb->getContentSize().height)});
    progress->setAnchorPoint({0, 0.5f});
    addChild(track);
    addChild(progress);
    addChild(thumb);
    layOut();
    setTouchEnabled(true);
    return true;
}

void Slider::setValue(float value) {
    value_ = std::max(minimum_, std::min(value, maximum_));
    layOut();
}

void Slider::setMinimumValue(float value) {
    minimum_ = value;
    maximum_ = std::max(maximum_, value);
    setValue(value_);
}

void Slider::setMaximumValue(float value) {
    maximum_ = value;
    minimum_ = std::min(minimum_, value);
    setValue(value_);
}

void Slider::addHandler(ControlHandler handler, ControlEvent events) {
    handlers_.emplace_back(handler, events);
}

void Slider::layOut() {
    if (!track_) return;
    const auto [width, height] = getContentSize();
    const float share = maximum_ > minimum_ ? (value_ - minimum_) / (maximum_ - minimum_) : 0;
    track_->setPosition(width / 2, height / 2);
    thumb_->setPosition(width * share, height / 2);
    const float bar = progressRect_.size.width;
    progress_->setPosition((width - bar) / 2, height / 2);
    progress_->setTextureRect({progressRect_.origin, {bar * share, progressRect_.size.height}});
}

Rect Slider::touchArea() const {
    const float margin = thumb_->getContentSize().width / 2;
    const auto [width, height] = getContentSize();
    return {-margin, 0, width + 2 * margin, height};
}

bool Slider::touchBegan(Touch* touch, Event*) {
    if (!touch || !enabled_ || !isVisibleWithAncestors()) return false;
    if (!touchArea().containsPoint(convertTouchToNodeSpace(touch))) return false;
    const Ref<Slider> alive(this);
    send(kControlTouchDown);
    setValueFromTouch(touch);
    return true;
}

void Slider::touchMoved(Touch* touch, Event*) {
    if (!touch || !enabled_) return;
    const Ref<Slider> alive(this);
    send(touchArea().containsPoint(convertTouchToNodeSpace(touch)) ? kControlDragInside
                                                                   : kControlDragOutside);
    setValueFromTouch(touch);
}

void Slider::touchEnded(Touch* touch, Event*) {
    const bool inside = touch && touchArea().containsPoint(convertTouchToNodeSpace(touch));
    send(inside ? kControlTouchUpInside : kControlTouchUpOutside);
}

void Slider::touchCancelled(Touch*, Event*) {
    send(kControlTouchCancel);
}

void Slider::setValueFromTouch(Touch* touch) {
    const float width = getContentSize().width;
    if (width <= 0) return;
    const float before = value_;
    setValue(minimum_ + (maximum_ - minimum_) * convertTouchToNodeSpace(touch).x / width);
    if (value_ != before) send(kControlValueChanged);
}

void Slider::send(ControlEvent events) {
    const Ref<Slider> alive(this);
    const auto handlers = handlers_;  // copied, because a handler may add another one
    for (const auto& [handler, wanted] : handlers)
        if (wanted & events) handler(this, events);
}

}  // namespace engine
