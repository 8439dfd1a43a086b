// The popup of all screens: any content in a frame, with a close button or with no and yes, over a screen
// that is locked meanwhile. What shapes the frame is set before the content, which builds it.
//
//     auto* popup = CommonPopupYesNoLayer::create();
//     popup->setPopupTitle(title);
//     popup->setPopupContentText(question);
//     popup->contentDelegate = this;
//     popup->showPopup(this);
#pragma once

#include "app/dialogs/base_popup_layer.h"
#include "app/dialogs/modal.h"
#include "app/dialogs/popup_frames.h"
#include "app/widgets/interaction_control.h"

class CommonPopupContentLayerDelegate {
public:
    virtual ~CommonPopupContentLayerDelegate() = default;
    // When the popup has closed; 0 after the back key.
    virtual void popupButtonPressed(int closeButtonTag) = 0;
};

class CommonPopupLayer : public BasePopupLayer, public ZQDialogCommonLayout, public engine::Tinted {
public:
    // The usual z and tag; layers with it go on taking touches under a popup.
    static constexpr int kPopupTag = 175053;
    static constexpr int kCloseButtonTag = 0xFFFF, kYesButtonTag = 0x10000, kNoButtonTag = 0x10001;
    static constexpr int kFrameTag = 2, kAdviceTag = 15;

    static CommonPopupLayer* create();
    bool init() override;

    // ---- Before the content
    bool darkDimming = false, noDimming = false;
    std::vector<engine::Ref<engine::MenuItem>> extraButtons;  // to the right of the close button
    void setOpenAnime(bool animates) { opensAnimated_ = animates; }

    // ---- The content, in one of these ways
    void setPopupContentText(const std::string& text) override;
    void setContentLayer(engine::Layer* content) { showFrame(content); }
    void showFrame(engine::Layer* content);
    // Lies over a frame of that height, with the close button on the frame's lower edge.
    void setAdviceLayer(engine::Node* layer, float height, const engine::Point& position);
    void showAdviceFrame();

    // ---- Showing
    // Not owned. With one, the screen stays locked until the popup is gone; without, until it begins to go.
    CommonPopupContentLayerDelegate* contentDelegate = nullptr;
    using BasePopupLayer::showPopup;
    virtual void showPopup(engine::Node* parent, int zOrder = kPopupTag, int tag = kPopupTag);
    void showAdvice(engine::Node* parent, int zOrder, int tag) { showPopup(parent, zOrder, tag); }

    // ---- Closing; the first answer stands.
    // The handler of every button that closes it; null is no button.
    void scaleClose(engine::Object* sender);
    // At once, and without a word to the content delegate.
    void noAnimationclose();
    void keyBackClicked() override;
    // One that is removed while it is open unlocks its screen and calls nobody.
    void cleanUp() override;

    // The opacity is that of all it holds; it has no colour.
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    engine::Color getColor() override { return engine::kWhite; }
    void setColor(const engine::Color&) override {}

protected:
    // Popups with other buttons override this, mostly as `return frameWith(content, buttons)`.
    virtual engine::Layer* createZQFrame(engine::Layer* content);
    engine::Layer* frameWith(engine::Layer* content, const MenuItems& buttons);
    // Its tag is the answer.
    ZQButton* createClosingButton(const std::string& picture, int tag);
    // Its buttons come before the screen's, work only while the popup is fully open, and go when it closes.
    void adoptMenu(engine::Menu* menu);

    void activatePopupButton() override;
    void removePopupCloseButton() override;
    void closePopupSelector(engine::Object* sender, engine::ControlEvent event) override;
    virtual void performDeprecatedCloseDelegate();

private:
    engine::Layer* createAdviceFrame(float height);
    void open(engine::Layer* frame);
    void scaleOpen();
    void openFinish();
    void stopListening();

    InteractionLock lock_;
    std::vector<engine::Ref<engine::Menu>> menus_;
    modal::Phase phase_ = modal::Phase::Opening;
    unsigned char opacity_ = 0;
    bool opensAnimated_ = true;
};

class CommonPopupYesNoLayer : public CommonPopupLayer {
public:
    static CommonPopupYesNoLayer* create();

    const std::string& getYesButtonFileName() const { return yesImage_; }
    void setYesButtonFileName(const std::string& picture) { yesImage_ = picture; }
    const std::string& getNoButtonFileName() const { return noImage_; }
    void setNoButtonFileName(const std::string& picture) { noImage_ = picture; }
    void setNoButtonFileName(const std::string& picture, int position);

    // Only kept: the row places its buttons itself.
    float getYesButtonPosition() const { return yesPosition_; }
    void setYesButtonPosition(float position) { yesPosition_ = position; }
    float getNoButtonPosition() const { return noPosition_; }
    void setNoButtonPosition(float position) { noPosition_ = position; }
    static constexpr float getButtonPositionY() { return 215; }

protected:
    engine::Layer* createZQFrame(engine::Layer* content) override;

private:
    std::string yesImage_ = "cmn_btn_yes.png", noImage_ = "cmn_btn_no.png";
    float yesPosition_ = 55, noPosition_ = 55;
};
