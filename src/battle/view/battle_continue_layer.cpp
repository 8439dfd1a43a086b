#include "battle/view/battle_continue_layer.h"

#include "app/dialogs/popup_frames.h"
#include "battle/view/battle_view_controller.h"
#include "battle/view/battle_windows.h"
#include "battle/view/lose_tips_layer.h"
#include "client/base/format_text.h"
#include "client/base/language_manager.h"

using namespace engine;
using Battle::Message;

namespace {

// Texts are stacked from the bottom upwards: it gives the upper edge of this one.
float addLine(Node* block, const std::string& text, Point at, Color color = kWhite, float size = 12) {
    const Node* const label =
        screen::addLabel(block, text, {.size = size, .color = color, .align = TextAlignment::Left},
                         {.at = at, .anchor = screen::kBottomLeft});
    return at.y + label->getContentSize().height;
}

void addGem(Node* block, Point at) {
    screen::addPicture(block, "gem_s.png", {.at = at, .scale = 0.5f});
}

ZQButton* createContinueButton(MenuItem::Handler handler) {
    Sprite* const picture = Sprite::create("battle_btn_continue.png");
    if (!picture) return nullptr;
    screen::addLabel(picture, formatText("×%d", BattleContinueLayer::kCost),
                     {.size = 10, .color = Battle::kGold}, {.at = {39, screen::middleOf(picture).y + 1}});
    return ZQButton::create(picture, handler);
}

}  // namespace

BattleContinueLayer* BattleContinueLayer::create(int amount, BattleViewContext* context,
                                                 BattleContinueLayerEventListener* listener) {
    return createWith<BattleContinueLayer>([&](BattleContinueLayer& layer) {
        if (!context || !layer.init()) return false;
        layer.amount_ = amount;
        layer.context_ = context;
        layer.listener_ = listener;
        layer.createLoseLayer();
        return true;
    });
}

// ---- The offer

void BattleContinueLayer::createLoseLayer() {
    constexpr float kLeft = -5, kBottom = 10, kParagraphGap = 15;
    constexpr Point kBlockPlace{40, 74}, kAmountPlace{130, -54}, kButtonsPlace{160, 53};
    Layer* const dimming = Battle::addDimming(this);
    screen::addPicture(dimming, "battle_youlose.png", {.at = {160, 450}});

    Layer* const block = Layer::create();
    float top = addLine(block, messageOf(*context_, Message::LossWarningEnd), {kLeft, kBottom});
    top = addLine(block, messageOf(*context_, Message::LossWarning), {kLeft, top + kParagraphGap});
    top = addLine(block, messageOf(*context_, Message::HpRestored), {kLeft, top}, Battle::kOrange);
    top = addLine(block, messageOf(*context_, Message::ContinueFor, kCost), {kLeft, top});
    addGem(block, {3, top - 5});
    addLine(block, messageOf(*context_, Message::CurrentAmount, amount_), kAmountPlace);

    Layer* const frame = ZQDialogCommonLayout::createBGLayer(top);
    screen::add(dimming, frame,
                {.at = context_->getViewController()->getCenterPosition() - screen::middleOf(frame)});
    screen::add(frame, block, {.at = kBlockPlace});
    screen::add(
        frame,
        ZQDialogCommonLayout::createMenu(
            {ZQButton::create("battle_btn_giveup.png", {this, &BattleContinueLayer::callbackGiveupConfirm}),
             createContinueButton({this, &BattleContinueLayer::callbackRetryConfirm})}),
        {.at = kButtonsPlace});
}

void BattleContinueLayer::addAnimTipsLayer() {
    screen::add(this, ContinueTipsLayer::create())->initView();
}

// ---- Giving up

void BattleContinueLayer::callbackGiveupConfirm(Object*) {
    removeLayer();
    createLoseGiveUpConfirm();
}

void BattleContinueLayer::createLoseGiveUpConfirm() {
    screen::add(this, BattleGiveUpWindow::create(context_, this));
}

void BattleContinueLayer::callbackGiveupCancel(Object*) {
    removeLayer();
    createLoseLayer();
    addAnimTipsLayer();
}

void BattleContinueLayer::callbackGiveupDecide(Object*) {
    if (listener_) listener_->onGiveup();
}

// ---- Going on

void BattleContinueLayer::callbackRetryConfirm(Object*) {
    removeLayer();
    amount_ >= kCost ? createLoseRetryConfirm() : createLoseNoDiamondConfirm();
}

void BattleContinueLayer::createLoseRetryConfirm() {
    constexpr int kAmountText = 570;
    constexpr float kAmountSize = 14, kGap = 15;
    Layer* const content = Layer::create();
    addLine(content, formatText(LanguageManager::getStr(kAmountText), amount_), {20, 0}, kWhite, kAmountSize);
    float top = addLine(content, std::to_string(amount_ - kCost), {180, 0}, Battle::kOrange, kAmountSize);
    addGem(content, {50, top - 6});
    top = addLine(content, messageOf(*context_, Message::UseToContinue, kCost), {0, top + kGap});
    addGem(content, {8, top - 5});
    content->setContentSize({0, top});
    ask(content, {this, &BattleContinueLayer::callbackRetry});
}

void BattleContinueLayer::createLoseNoDiamondConfirm() {
    Layer* const content = Layer::create();
    const float top = addLine(content, messageOf(*context_, Message::GoToShop, kCost), {-5, 0});
    addGem(content, {136, top - 5});
    content->setContentSize({0, top});
    ask(content, {this, &BattleContinueLayer::callbackGotoShop});
}

void BattleContinueLayer::ask(Node* content, MenuItem::Handler yes) {
    Battle::addWindow(this, *context_, content,
                      {ZQButton::create("cmn_btn_no.png", {this, &BattleContinueLayer::callbackBack}),
                       ZQButton::create("cmn_btn_yes.png", yes)});
}

void BattleContinueLayer::callbackRetry(Object*) {
    if (listener_) listener_->onRetry();
}

void BattleContinueLayer::callbackGotoShop(Object*) {
    if (listener_) listener_->onGotoShop();
}
