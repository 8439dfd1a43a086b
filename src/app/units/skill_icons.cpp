#include "app/units/skill_icons.h"

#include "app/units/picture_table.h"
#include "app/widgets/animations.h"
#include "app/widgets/screen.h"
#include "client/data/skill_cache.h"
#include "client/data/skill_files.h"

using namespace engine;

namespace {

constexpr const char* kBases[] = {
    "skill_icon_base_special_bk.png", "skill_icon_base_special_re.png", "skill_icon_base_special_bl.png",
    "skill_icon_base_special_gr.png", "skill_icon_base_special_ye.png", "skill_icon_base_special_pu.png",
};
constexpr const char* kWeapons[] = {
    "skill_icon_cmn_sword.png", "skill_icon_cmn_sword.png", "skill_icon_cmn_spear.png",
    "skill_icon_cmn_ax.png",    "skill_icon_cmn_bow.png",   "skill_icon_cmn_fight.png",
    "skill_icon_cmn_magic.png",
};

struct Choice {
    int number;
    const char* picture;
};
constexpr Choice kAbilities[] = {
    {1100, "skill_icon_ability_buff.png"},    {1200, "skill_icon_ability_barrier.png"},
    {1300, "skill_icon_ability_killer.png"},  {1400, "skill_icon_ability_anti.png"},
    {1500, "skill_icon_ability_heal.png"},    {1600, "skill_icon_ability_sp.png"},
    {2000, "skill_icon_ability_atk.png"},     {2400, "skill_icon_ability_anti_sa.png"},
    {2500, "skill_icon_ability_heal_sa.png"}, {2600, "skill_icon_ability_sp_sa.png"},
};
constexpr Choice kAreas[] = {
    {5, "skill_icon_base_kizuna_cross.png"},
    {7, "skill_icon_base_kizuna_x.png"},
    {9, "skill_icon_base_kizuna_one.png"},
};

const char* choose(std::span<const Choice> choices, int number, const char* fallback) {
    for (const Choice& choice : choices)
        if (choice.number == number) return choice.picture;
    return fallback;
}

template <class Icon>
Icon* createIcon(const char* picture) {
    return createWith<Icon>([&](Sprite& icon) { return icon.initWithFile(picture); });
}

ActiveSkillIcon* iconOfSkill(std::uint64_t id, ZQCommonConstants::kWeapon weapon) {
    if (id == 0) return ActiveSkillIcon::createEmptyIcon();
    if (const SkillInfo* const owned = SkillCache::getInstance()->getCacheByID(id))
        return ActiveSkillIcon::create(owned);
    const std::optional<SkillIconInfo> info = loadSkillIconInfo(id);
    if (!info) return nullptr;
    return ActiveSkillIcon::create(ZQCommonConstants::kBattleKind{info->element}, weapon, true, false);
}

}  // namespace

// ---- Skills in slots

const char* ActiveSkillIcon::getSkillIconPngNameBattleKind(kBattleKind element) {
    return pictureOf(kBases, element);
}

const char* ActiveSkillIcon::getSkillIconPngNameWeapon(kWeapon weapon) {
    return pictureOf(kWeapons, weapon);
}

ActiveSkillIcon* ActiveSkillIcon::create(kBattleKind element, kWeapon weapon, bool noKey, bool glow) {
    auto* const icon = createIcon<ActiveSkillIcon>(getSkillIconPngNameBattleKind(element));
    if (!icon) return nullptr;
    const screen::Placement centred{.at = screen::middleOf(icon)};
    if (weapon > kWeapon::None && !screen::add(icon, spriteOf(kWeapons, weapon), centred)) return nullptr;
    if (glow) screen::playAnimation(icon, "system_skill_iconeff.ssba", screen::kEndless, centred);
    if (!noKey && !screen::add(icon, Sprite::create("skill_icon_key.png"), centred)) return nullptr;
    return icon;
}

ActiveSkillIcon* ActiveSkillIcon::create(const SkillInfo* skill) {
    if (!skill) return nullptr;
    return create(kBattleKind{skill->element}, kWeapon{skill->weapon}, skill->material,
                  skill->skill_extension_id > 0);
}

ActiveSkillIcon* ActiveSkillIcon::createEmptyIcon() {
    return createIcon<ActiveSkillIcon>("skill_icon_cs_non.png");
}

ActiveSkillIcon* ActiveSkillIcon::create(const ActiveSkillIconOwner* owner, std::uint64_t userSkillId,
                                         kWeapon weapon) {
    ActiveSkillIcon* const icon = iconOfSkill(userSkillId, weapon);
    if (icon && owner) icon->owner_ = *owner;
    return icon;
}

void ActiveSkillIcon::setIconColor(const Color& color) {
    setColor(color);
    for (const Ref<Node>& child : getChildren())
        if (auto* const sprite = dynamic_cast<Sprite*>(child.get())) sprite->setColor(color);
}

void ActiveSkillIcon::eventUnitCacheUpdate(const UserCardInfo& before, const UserCardInfo& after) {
    if (!owner_ || !getParent() || owner_->userCardId != after.id) return;
    if (owner_->slot < 0 || owner_->slot >= UserCardInfo::kSkillSlots) return;
    const std::uint64_t skill = after.active_skill_ids[owner_->slot];
    if (skill == before.active_skill_ids[owner_->slot]) return;
    screen::add(getParent(), create(&*owner_, skill, kWeapon::None),
                {.at = getPosition(), .scale = getScale()});
    removeFromParent();
}

const SkillInfo* firstSkillOf(const UserCardInfo& unit) {
    for (const std::uint64_t id : unit.active_skill_ids)
        if (id != 0) return SkillCache::getInstance()->getCacheByID(id);
    return nullptr;
}

// ---- Support skills and combos

const char* AbilitySkillIcon::getTextureName(std::uint64_t skillId) {
    return choose(kAbilities, loadSkillIconInfo(skillId).value_or(SkillIconInfo{}).icon_type, nullptr);
}

AbilitySkillIcon* AbilitySkillIcon::create(std::uint64_t skillId) {
    const char* const picture = getTextureName(skillId);
    auto* const icon = createIcon<AbilitySkillIcon>(picture ? picture : kAbilities[0].picture);
    if (icon) icon->setVisible(picture != nullptr);
    return icon;
}

ComboSkillIcon* ComboSkillIcon::createForArea(int areaType) {
    return createIcon<ComboSkillIcon>(choose(kAreas, areaType, "skill_icon_base_kizuna_around.png"));
}

ComboSkillIcon* ComboSkillIcon::create(std::uint64_t skillId) {
    return createForArea(loadSkillIconInfo(skillId).value_or(SkillIconInfo{}).area_type);
}
