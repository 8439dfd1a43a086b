#include "app/guide/zq_tutorial_battle_advice_layer.h"

#include <algorithm>

#include "app/dialogs/popup_frames.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

namespace {

// Space above and below the frame. The buttons are on the frame's lower edge.
constexpr float kFrameY = 100;
constexpr int kMenuZ = 10;

}  // namespace

ZQTutorialBattleAdviceLayer* ZQTutorialBattleAdviceLayer::create() {
    return createWith<ZQTutorialBattleAdviceLayer>([](Layer& layer) { return layer.init(); });
}

void ZQTutorialBattleAdviceLayer::setContentFiles(std::vector<std::string>& files) {
    files = {"ad_battle_01_v_1_3_0.png", "ad_battle_02_v_1_3_0.png", "ad_battle_03_v_1_3_0.png"};
}

void ZQTutorialBattleAdviceLayer::showPopup(std::function<void()> closed) {
    pager_ = buildAdvicePager();
    addChild(pager_, kPagerTag, kPagerTag);
    addChild(ZQPopupFactory::createPopup(getContentSize().height - 2 * kFrameY, kFrameY, false));
    Sprite* const title = screen::addPicture(this, "ad_ttl.png");
    title->setPosition(screen::centre().x, screen::size().height - title->getContentSize().height);
    buttonSetting();

    onClose_ = std::move(closed);
    UIAnimation::popup(this);
}

void ZQTutorialBattleAdviceLayer::buttonSetting() {
    using Self = ZQTutorialBattleAdviceLayer;
    const Point at{screen::centre().x, kFrameY};
    Menu* const menu = screen::add(this, MenuSpriteButtonQuib::create(), {.z = kMenuZ});
    nextButton_ =
        screen::addButton(menu, "ad_btn_next_v_1_3_0.png", {this, &Self::nextButtonCallback}, {.at = at});
    battleButton_ = screen::addButton(menu, "ad_btn_battle_v_1_3_0.png", {this, &Self::finishButtonCallback},
                                      {.at = at, .hidden = true});
}

void ZQTutorialBattleAdviceLayer::pageIndexChanged(tamselApp::ui::QXPager* pager, unsigned oldIndex,
                                                   unsigned newIndex) {
    ZQAdvicePopupLayer::pageIndexChanged(pager, oldIndex, newIndex);
    battleButton_->setVisible(newIndex == lastPage());
    nextButton_->setVisible(newIndex != lastPage());
}

void ZQTutorialBattleAdviceLayer::nextButtonCallback(Object*) {
    pager_->setIndex(std::min(pager_->getIndex() + 1, lastPage()), true);
}

void ZQTutorialBattleAdviceLayer::finishButtonCallback(Object*) {
    battleButton_->setEnabled(false);
    UIAnimation::popupClose(this, screen::call([this] { closeAnimationCallback(); }));
}

void ZQTutorialBattleAdviceLayer::closeAnimationCallback() {
    if (onClose_) onClose_();
}
