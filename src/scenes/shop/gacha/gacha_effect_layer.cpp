#include "scenes/shop/gacha/gacha_effect_layer.h"

#include <algorithm>

#include "app/guide/zq_tutorial_layer.h"
#include "app/widgets/screen.h"
#include "client/base/format_text.h"
#include "client/storage/zq_common_data.h"
#include "engine/scene/interval_actions.h"
#include "scenes/shop/gacha/gacha_rarity_hints.h"

using namespace engine;

namespace {

// The presentation of the unit that the player has won in the tutorial's gacha. The guide's speech bubble
// appears on top of the unit's details.
class TutorialNewUnitViewLayer : public NewUnitViewLayer {
public:
    static NewUnitViewLayer* create(std::uint64_t userCardId, UnitViewFinishHandler* handler) {
        return createWith<TutorialNewUnitViewLayer>(
            [&](NewUnitViewLayer& layer) { return layer.init(userCardId, handler); });
    }

    void viewDetail() override {
        constexpr Point kLower{0, 60};
        if (getChildByTag(kDetailTag)) return;
        NewUnitViewLayer::viewDetail();
        ZQTutorialLayer::show(this, ZQTutorialLayer::kGachaUnitView)->setPosition(-screen::centre() - kLower);
    }
};

// Returns the rarity that the gate shows. The gate is never bronze for Rare and Event offers, and always
// bronze for Friend offers.
int rarityOfGate(int rarity, GACHA_KIND kind) {
    constexpr int kMinRareRarity = 3;
    if (kind == GACHA_KIND::Rare || kind == GACHA_KIND::Event) return std::max(rarity, kMinRareRarity);
    return kind == GACHA_KIND::Friend ? std::min(rarity, kMinRareRarity - 1) : rarity;
}

}  // namespace

GachaEffectLayer* GachaEffectLayer::create(std::uint64_t userCardId, GACHA_KIND kind) {
    return createWith<GachaEffectLayer>(
        [&](GachaEffectLayer& layer) { return layer.init() && layer.build(userCardId, kind); });
}

bool GachaEffectLayer::build(std::uint64_t userCardId, GACHA_KIND kind) {
    const std::optional<int> rarity = rarityOf(userCardId);
    if (!rarity || !createGachaIntro(*rarity, kind)) return false;
    createChanceUp(*rarity);
    const bool isGuided = ZQCommonData::getInstance()->m_tutorial_step < ZQCommonData::kTutorialComplete;
    const auto createView = isGuided ? TutorialNewUnitViewLayer::create : NewUnitViewLayer::create;
    return screen::add(this, createView(userCardId, this), {.tag = kUnitViewTag});
}

bool GachaEffectLayer::createGachaIntro(int rarity, GACHA_KIND kind) {
    const char* const gate = rarity_hint::gate(getGahaIntroType(rarityOfGate(rarity, kind)));
    ZQSSPlayer* const intro = play("gacha_anime_single_01.ssba",
                                   {{"gacha_anime_base_ui_dummy.png", gate},
                                    {"gacha_anime_eff_ring_gold.png", rarity_hint::ring(rarity)},
                                    {"gacha_anime_soul_dummy.png", rarity_hint::soul(rarity)}},
                                   kIntroTag);
    if (intro) intro->addDelegate(this);
    return intro;
}

void GachaEffectLayer::createChanceUp(int rarity) {
    const int type = getGahaCanceUpType(rarity);
    if (type == 0) return;
    if (ZQSSPlayer* const thunder = play(
            "gacha_anime_thunder_01.ssba",
            {{"gacha_anime_thunder_01.png", formatText("gacha_anime_thunder_%02d.png", type)}}, kChanceUpTag))
        thunder->setPlayEndRemoveSelf();
}

void GachaEffectLayer::onPlayEnd(SSPlayer* intro, SSPlayEndEventArgs*) {
    getChildByTag<NewUnitViewLayer>(kUnitViewTag)->start();
    removeChildByTag(kChanceUpTag);
    intro->removeFromParent();
}

void GachaEffectLayer::touchEnded(Touch*, Event*) {
    NewUnitViewLayer* const view = getChildByTag<NewUnitViewLayer>(kUnitViewTag);
    if (view && view->isEnd()) view->viewDetail();
}

// Ends the effect with a fade from black, because the presentation has left the screen black.
void GachaEffectLayer::gachaUnitViewFinish() {
    removeChildByTag(kUnitViewTag);
    cover({0, 0, 0, 255}, {FadeOut::create(kRevealTime), screen::call([this] { fadeEnd(); })});
}
