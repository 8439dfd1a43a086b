#include "app/widgets/fade_layer.h"

#include "engine/scene/composed_actions.h"
#include "engine/scene/director.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace {

constexpr int kFadeTag = 0;

}  // namespace

FadeLayer* FadeLayer::create(const ColorA& color) {
    const Size window = Director::shared().getWinSize();
    return createWith<FadeLayer>(
        [&](FadeLayer& layer) { return layer.initWithColor(color, window.width, window.height); });
}

void FadeLayer::start(FiniteAction* done) {
    fade({FadeOut::create(fadeTime_), done});
}

void FadeLayer::end(FiniteAction* done) {
    fade({FadeIn::create(fadeTime_), done});
}

void FadeLayer::startEnd(FiniteAction* between) {
    fade({FadeOut::create(fadeTime_), between, FadeIn::create(fadeTime_)});
}

void FadeLayer::endStart(FiniteAction* between) {
    fade({FadeIn::create(fadeTime_), between, FadeOut::create(fadeTime_)});
}

bool FadeLayer::isStop() {
    if (getActionByTag(kFadeTag)) return false;
    setVisible(false);
    return true;
}

void FadeLayer::fade(std::initializer_list<FiniteAction*> steps) {
    setVisible(true);
    runAction(Sequence::create(steps))->setTag(kFadeTag);
}
