// A layer that tells its handlers of touches as control events: touch down, drag, touch up inside and so on.
// The base of ZQControlButton.
#pragma once

#include <vector>

#include "engine/scene/layer.h"
#include "engine/ui/control_events.h"

class ZQControl : public engine::Layer, public engine::Tinted {
public:
    // Before menus and the tap animation, after the menus of dialogs.
    static constexpr int kDefaultTouchPriority = -513;

    bool init() override;

    // ---- Events; `events` are bits.
    //     button->addTargetWithActionForControlEvents({this, &Form::submit}, engine::kControlTouchUpInside);
    void addTargetWithActionForControlEvents(engine::ControlHandler handler, engine::ControlEvent events);
    // That handler; an empty one removes all.
    void removeTargetWithActionForControlEvents(engine::ControlHandler handler, engine::ControlEvent events);
    void sendActionsForControlEvents(engine::ControlEvent events);

    // ---- State
    engine::ControlState getState() const { return state_; }
    bool isEnabled() const { return enabled_; }
    virtual void setEnabled(bool enabled);
    bool isSelected() const { return selected_; }
    virtual void setSelected(bool selected);
    bool isHighlighted() const { return highlighted_; }
    virtual void setHighlighted(bool highlighted);
    virtual void needsLayout() {}

    // ---- Touches. This priority counts, not the layer's.
    int getDefaultTouchPriority() const { return defaultTouchPriority_; }
    void setDefaultTouchPriority(int priority);
    void registerWithTouchDispatcher() override;
    engine::Point getTouchLocation(const engine::Touch* touch) const {
        return convertTouchToNodeSpace(touch);
    }
    bool isTouchInside(const engine::Touch* touch) const;
    bool hasVisibleParents() const { return !getParent() || getParent()->isVisibleWithAncestors(); }

    // ---- These reach the direct children.
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    engine::Color getColor() override { return color_; }
    void setColor(const engine::Color& color) override;
    bool isOpacityModifyRGB() override { return opacityModifiesColor_; }
    void setOpacityModifyRGB(bool modify) override;

protected:
    void setState(engine::ControlState state) { state_ = state; }

private:
    struct Invocation {
        engine::ControlHandler handler;
        engine::ControlEvent events;
    };
    std::vector<engine::Tinted*> tintedChildren() const;

    std::vector<Invocation> invocations_;  // in order of adding
    engine::ControlState state_ = engine::kControlStateNormal;
    bool enabled_ = true, selected_ = false, highlighted_ = false;
    int defaultTouchPriority_ = kDefaultTouchPriority;
    unsigned char opacity_ = 255;
    engine::Color color_;
    bool opacityModifiesColor_ = false;
};
