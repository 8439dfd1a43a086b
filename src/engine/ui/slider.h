// A thumb on a track; kControlValueChanged on every change while it is dragged. Stands around its position
// like a sprite.
#pragma once

#include "engine/nodes/sprite.h"
#include "engine/scene/layer.h"
#include "engine/ui/control_events.h"

namespace engine {

class Slider : public Layer {
public:
    // Ahead of plain menus and of layers that claim everything.
    static constexpr int kTouchPriority = -129;
    // Null when a picture is missing.
    static Slider* create(const std::string& track, const std::string& progress, const std::string& thumb);
    // The track may be an empty sprite with a size set by hand.
    static Slider* create(Sprite* track, Sprite* progress, Sprite* thumb);
    Slider();
    bool initWithSprites(Sprite* track, Sprite* progress, Sprite* thumb);

    float getValue() const { return value_; }
    void setValue(float value);  // cut to minimum and maximum
    void setMinimumValue(float value);
    void setMaximumValue(float value);
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled) { enabled_ = enabled; }
    void addHandler(ControlHandler handler, ControlEvent events = kControlValueChanged);

    bool touchBegan(Touch* touch, Event* event) override;
    void touchMoved(Touch* touch, Event* event) override;
    void touchEnded(Touch* touch, Event* event) override;
    void touchCancelled(Touch* touch, Event* event) override;

private:
    // Where the thumb can be touched: the track and half a thumb around it.
    Rect touchArea() const;
    void setValueFromTouch(Touch* touch);
    void layOut();
    void send(ControlEvent events);
    Ref<Sprite> track_, progress_, thumb_;
    Rect progressRect_;  // of the whole bar
    float value_ = 0, minimum_ = 0, maximum_ = 1;
    bool enabled_ = true;
    std::vector<std::pair<ControlHandler, ControlEvent>> handlers_;
};

}  // namespace engine
