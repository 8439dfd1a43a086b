#include "battle/view/lose_tips_layer.h"

#include <random>

#include "app/widgets/ui_animation.h"
#include "battle/view/battle_windows.h"
#include "client/base/json.h"
#include "framework/core/util/time_helper.h"

using namespace engine;

// ---- Beside the offer to continue

ContinueTipsLayer* ContinueTipsLayer::create() {
    return createWith<ContinueTipsLayer>([](ContinueTipsLayer& layer) { return layer.init(); });
}

void ContinueTipsLayer::initView() {
    loadTipsData();
    ZQSSPlayer* const card = screen::add(this, ZQSSPlayer::create("battle_tips_retry01.ssba", nullptr, 0),
                                         {.at = screen::centre()});
    if (!card) return;
    card->setDelegate(this);
    card->play();
}

void ContinueTipsLayer::loadTipsData() {
    const JSON::Document file = JSON::parseFile("continue_tips.json");
    for (const JSON::Value tip : JSON::elements(file, "tips")) tips_.push_back(JSON::getString(tip, "text"));
}

// Doesn't use the battle's random number generator, because generating an extra number would change the
// course of the battle.
std::string ContinueTipsLayer::getTipsText() const {
    std::mt19937 random(static_cast<unsigned>(tamselBase::util::QVTimeHelper::time()));
    return tips_.empty() ? std::string() : tips_[random() % tips_.size()];
}

void ContinueTipsLayer::onUserData(SSPlayer*, SSUserDataEventArgs* args) {
    constexpr int kTipTag = 1;
    constexpr screen::LabelStyle kStyle{
        .color = kBlack, .box = {86, 46}, .verticalAlign = VerticalTextAlignment::Center};
    if (fieldsOf(args).front() != "font_start") return;
    removeChildByTag(kTipTag);
    screen::addLabel(this, getTipsText(), kStyle,
                     {.at = {screen::size().width / 1.9f, screen::size().height / 4.6f}, .tag = kTipTag});
}

// ---- After a lost battle

LoseTipsLayer* LoseTipsLayer::create() {
    return createWith<LoseTipsLayer>([](LoseTipsLayer& layer) { return layer.init(); });
}

void LoseTipsLayer::initView() {
    screen::addPicture(this, "system_loading_popup2_v130.png", {.at = screen::centre()});
    screen::addButton(screen::addMenu(this), "cmn_btn_ok.png", {this, &LoseTipsLayer::callbackBunttonOK},
                      {.at = {160, 170}});
}

void LoseTipsLayer::showTips() {
    if (const TipsData* const tip = getTipsText()) {
        screen::addLabel(this, tip->text, kTextStyle, {.at = {160, 230}});
        screen::addPicture(this, pictureOfTip(0), {.at = {160, 330}});
    }
    UIAnimation::popup(this);
}

void LoseTipsLayer::callbackBunttonOK(Object*) {
    if (listener_) listener_->onTipsClose();
}
