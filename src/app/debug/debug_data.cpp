#include "app/debug/debug_data.h"

#include "app/widgets/screen.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/director.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

DebugData* gGetDebugData() {
    static DebugData data;
    return &data;
}

void gInitDebugData() {
    *gGetDebugData() = {};
}

ZQLabelTTF* gSetFlowMessage(const std::string& text, float y, float inSeconds, float holdSeconds,
                            float outSeconds) {
    constexpr float kFontSize = 20;
    ZQLabelTTF* const label = ZQLabelTTF::create(text, kGameFont, kFontSize);
    label->setPosition(Point{0, y} - screen::middleOf(label));
    label->runAction(Sequence::create(
        {MoveBy::create(inSeconds, {screen::size().width, 0}), Delay::create(holdSeconds),
         MoveBy::create(outSeconds, {label->getContentSize().width, 0}), RemoveSelf::create()}));
    return label;
}

AutoTimeInspection::~AutoTimeInspection() {
    constexpr int kLines = 15, kTopLine = 400, kLineHeight = 20, kZ = 1000;
    constexpr float kIn = 0.4f, kHold = 2, kOut = 0.2f;
    static int line = 0;

    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start_;
    Node* const scene = Director::shared().getRunningScene();
    if (!gGetDebugData()->timingLog || !scene) return;
    const auto y = static_cast<float>(kTopLine - kLineHeight * line);
    line = (line + 1) % kLines;
    scene->addChild(gSetFlowMessage(formatText("%s=%.4f\n", name_, taken.count()), y, kIn, kHold, kOut), kZ);
}
