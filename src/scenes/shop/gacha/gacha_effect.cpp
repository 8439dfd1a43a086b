#include "scenes/shop/gacha/gacha_effect.h"

#include <utility>

#include "app/widgets/animations.h"
#include "app/widgets/screen.h"
#include "client/data/unit_cache.h"
#include "client/data/unit_local_db.h"
#include "engine/scene/composed_actions.h"

using namespace engine;

bool GachaEffect::init() {
    constexpr int kPriorityBeforeFooter = -257;
    if (!Layer::init()) return false;
    screen::enableSingleTouches(this, kPriorityBeforeFooter);
    return true;
}

std::optional<int> GachaEffect::rarityOf(std::uint64_t userCardId) {
    const UserCardInfo* const unit = UnitCache::getInstance()->getCacheByID(userCardId);
    if (!unit) return std::nullopt;
    return masterOf(*unit).rarity;
}

ZQSSPlayer* GachaEffect::play(const std::string& animation, const SSPlayer::Replacements& pictures, Tag tag) {
    return screen::playAnimation(this, animation, screen::kOnce, {.tag = tag}, pictures);
}

void GachaEffect::cover(const ColorA& color, std::initializer_list<FiniteAction*> steps) {
    Node* const sheet = screen::add(this, ColorLayer::create(color), {.at = -screen::centre()});
    sheet->runAction(
        Sequence::create({Sequence::create(steps), screen::call([sheet] { sheet->removeFromParent(); })}));
}

void GachaEffect::fadeEnd() {
    if (GachaEffectDelegate* const delegate = std::exchange(delegate_, nullptr))
        delegate->didGachaEffectFinish();
    removeFromParent();
}
