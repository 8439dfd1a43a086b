#include "app/dialogs/base_popup_layer.h"

#include "app/dialogs/popup_frames.h"
#include "app/widgets/control_button.h"
#include "app/widgets/screen.h"

using namespace engine;

void BasePopupLayer::showPopup() {
    constexpr float kHeight = 200;
    const Rect closePicture{0, 0, 90, 36}, stretched{12, 10, 63, 13};

    Layer* const frame = createBackgroundLayer(kHeight);
    addChild(frame, kBackgroundTag, kBackgroundTag);

    ZQControlButton* const close =
        ZQControlButton::create(NinePartSprite::create("cmn_btn_close.png", closePicture, stretched));
    if (!close) return;
    close->setPreferredSize(closePicture.size);
    close->setTouchEnabled(true);
    close->addTargetWithActionForControlEvents({this, &BasePopupLayer::closePopupSelector},
                                               kControlTouchDown);
    screen::add(frame, close,
                {.at = {screen::centre().x, 0}, .z = kCloseControlTag, .tag = kCloseControlTag});
}

Layer* BasePopupLayer::createBackgroundLayer(float height) {
    return ZQPopupFactory::createCentredPopup("BasePopupLayer", height);
}

void BasePopupLayer::removePopupCloseButton() {
    if (Node* const frame = getChildByTag(kBackgroundTag)) removeChildNodeByTag(frame, kCloseControlTag);
}
