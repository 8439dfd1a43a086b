#include "app/loading/loading_animation_layer.h"

#include "app/loading/tips_layer.h"
#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"
#include "engine/nodes/progress_bar.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/text/picture_labels.h"

using namespace engine;

namespace {

constexpr Point kUnderTips{160, 160}, kOverCounter{160, 176}, kBesideCounter{128, 39};
constexpr float kScaleBesideCounter = 0.75f, kWidthBesideCounter = 140 * kScaleBesideCounter;

constexpr Point kArrowPosition{270, 285};
constexpr float kArrowSwing = 4, kArrowSeconds = 0.2f, kArrowEase = 1.5f;

constexpr float kCounterY = 39, kDownloadGaugeY = 16;
constexpr Point kTutorialGaugePosition{160, 19};
constexpr int kDigitWidth = 14, kDigitHeight = 18;

constexpr int kBlockSize = 10;
constexpr int kMaxSingleBlockTotal = 8;  // up to this total, all items count as a single block
constexpr float kFull = 100;

bool isSingleBlock(int total) {
    return total >= 1 && total <= kMaxSingleBlockTotal;
}

std::string blocksDone(int count, int total) {
    return std::to_string(isSingleBlock(total) && count == total ? 1 : count / kBlockSize);
}

std::string totalBlocks(int total) {
    return "/" + std::to_string(isSingleBlock(total) ? 1 : total / kBlockSize);
}

float percentageOf(int count, int total) {
    return count == total || total == 0 ? kFull : float(count % kBlockSize + 1) * kFull / kBlockSize;
}

}  // namespace

LoadingAnimationLayer* LoadingAnimationLayer::create() {
    return createWith<LoadingAnimationLayer>([](LoadingAnimationLayer& layer) { return layer.init(); });
}

void LoadingAnimationLayer::setViewMode(LoadingAnimationType mode) {
    ZQSSPlayer* const animation = ZQSSPlayer::create("system_common_loading_anime.ssba", nullptr, 0);
    if (!animation) return;
    switch (mode) {
        case kCentred:
            animation->setPosition(screen::centre());
            break;
        case kWithTips:
            animation->setPosition(kUnderTips);
            addTips();
            break;
        case kDownloadCounter:
            animation->setPosition(kOverCounter);
            addArrow();
            addCounter();
            addGauge(this, {screen::centre().x, kDownloadGaugeY});
            framedGauge_->setVisible(false);
            addTips();
            break;
        case kTutorialGauge: {
            animation->setPosition(kBesideCounter);
            animation->setScale(kScaleBesideCounter);
            addCounter();
            Sprite* const ground = screen::addPicture(this, "tutorial_game_loding_bg.png",
                                                      {.at = kTutorialGaugePosition, .z = 1});
            addGauge(ground, ground->getAnchorPointInPoints());
            break;
        }
    }
    animation->play();
    addChild(animation);
    animation_ = animation;
}

void LoadingAnimationLayer::addTips() {
    TipsLayer* const tips = screen::add(this, TipsLayer::create(), {.z = -1});
    tips->setTextRandom(tipsRandom_);
    tips->showTips();
    tips->initView();
}

void LoadingAnimationLayer::addArrow() {
    screen::addPicture(this, "system_loading_arrow.png", {.at = kArrowPosition, .z = 1})
        ->runAction(RepeatForever::create(
            Sequence::create({EaseOut::create(MoveBy::create(kArrowSeconds, {kArrowSwing, 0}), kArrowEase),
                              EaseIn::create(MoveBy::create(kArrowSeconds, {-kArrowSwing, 0}), kArrowEase),
                              Delay::create(kArrowSeconds)})));
}

void LoadingAnimationLayer::addCounter() {
    for (CellLabel** const label : {&countLabel_, &totalLabel_}) {
        *label = screen::add(
            this, CellLabel::create("", "system_loading_number.png", kDigitWidth, kDigitHeight, '+'),
            {.anchor = screen::kLeft, .z = 2});
    }
}

void LoadingAnimationLayer::addGauge(Node* parent, const Point& place) {
    constexpr const char* kFrameHalf = "tutorial_game_loding_flame.png";
    framedGauge_ = screen::add(parent, Node::create(), {.at = place});
    if (Sprite* const bar = Sprite::create("tutorial_game_loding_gauge.png"))
        gauge_ = screen::add(framedGauge_, ProgressBar::create(bar));
    screen::addPicture(framedGauge_, kFrameHalf, {.anchor = screen::kRight});
    screen::addPicture(framedGauge_, kFrameHalf, {.anchor = screen::kLeft})->setFlipX(true);
}

// ---- Progress

void LoadingAnimationLayer::setProgress(int count, int total) {
    if (total == 0 || !framedGauge_) return;
    framedGauge_->setVisible(true);
    const float width = setCounter(blocksDone(count, total), total < 0 ? "/" : totalBlocks(total));
    setCounterPosition(screen::centre().x - width / 2);
    if (gauge_) gauge_->setPercentage(percentageOf(count, total));
}

void LoadingAnimationLayer::setProgressTutorial(int count, int total) {
    if (!framedGauge_) return;
    const float width =
        setCounter(count < 1 ? "" : blocksDone(count, total), total < 1 ? "" : totalBlocks(total));
    const float left = screen::centre().x - (kWidthBesideCounter + width) / 2;
    animation_->setPositionX(left + kWidthBesideCounter / 2);
    setCounterPosition(left + kWidthBesideCounter);
    if (gauge_) gauge_->setPercentage(percentageOf(count, total));
}

float LoadingAnimationLayer::setCounter(const std::string& count, const std::string& total) {
    if (!countLabel_) return 0;
    countLabel_->setString(count.c_str());
    totalLabel_->setString(total.c_str());
    return countLabel_->getContentSize().width + totalLabel_->getContentSize().width;
}

void LoadingAnimationLayer::setCounterPosition(float left) {
    if (!countLabel_) return;
    countLabel_->setPosition(left, kCounterY);
    totalLabel_->setPosition(left + countLabel_->getContentSize().width, kCounterY);
}
