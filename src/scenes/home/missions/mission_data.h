// A mission: its words and its reward come from the master data, how far the player is from the server.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/base/json.h"
#include "rules/reward_kinds.h"

struct MissionData {
    enum Step : int { kOpen, kRewardAvailable, kCollected };
    // Where its challenge button leads.
    enum class Link {
        None,
        Mypage,
        QuestStageSelect,
        QuestTypeSelect,
        DeckEdit,
        SkillList,
        UnitBuildup,
        UnitEvolution,
        UnitSell,
        Areamap,
        Gacha,
        Shop,
        Url,
        StoreReview,
    };

    void updateLink(std::string_view keyword);
    bool isReview() const { return link == Link::StoreReview; }

    std::uint64_t id = 0;
    int rewardStep = kOpen;
    std::string title, detail;
    Link link = Link::None;
    int orderNumber = 0;
    std::string url;
    std::string rewardName;
    int rewardQuantity = 0;
    std::optional<rules::Reward> reward;  // nothing for one that this game does not know
};

struct MissionDataSort {
    // Whether a stands before b: a review first, then those whose reward waits, then by their order numbers.
    static bool status(const MissionData& a, const MissionData& b);
};

struct MissionLists {
    // Those of the master that the server's reply names.
    static MissionLists merge(JSON::Value master, JSON::Value reply);

    std::vector<MissionData> uncollected;  // sorted
    std::vector<MissionData> collected;    // as in the reply
};
