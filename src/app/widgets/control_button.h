// A title on a stretchable background that grows a little while it is pressed; the button of the account
// forms and of the popups' close. Title, colour, label and background may differ by state; a state without
// its own has those of the normal state. Stands around its position like a sprite.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "app/widgets/control.h"
#include "engine/nodes/nine_part_sprite.h"

class ZQControlButton : public ZQControl {
public:
    using State = engine::ControlState;

    static ZQControlButton* create();
    // The label has a text and a colour. Null when either part is missing.
    static ZQControlButton* create(engine::Node* label, engine::NinePartSprite* background);
    static ZQControlButton* create(const std::string& title, const std::string& font, float size);
    static ZQControlButton* create(engine::NinePartSprite* background);
    bool init() override;
    bool initWithLabelAndBackgroundSprite(engine::Node* label, engine::NinePartSprite* background);
    bool initWithTitleAndFontNameAndFontSize(const std::string& title, const std::string& font, float size);
    bool initWithBackgroundSprite(engine::NinePartSprite* background);

    // ---- Size: that of the title with its margins, until a preferred one is set; (0, 0) goes back.
    engine::Size getPreferredSize() const { return preferredSize_; }
    void setPreferredSize(const engine::Size& size);
    bool doesAdjustBackgroundImage() const { return adjustsBackground_; }
    void setAdjustBackgroundImage(bool adjust);
    int getHorizontalOrigin() const { return horizontalMargin_; }
    int getVerticalMargin() const { return verticalMargin_; }
    void setMargins(int horizontal, int vertical);
    engine::Point getLabelAnchorPoint() const { return labelAnchor_; }
    void setLabelAnchorPoint(const engine::Point& anchor);
    bool getZoomOnTouchDown() const { return zooms_; }
    void setZoomOnTouchDown(bool zoom) { zooms_ = zoom; }

    // ---- By state
    std::string getTitleForState(State state) const;
    // No title takes the state's own away.
    void setTitleForState(const std::optional<std::string>& title, State state);
    engine::Color getTitleColorForState(State state) const;
    void setTitleColorForState(const engine::Color& color, State state);
    engine::Node* getTitleLabelForState(State state) const;
    void setTitleLabelForState(engine::Node* label, State state);
    // Font and size are those of a ZQLabelTTF; other labels answer "" and 0. A new font means a new label.
    std::string getTitleTTFForState(State state) const;
    void setTitleTTFForState(const std::string& font, State state);
    float getTitleTTFSizeForState(State state) const;
    void setTitleTTFSizeForState(float size, State state);
    std::string getTitleBMFontForState(State state) const;
    void setTitleBMFontForState(const std::string& fontFile, State state);
    engine::NinePartSprite* getBackgroundSpriteForState(State state) const;
    void setBackgroundSpriteForState(engine::NinePartSprite* sprite, State state);
    void setBackgroundSpriteFrameForState(engine::SpriteFrame* frame, State state);

    // ---- What shows now
    std::string getCurrentTitle() const { return getTitleForState(getState()); }
    engine::Color getCurrentTitleColor() const { return getTitleColorForState(getState()); }
    engine::Node* getTitleLabel() const { return getTitleLabelForState(getState()); }
    engine::NinePartSprite* getBackgroundSprite() const { return getBackgroundSpriteForState(getState()); }

    void setHighlighted(bool highlighted) override;
    void needsLayout() override;

    // Takes a touch while it is visible itself, whatever its ancestors are.
    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void touchCancelled(engine::Touch* touch, engine::Event* event) override;
    void setTouchEnabled(bool enabled) override;
    void exit() override;

private:
    struct Background {
        engine::Ref<engine::NinePartSprite> sprite;
        engine::Size preferredSize;  // the sprite's own changes with each layout
    };
    void exchangePart(engine::Node* old, engine::Node* fresh, int z);
    void showPressed(bool pressed);
    void releaseButton();

    std::map<State, std::string> titles_;
    std::map<State, engine::Color> titleColors_;
    std::map<State, engine::Ref<engine::Node>> labels_;
    std::map<State, Background> backgrounds_;
    engine::Size preferredSize_;
    engine::Point labelAnchor_{0.5f, 0.5f};
    int horizontalMargin_ = 8, verticalMargin_ = 2;
    bool adjustsBackground_ = true, zooms_ = true, pushed_ = false;
};
