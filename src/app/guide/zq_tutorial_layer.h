// The guide's overlay on the first visit of a screen: it darkens the screen, lets him speak, lights one
// control, and swallows every touch beside it. It never removes itself.
//
//     ZQTutorialLayer* guide = ZQTutorialLayer::show(this, ZQTutorialLayer::kGacha);
//     guide->focusOn(button);
#pragma once

#include "app/guide/zq_tutorial_message_layer.h"
#include "engine/ui/menu_items.h"

class ZQTutorialLayerEventListener {
public:
    virtual ~ZQTutorialLayerEventListener() = default;
    // All is said. Only kUnitSelect, kMyPage and kArea tell it.
    virtual void finishTutorial() = 0;
};

// The darkness with at most one spotlight.
class TutorialSpotlightLayer : public engine::Layer {
public:
    static TutorialSpotlightLayer* create();
    // No spotlight for a rectangle that is empty, or begins outside the window.
    void setSize(const engine::Rect& rect);

private:
    void showSpotlight(const engine::Rect& rect);
};

class ZQTutorialLayer : public engine::Layer, public ZQTutorialMessageEventListener {
public:
    enum ZQTutorialType {
        kUnitSelect,     // the choice of the first leader
        kGacha,          // points at the focus rectangle
        kGachaUnitView,  // unseen until the first touch
        kMyPageToGacha,  // points at the footer's gacha
        kMyPage,         // points at the quests
        kArea,
        kQuest,  // says nothing by itself: see ZQQuestTutorialLayer
    };

    // Made, set to that mode, and added to the scene.
    static ZQTutorialLayer* show(engine::Node* scene, ZQTutorialType type,
                                 ZQTutorialLayerEventListener* listener = nullptr);
    // The steps of that. From `initView` on every touch is swallowed.
    static ZQTutorialLayer* create();
    void initView();
    void setTutorialMode(ZQTutorialType type);

    // Not owned.
    void setTutorialListener(ZQTutorialLayerEventListener* listener) { listener_ = listener; }
    ZQTutorialLayerEventListener* getTutorialListener() const { return listener_; }
    // The control that a later message points at, in the world.
    void setFocusTouchRect(const engine::Rect& rect) { focus_ = rect; }
    engine::Rect getFocusTouchRect() const { return focus_; }
    // The same for all of that node, where it stands now.
    void focusOn(const engine::Node* control);
    // That control, if its menu has to be raised above the overlay to be pressed.
    void setEnableButton(engine::MenuItem* button) { button_ = button; }
    void setParentButtonEnable(bool enable);
    // Lights the rectangle, and lets touches through there.
    void setTouchRect(const engine::Rect& rect);

    void enter() override;
    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void callbackEventChangeIndex(ZQTutorialMessageLayer* layer, int index) override;
    void callbackMessageCompleted(ZQTutorialMessageLayer* layer) override;

protected:
    // Which touches reach the screen.
    enum class Gate { Shut, TouchRect, Open };
    // Home's way to the quests.
    static inline const engine::Rect kQuestButton{146, 83, 155, 100};

    void pointAtFocus();

    TutorialSpotlightLayer* spotlight_ = nullptr;  // a child
    ZQTutorialMessageLayer* speech_ = nullptr;     // a child
    Gate gate_ = Gate::Shut;

private:
    void greetByName();
    void messageStartProcess();
    void sendGiftToHeader();
    void finish();

    ZQTutorialType mode_ = kUnitSelect;
    bool awaitsFirstTouch_ = false;
    engine::Rect touchRect_, focus_;
    engine::Ref<engine::MenuItem> button_;
    ZQTutorialLayerEventListener* listener_ = nullptr;
};
