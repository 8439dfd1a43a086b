// Everything that a player can be given, and what each place calls it. These words and numbers travel between
// game and server and stand in their files: one that is in use never changes.
#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string_view>
#include <type_traits>

namespace rules {

enum class Reward {
    unit,
    itemCard,
    evolutionItem,
    ticket,
    premiumPoints,
    friendPoints,
    coins,
    unitBox,
    skillBox,
};

// An empty word or 0: that place can't bring it.
struct RewardNames {
    Reward reward;
    std::string_view thing;    // "content_type" of drops, draws and bonuses
    int drop;                  // "kind" of what an enemy holds and of what a victory brings
    int mission;               // "type" of a mission's reward
    int gift;                  // "kind" of a gift
    std::string_view package;  // "content_type" in a VIP package
};

// In the order of Reward.
// clang-format off
inline constexpr std::array kRewards{
    //                                  thing            drop  mission  gift  package
    RewardNames{Reward::unit,          "Card",           1,    1,       0,    ""},
    RewardNames{Reward::itemCard,      "ItemCard",       3,    3,       0,    ""},
    RewardNames{Reward::evolutionItem, "EvolutionItem",  2,    0,       0,    ""},
    RewardNames{Reward::ticket,        "StageTicket",    7,    2,       7,    ""},
    RewardNames{Reward::premiumPoints, "",               0,    4,       4,    ""},
    RewardNames{Reward::friendPoints,  "",               0,    5,       5,    ""},
    RewardNames{Reward::coins,         "",               0,    6,       6,    "Gold"},
    RewardNames{Reward::unitBox,       "",               0,    0,       0,    "CardBox"},
    RewardNames{Reward::skillBox,      "",               0,    0,       0,    "SkillBox"},
};
// clang-format on

constexpr const RewardNames& namesOf(Reward reward) {
    return kRewards.at(static_cast<std::size_t>(reward));
}

// What that place means by a name; nothing for one that it does not know.
//
//     rewardNamed(&RewardNames::gift, 6) == Reward::coins
template <typename Name>
constexpr std::optional<Reward> rewardNamed(Name RewardNames::*place, std::type_identity_t<Name> name) {
    for (const RewardNames& names : kRewards)
        if (name != Name{} && names.*place == name) return names.reward;
    return std::nullopt;
}

// Item cards lie in the box of the units, too.
constexpr bool isUnit(std::optional<Reward> reward) {
    return reward == Reward::unit || reward == Reward::itemCard;
}

}  // namespace rules
