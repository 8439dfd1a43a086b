#include "app/dialogs/common_ssba_popup_layer.h"

#include "app/dialogs/common_popup_layer.h"
#include "app/widgets/screen.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

CommonSsbaPopupLayer* CommonSsbaPopupLayer::create(const std::string& message,
                                                   const std::string& replacementImage) {
    return createWith<CommonSsbaPopupLayer>([&](CommonSsbaPopupLayer& popup) {
        popup.setMessage(message);
        popup.setChangeTextureFileName(replacementImage);
        return popup.init();
    });
}

void CommonSsbaPopupLayer::showPopup(Node* parent, int zOrder, int tag) {
    constexpr float kMessageY = 272, kButtonY = 230;
    if (!parent) return;
    SSPlayer::Replacements replacements;
    if (!replacementImage_.empty()) replacements["ui_anime_cmn_popwin_dummy.png"] = replacementImage_;
    ZQSSPlayer* const player = ZQSSPlayer::create(animation_, replacements, nullptr, 1);
    if (!player) return;

    addChild(modal::createDimming(), 0, kDimming);
    screen::add(this, player, {.at = screen::centre(), .tag = kPlayer});
    player->addDelegate(this);
    player->play();

    const float middle = screen::centre().x;
    screen::addLabel(this, message_, {.size = 16, .color = kBlack},
                     {.at = {middle, kMessageY}, .tag = kMessage, .hidden = true});
    Menu* const menu = screen::addMenu(this, {.at = {middle, kButtonY}, .tag = kMenu, .hidden = true});
    screen::addButton(menu, "cmn_btn_ok.png", {this, &CommonSsbaPopupLayer::close});

    lock_.lock(parent, CommonPopupLayer::kPopupTag);
    parent->addChild(this, zOrder, tag);
}

void CommonSsbaPopupLayer::close(Object*) {
    auto* const player = getChildByTag<SSPlayer>(kPlayer);
    if (!player || std::exchange(closing_, true)) return;
    player->m_playingFrame = static_cast<float>(jumpFrame_);
    getChildByTag<Menu>(kMenu)->setEnabled(false);
    removeChildByTag(kDimming);
}

void CommonSsbaPopupLayer::onUserData(SSPlayer*, SSUserDataEventArgs* args) {
    const SSUserData& data = *args->getUserData();
    if (data.flags & spritestudio::kInteger) jumpFrame_ = data.integer;
    const std::string command = fieldsOf(args).front();
    if (command == "font_start") visibleSystemFontParts();
    if (command == "font_end") fadeOutSystemFontParts();
}

void CommonSsbaPopupLayer::visibleSystemFontParts() {
    for (const Tag part : {kMessage, kMenu}) getChildByTag(part)->setVisible(true);
}

void CommonSsbaPopupLayer::fadeOutSystemFontParts() {
    constexpr float kSeconds = 0.3f;
    for (const Tag part : {kMessage, kMenu}) getChildByTag(part)->runAction(FadeOut::create(kSeconds));
}

void CommonSsbaPopupLayer::onPlayEnd(SSPlayer*, SSPlayEndEventArgs*) {
    lock_.unlock();
    if (closeListener) closeListener->onCloseLayerEvent();
}

void CommonSsbaPopupLayer::cleanUp() {
    Layer::cleanUp();
    lock_.unlock();
}
