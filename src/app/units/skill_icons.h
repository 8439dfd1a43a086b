// The icons of the three kinds of skill: those in a unit's slots, a card's support skill, and its combo. Each
// `create` gives null when a picture is missing.
#pragma once

#include <cstdint>
#include <optional>

#include "client/base/zq_common_constants.h"
#include "client/data/unit_cache.h"
#include "engine/nodes/sprite.h"

// The slot that an icon stands for.
struct ActiveSkillIconOwner {
    std::uint64_t userCardId = 0;
    int slot = 0;
};

// One with an owner gives its place to a new icon when that slot changes in the cache.
class ActiveSkillIcon : public engine::Sprite, public UnitCacheEvent {
public:
    using kBattleKind = ZQCommonConstants::kBattleKind;
    using kWeapon = ZQCommonConstants::kWeapon;

    static const char* getSkillIconPngNameBattleKind(kBattleKind element);
    static const char* getSkillIconPngNameWeapon(kWeapon weapon);

    // The key marks a skill that is not mastered, the glow one with an extension.
    static ActiveSkillIcon* create(kBattleKind element, kWeapon weapon, bool noKey, bool glow);
    static ActiveSkillIcon* create(const SkillInfo* skill);
    static ActiveSkillIcon* createEmptyIcon();
    // Id 0 is an empty slot. An id that the player does not own is looked up in the master data, and only
    // then does the weapon count; null when they don't know it either. The owner may be null.
    static ActiveSkillIcon* create(const ActiveSkillIconOwner* owner, std::uint64_t userSkillId,
                                   kWeapon weapon);

    void setIconColor(const engine::Color& color);
    void eventUnitCacheUpdate(const UserCardInfo& before, const UserCardInfo& after) override;

private:
    std::optional<ActiveSkillIconOwner> owner_;
};

inline ActiveSkillIcon* createActiveSkillIcon(const ActiveSkillIconOwner* owner, std::uint64_t userSkillId,
                                              ZQCommonConstants::kWeapon weapon) {
    return ActiveSkillIcon::create(owner, userSkillId, weapon);
}
inline ActiveSkillIcon* createActiveSkillIcon(std::uint64_t userSkillId, ZQCommonConstants::kWeapon weapon) {
    return ActiveSkillIcon::create(nullptr, userSkillId, weapon);
}

// The one in the unit's first filled slot; null when it has none, or the cache lacks it.
const SkillInfo* firstSkillOf(const UserCardInfo& unit);

class AbilitySkillIcon : public engine::Sprite {
public:
    // Hidden for a skill without a picture: it still takes its room.
    static AbilitySkillIcon* create(std::uint64_t skillId);
    // Null for such a skill.
    static const char* getTextureName(std::uint64_t skillId);
};

class ComboSkillIcon : public engine::Sprite {
public:
    // By the number of the master data.
    static ComboSkillIcon* createForArea(int areaType);
    static ComboSkillIcon* create(std::uint64_t skillId);
};
