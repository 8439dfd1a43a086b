// Cards, and what the player owns: units, skills, decks, evolution items. Plain records, copied by value; a
// field is named like its key in the reply or master file, and is 0, false or empty when that lacks it.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "client/base/json.h"
#include "client/data/skill_files.h"
#include "rules/units.h"

// An owned skill.
struct SkillInfo {
    std::uint64_t id = 0;
    std::uint64_t active_skill_id = 0;
    int skill_extension_id = 0;
    int rarity = 0;
    int element = 0;
    int weapon = 0;
    int level = 0;
    std::uint64_t user_card_id = 0;  // the unit that holds it, or 0
    bool material = false;           // mastered: it outlives its holder

    // From the skill's files.
    std::string name;
    std::string description;
    int cooperate = 0;
    int need_gp = 0;
    int max_level = 0;
};

// What all units of one card have in common.
struct MasterCardInfo {
    static constexpr int kElements = 6;
    static constexpr int kEvolutionSlots = 5;
    // In each slot of a card that no master file has filled.
    static constexpr rules::EvolutionNeed kUnknownNeed{.itemId = ~std::uint64_t{0}};

    std::uint64_t id = 0;
    std::string nickname;  // the epithet before the name
    std::string name;
    std::int64_t image_number = 0;
    std::int64_t number = 0;  // in the album; shared by the cards of one line
    int rarity = 0;
    int luck_capacity = 0;
    int element = 0;
    int weapon = 0;
    int weapon_shape = 0;
    std::array<int, kElements> element_potentials{};  // the rarest skill of each element that it can hold
    int disposal_base_price = 0;
    int disposal_price = 0;
    int increase_exp = 0;
    int classification_1 = 0;
    int classification_2 = 0;
    int size = 0;

    int growth_kind = 0;
    int max_level = 0;
    int level_category = 0;
    int initial_hit_point = 0;
    int max_hit_point = 0;
    int initial_attack = 0;
    int max_attack = 0;
    int initial_reach = 0;
    int max_reach = 0;

    int active_skill_slot_count = 0;
    std::uint64_t support_skill_id = 0;
    std::uint64_t combo_skill_id = 0;

    std::uint64_t evolution_card_id = 0;  // 0: it never evolves
    std::array<rules::EvolutionNeed, kEvolutionSlots> evolution_items{
        kUnknownNeed, kUnknownNeed, kUnknownNeed, kUnknownNeed, kUnknownNeed};
    bool isItemCard = false;  // by the folder that it was read from

    std::string getFullName() const;
    std::string getWeaponString() const;  // in the player's language
    bool isSkillEquipmentInvalid(const SkillInfo& skill) const;
};

// An owned unit, or a stack of item cards.
struct UserCardInfo {
    static constexpr int kSkillSlots = 4;

    std::uint64_t id = 0;
    int quantity = 0;
    std::uint64_t card_id = 0;
    int hit_point = 0;
    int attack = 0;
    int reach = 0;
    int luck_with_bonus = 0;
    int level = 0;
    int exp = 0;  // over all levels
    bool favorite = false;
    std::array<std::uint64_t, kSkillSlots> active_skill_ids{};  // ids of owned skills; 0: an empty slot
    int support_skill_level = 0;
    std::int64_t created_at = 0;

    bool operator==(const UserCardInfo&) const = default;
};

struct UserDeckInfo {
    static constexpr int kPositions = 3;

    std::uint64_t deck_id = 0;
    std::array<std::uint64_t, kPositions> cards{};  // ids of owned units, the leader first; 0: nobody

    bool operator==(const UserDeckInfo&) const = default;
};

// How many of one evolution item the player has.
struct EvolutionItem {
    std::uint64_t id = 0;
    int item_id = 0;
    int quantity = 0;
};

namespace GameStruct {

// Leaves the potentials as they are when the file has none.
void createMasterCardInfo(JSON::Value json, MasterCardInfo& card);
// False, and nothing is changed, for a null value. Skill slots beyond the reply's array stay as they are.
bool createUserCardInfo(JSON::Value json, UserCardInfo& unit);
void createUserDeckInfo(JSON::Value json, UserDeckInfo& deck);
void createEvolutionItemInfo(JSON::Value json, EvolutionItem& item);
// Also reads the skill's files; false when they do not know the skill at its level.
bool createSkillInfo(JSON::Value json, SkillInfo& skill, SkillFiles& files);

}  // namespace GameStruct
