#include "app/loading/http_loading_layer.h"

#include "app/widgets/screen.h"
#include "client/base/format_text.h"
#include "client/storage/user_config.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace {

enum Tag { kIndicator = 1, kTotal = 2, kCount = 3, kMessageBackground = 5, kMessage = 6 };
constexpr int kDownloadAnimationTag = 2;

constexpr ColorA kShade{0, 0, 0, 60};
constexpr unsigned char kDimmed = 50;
constexpr float kClearSeconds = 0.35f, kDimSeconds = 0.6f, kIndicatorFadeSeconds = 0.5f;

constexpr const char* kSpinner = "cmn_icon_loading.png";
constexpr int kSpinnerCells = 8, kCellsInRow = 4;
constexpr float kCellSide = 64, kCellSeconds = 0.1f, kSpinnerScale = 0.5f;

constexpr screen::LabelStyle kCounterStyle{.size = 16};

Rect spinnerCell(int index) {
    return {float(index % kCellsInRow) * kCellSide, float(index / kCellsInRow) * kCellSide, kCellSide,
            kCellSide};
}

Point belowSpinner() {
    return {screen::size().width / 2, screen::size().height / 2.5f};
}

std::string countText(int count) {
    return formatText("%d ", count);
}

}  // namespace

HttpLoadingLayer* HttpLoadingLayer::create() {
    return createWith<HttpLoadingLayer>([](HttpLoadingLayer& layer) { return layer.init(); });
}

bool HttpLoadingLayer::init() {
    if (!initWithColor(kShade, screen::size().width, screen::size().height)) return false;
    showIndicatorAnimation();
    setFadeInAction();
    return true;
}

Node* HttpLoadingLayer::createSpinner() {
    Sprite* const spinner = Sprite::create(kSpinner, spinnerCell(0));
    if (!spinner) return nullptr;
    spinner->setScale(kSpinnerScale);
    std::vector<FiniteAction*> turn;
    for (int cell = 0; cell < kSpinnerCells; ++cell) {
        turn.push_back(screen::call([spinner, cell] { spinner->setTextureRect(spinnerCell(cell)); }));
        turn.push_back(Delay::create(kCellSeconds));
    }
    spinner->runAction(RepeatForever::create(Sequence::create(turn)));
    return spinner;
}

void HttpLoadingLayer::showIndicatorAnimation() {
    removeChildByTag(kIndicator);
    screen::add(this, createSpinner(), {.at = screen::centre(), .z = 1, .tag = kIndicator});
}

void HttpLoadingLayer::setFadeInAction() {
    setOpacity(0);
    const Ref<Node> indicator = getChildByTag(kIndicator);
    if (indicator) indicator->setVisible(false);
    const auto showIndicator = [indicator] {
        if (!indicator || !indicator->getParent()) return;  // this spinner has been replaced by another one
        indicator->setVisible(true);
        indicator->runAction(FadeIn::create(kIndicatorFadeSeconds));
    };
    runAction(Sequence::create(
        {Delay::create(kClearSeconds), FadeTo::create(kDimSeconds, kDimmed), screen::call(showIndicator)}));
}

LoadingAnimationLayer* HttpLoadingLayer::showLoadAnimation(LoadingAnimationLayer::LoadingAnimationType mode) {
    removeChildByTag(kIndicator);
    LoadingAnimationLayer* const animation = LoadingAnimationLayer::create();
    animation->setViewMode(mode);
    return screen::add(this, animation, {.tag = kIndicator});
}

// ---- Message and counter

void HttpLoadingLayer::showMessage(const std::string& text) {
    removeDownloadQuantity();
    if (auto* const label = getChildByTag<ZQLabelTTF>(kMessage)) return label->setString(text);
    screen::addLabel(this, text, {.box = screen::size(), .verticalAlign = VerticalTextAlignment::Center},
                     {.at = belowSpinner(), .z = 3, .tag = kMessage});
}

void HttpLoadingLayer::showMessageBackground() {
    screen::addPicture(this, "battle_multi_message.png",
                       {.at = belowSpinner(), .z = 2, .tag = kMessageBackground});
}

void HttpLoadingLayer::removeMessage() {
    removeChildByTag(kMessage);
}

void HttpLoadingLayer::setDownloadQuantity(int total, int count) {
    removeMessage();
    removeDownloadQuantity();
    screen::addLabel(this, formatText("/ %d", total), kCounterStyle,
                     {.at = belowSpinner(), .anchor = screen::kLeft, .tag = kTotal});
    screen::addLabel(this, countText(count), kCounterStyle,
                     {.at = belowSpinner(), .anchor = screen::kRight, .tag = kCount});
}

void HttpLoadingLayer::updateDownloadCounter(int count) {
    if (auto* const label = getChildByTag<ZQLabelTTF>(kCount)) label->setString(countText(count));
}

void HttpLoadingLayer::removeDownloadQuantity() {
    removeChildByTag(kTotal);
    removeChildByTag(kCount);
}

// ---- The manager

void HttpLoadingLayerManager::create(Node* parent, int zOrder, int tag) {
    if (parent && !layer_)
        layer_ = screen::add(parent, HttpLoadingLayer::create(), {.z = zOrder, .tag = tag});
}

void HttpLoadingLayerManager::remove() {
    if (layer_) layer_->removeFromParent();
    layer_.reset();
}

// ---- Downloads

HttpDownLoadingLayer* HttpDownLoadingLayer::create() {
    return createWith<HttpDownLoadingLayer>([](HttpDownLoadingLayer& layer) {
        if (!layer.init()) return false;
        layer.initLayer();
        return true;
    });
}

HttpDownLoadingLayer::~HttpDownLoadingLayer() {
    UserConfig::saveConfig();
}

void HttpDownLoadingLayer::initLayer() {
    screen::enableSingleTouches(this);
    screen::add(this, LoadingAnimationLayer::create(), {.tag = kDownloadAnimationTag})
        ->setViewMode(LoadingAnimationLayer::kDownloadCounter);
}

void HttpDownLoadingLayer::setQuantity(int count, int total) {
    if (auto* const animation = getChildByTag<LoadingAnimationLayer>(kDownloadAnimationTag))
        animation->setProgress(count, total);
}
