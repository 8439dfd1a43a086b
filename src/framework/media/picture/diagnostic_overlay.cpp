#include "framework/media/picture/diagnostic_overlay.h"

#include <algorithm>
#include <cstdio>

#include "engine/draw/renderer.h"
#include "engine/draw/texture.h"
#include "engine/scene/director.h"
#include "framework/core/util/tag_timer.h"
#include "framework/media/bridge/app_platform.h"

namespace tamselApp::ui {

using engine::Point;
using engine::Size;
using tamselBase::util::QVTagTimer;

namespace {

constexpr unsigned kRefreshesPerMemoryLine = 50;  // querying the memory usage is slow
constexpr std::size_t kMaxTextLength = 255;

template <class... Values>
std::string print(const char* format, Values... values) {
    char text[kMaxTextLength];
    std::snprintf(text, sizeof(text), format, values...);
    return text;
}

engine::Ref<engine::ColorLayer> createBackground(const Point& anchor) {
    const engine::Ref<engine::ColorLayer> layer =
        engine::ColorLayer::create(QXAppStatusLayer::BLACK_HALF_ALPHA, 0, 0);
    layer->setIgnoreAnchorPointForPosition(false);
    layer->setAnchorPoint(anchor);
    return layer;
}

void setColor(engine::Tinted* node, const engine::ColorA& color) {
    node->setColor({color.r, color.g, color.b});
    node->setOpacity(color.a);
}

}  // namespace

// ---- The bar

QXAppStatusLayer::TimerBar* QXAppStatusLayer::TimerBar::create() {
    return engine::createWith<TimerBar>([](TimerBar& bar) {
        bar.setContentSize(engine::Director::shared().getWinSize());
        return true;
    });
}

void QXAppStatusLayer::TimerBar::draw() {
    static constexpr std::array<engine::ColorA, 4> kColors{
        {{255, 255, 255, 255}, {255, 0, 0, 255}, {0, 255, 0, 255}, {255, 0, 255, 255}}};
    const QVTagTimer* timer = QVTagTimer::globalInstance();
    const Size window = engine::Director::shared().getWinSize();
    const float thickness = window.height * 0.0035f, perMillisecond = window.width * 0.03f;
    std::vector<engine::Quad> quads;
    const auto addRow = [&](float top, double (QVTagTimer::*figure)(unsigned) const) {
        float left = 0;
        for (unsigned tag = 0; tag < QVTagTimer::getTagMaxSize(); ++tag) {
            const float right = left + float((timer->*figure)(tag)) * perMillisecond,
                        bottom = top - thickness;
            const engine::ColorA& color = kColors[tag % kColors.size()];
            quads.push_back({{left, top, 0, color},
                             {left, bottom, 0, color},
                             {right, top, 0, color},
                             {right, bottom, 0, color}});
            left = right;
        }
    };
    addRow(window.height, &QVTagTimer::getLogAverage);
    addRow(window.height - thickness, &QVTagTimer::getLogMax);
    engine::Renderer::shared().drawFlat(quads, {});
}

// ---- The layer

QXAppStatusLayer* QXAppStatusLayer::create(const char* fontFile, int logLineCount) {
    const auto layer = engine::Ref<QXAppStatusLayer>::adopt(new QXAppStatusLayer(fontFile, logLineCount));
    layer->initializeStatusLayer();
    return engine::autorelease(layer);
}

QXAppStatusLayer::QXAppStatusLayer(const char* fontFile, int logLineCount)
    : logLines_(std::size_t(std::max(logLineCount, 1))), fontFile_(fontFile ? fontFile : "") {
    frameRates_.fill(60);
}

QXAppStatusLayer::Label QXAppStatusLayer::createLabel(const Point& anchor,
                                                      const engine::ColorA& color) const {
    const Label label = engine::BitmapLabel::create();
    label->setFontFile(fontFile_);
    label->setAnchorPoint(anchor);
    ui::setColor(label.get(), color);
    return label;
}

void QXAppStatusLayer::initializeStatusLayer() {
    infoBackground_ = createBackground(ANCHOR_INFO);
    logBackground_ = createBackground(ANCHOR_LOG);
    timerBar_ = TimerBar::create();
    addChild(infoBackground_.get(), 0);
    for (Label& label : infos_) {
        label = createLabel(ANCHOR_INFO, infoColor_);
        addChild(label.get(), 1);
    }
    for (Label& line : logLines_) {
        line = createLabel(ANCHOR_LOG, WHITE_HALF_ALPHA);
        addChild(line.get(), 1);
    }
    addChild(timerBar_.get(), 2);
    scheduleUpdate();
}

void QXAppStatusLayer::setText(engine::BitmapLabel* label, const char* text, const engine::ColorA& color) {
    label->setString(text);
    ui::setColor(label, color);
}

void QXAppStatusLayer::addLog(const engine::ColorA& color, const char* text) {
    setText(logLines_[nextLogLine_].get(), text, color);
    nextLogLine_ = (nextLogLine_ + 1) % logLines_.size();
}

void QXAppStatusLayer::clearLog() {
    for (const Label& line : logLines_) setText(line.get(), "", GREEN);
}

// ---- Visibility and colours

void QXAppStatusLayer::setVisibleNode(engine::Node* node, bool visible, int depth) {
    node->setVisible(visible);
    if (!visible)
        removeChild(node, true);
    else if (!node->getParent())
        addChild(node, depth);
}

void QXAppStatusLayer::setVisibleInfoBG(bool visible) {
    setVisibleNode(infoBackground_.get(), visible, 0);
}
void QXAppStatusLayer::setVisibleLogBG(bool visible) {
    setVisibleNode(logBackground_.get(), visible, 0);
}
void QXAppStatusLayer::setVisibleMemoryInfo(bool visible) {
    setVisibleNode(infos_[MEMORY].get(), visible, 1);
}
void QXAppStatusLayer::setVisibleTexCacheInfo(bool visible) {
    setVisibleNode(infos_[TEXTURE_CACHE].get(), visible, 1);
}
void QXAppStatusLayer::setVisibleFpsInfo(bool visible) {
    setVisibleNode(infos_[FRAME_RATE].get(), visible, 1);
}
void QXAppStatusLayer::setVisibleCategoryMsecInfo(bool visible) {
    setVisibleNode(infos_[CATEGORY_TIMES].get(), visible, 1);
}
void QXAppStatusLayer::setVisibleFpsTimerBar(bool visible) {
    setVisibleNode(timerBar_.get(), visible, 2);
}

void QXAppStatusLayer::setVisibleLog(bool visible) {
    logVisible_ = visible;
    for (const Label& line : logLines_) setVisibleNode(line.get(), visible, 1);
}

void QXAppStatusLayer::setInfoBGColor(const engine::ColorA& color) {
    ui::setColor(infoBackground_.get(), color);
}
void QXAppStatusLayer::setLogBGColor(const engine::ColorA& color) {
    ui::setColor(logBackground_.get(), color);
}

void QXAppStatusLayer::setInfoTextColor(const engine::ColorA& color) {
    infoColor_ = color;
    for (const Label& label : infos_) ui::setColor(label.get(), color);
}

// ---- Each frame

void QXAppStatusLayer::update(float seconds) {
    ++frames_;
    const auto timing = std::uint64_t(updateTiming_);
    if (frames_ % timing != 0) return;
    const auto show = [this](Info info, const std::string& text) {
        setText(infos_[info].get(), text.c_str(), infoColor_);
    };
    if (infos_[MEMORY]->isVisible() && frames_ / timing % kRefreshesPerMemoryLine == 0)
        show(MEMORY,
             print("use memory=%lld MB", static_cast<long long>(tamselBase::QVAppPlatform::getUsedMemorySize(
                                             tamselBase::SIZE_UNIT_MEBIBYTE))));
    if (infos_[TEXTURE_CACHE]->isVisible()) {
        const engine::TextureCache& cache = engine::TextureCache::shared();
        show(TEXTURE_CACHE, print("texcache count=%d size=%lld MB", int(cache.count()),
                                  static_cast<long long>(cache.totalBytes() >> 20)));
    }
    if (infos_[FRAME_RATE]->isVisible()) show(FRAME_RATE, frameRateText(seconds));
    if (infos_[CATEGORY_TIMES]->isVisible()) {
        const QVTagTimer* timer = QVTagTimer::globalInstance();
        const auto average = [timer](unsigned tag) { return timer->getLogAverage(tag) * 100; };
        const auto longest = [timer](unsigned tag) { return timer->getLogMax(tag) * 100; };
        show(CATEGORY_TIMES,
             print("U:%03.0f:%03.0f V:%03.0f:%03.0f D:%03.0f:%03.0f O:%03.0f:%03.0f", average(0), longest(0),
                   average(1), longest(1), average(2), longest(2), average(3), longest(3)));
    }
    layOut();
}

std::string QXAppStatusLayer::frameRateText(float seconds) {
    const auto cap = float(1 / engine::Director::shared().getAnimationInterval());
    const float sample = seconds > 0 ? std::min(1 / seconds, cap) : cap;
    frameRates_[frames_ % frameRates_.size()] = sample;
    float maximum = 0, minimum = 60, sum = 0;
    for (const float rate : frameRates_) {
        maximum = std::max(maximum, rate);
        minimum = std::min(minimum, rate);
        sum += rate;
    }
    return print("fps=%2.0f max=%2.0f min=%2.0f avg=%2.0f", sample, maximum, minimum,
                 sum / float(frameRates_.size()));
}

void QXAppStatusLayer::layOut() {
    const Size window = engine::Director::shared().getWinSize();
    Point corner{window.width, window.height};
    // Stacks labels from top to bottom, and sizes the background to fit them.
    const auto stack = [&corner](engine::ColorLayer& background, const auto& labelAt, std::size_t count) {
        Size whole;
        for (std::size_t i = 0; i < count; ++i) {
            engine::BitmapLabel& label = labelAt(i);
            if (!label.isVisible()) continue;
            label.setPosition(corner.x, corner.y - whole.height);
            whole.width = std::max(whole.width, label.getContentSize().width);
            whole.height += label.getContentSize().height;
        }
        background.setPosition(corner);
        background.setContentSize(whole);
        corner.y -= whole.height;
    };
    stack(
        *infoBackground_, [this](std::size_t i) -> auto& { return *infos_[i]; }, infos_.size());
    if (!logVisible_) return;
    const auto fromOldest = [this](std::size_t i) -> auto& {
        return *logLines_[(nextLogLine_ + i) % logLines_.size()];
    };
    stack(*logBackground_, fromOldest, logLines_.size());
}

}  // namespace tamselApp::ui

namespace tamselApp::util::diag {

QXAppStatusLayerManager* QXAppStatusLayerManager::instance() {
    static QXAppStatusLayerManager manager;
    return &manager;
}

}  // namespace tamselApp::util::diag
