#include "app/dialogs/modal.h"

#include "app/widgets/descendants.h"
#include "app/widgets/screen.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace modal {

ColorLayer* createDimming(unsigned char opacity) {
    constexpr float kSeconds = 0.6f;
    ColorLayer* const dimming = ColorLayer::create({0, 0, 0, 0});
    dimming->runAction(EaseExponentialInOut::create(FadeTo::create(kSeconds, opacity)));
    return dimming;
}

ZQButton* createButton(const std::string& picture, MenuItem::Handler handler, int tag) {
    ZQButton* const button = ZQButton::create(screen::picture(picture), handler);
    button->setTag(tag);
    return button;
}

Action* createOpening(float fadeSeconds, std::function<void()> done) {
    constexpr float kScaleSeconds = 0.5f, kPeriod = 1.2f;
    FiniteAction* const spring = EaseElasticOut::create(ScaleTo::create(kScaleSeconds, 1), kPeriod);
    return Sequence::create(
        {Together::create({spring, FadeIn::create(fadeSeconds)}), screen::call(std::move(done))});
}

Action* createClosing(float scaleSeconds, float scale, std::function<void()> done) {
    constexpr float kFadeSeconds = 0.2f;
    FiniteAction* const shrink = EaseExponentialInOut::create(ScaleTo::create(scaleSeconds, scale));
    return Sequence::create(
        {Together::create({shrink, FadeOut::create(kFadeSeconds)}), screen::call(std::move(done))});
}

void setOpacityBelow(const Node* window, unsigned char opacity, int dimmingTag) {
    const Tinted* const dimming = window->getChildByTag<Tinted>(dimmingTag);
    for (Tinted* const part : descendantsOf<Tinted>(window))
        if (part != dimming) part->setOpacity(opacity);
}

}  // namespace modal
