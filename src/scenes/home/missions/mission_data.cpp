#include "scenes/home/missions/mission_data.h"

#include <algorithm>
#include <map>

namespace {

// The keywords for `Link`, in the order of its values.
constexpr std::string_view kLinkKeywords[] = {
    "",          "Mypage",      "QuestStageSelect", "QuestTypeSelect", "DeckEdit",
    "SkillList", "UnitBuildup", "UnitEvolution",    "UnitSell",        "Areamap",
    "Gacha",     "Shop",        "execUrl",          "StoreReview"};

MissionData readMission(JSON::Value json) {
    MissionData mission;
    mission.id = JSON::getId(json, "id");
    mission.title = JSON::getString(json, "title");
    mission.detail = JSON::getString(json, "detail");
    mission.updateLink(JSON::getString(json, "challenge_link"));
    mission.orderNumber = JSON::getInteger32(json, "order_number");
    mission.url = JSON::getString(json, "url");
    mission.rewardName = JSON::getString(json, "content/name");
    mission.rewardQuantity = JSON::getInteger32(json, "content/quantity");
    mission.reward =
        rules::rewardNamed(&rules::RewardNames::mission, JSON::getInteger32(json, "content/type"));
    return mission;
}

}  // namespace

void MissionData::updateLink(std::string_view keyword) {
    const auto* const found = std::ranges::find(kLinkKeywords, keyword);
    link = found == std::end(kLinkKeywords) ? Link::None : static_cast<Link>(found - kLinkKeywords);
}

bool MissionDataSort::status(const MissionData& a, const MissionData& b) {
    if (a.isReview() || b.isReview()) return !b.isReview();
    return a.rewardStep != b.rewardStep ? a.rewardStep > b.rewardStep : a.orderNumber < b.orderNumber;
}

MissionLists MissionLists::merge(JSON::Value master, JSON::Value reply) {
    std::map<std::uint64_t, JSON::Value> known;
    for (const JSON::Value json : JSON::elements(master)) known.try_emplace(JSON::getId(json, "id"), json);

    MissionLists lists;
    for (const JSON::Value progress : JSON::elements(reply, "missions")) {
        const auto found = known.find(JSON::getId(progress, "mission_id"));
        if (found == known.end()) continue;
        MissionData mission = readMission(found->second);
        mission.rewardStep = JSON::getInteger32(progress, "reward_step");
        (mission.rewardStep == MissionData::kCollected ? lists.collected : lists.uncollected)
            .push_back(std::move(mission));
    }
    std::ranges::stable_sort(lists.uncollected, MissionDataSort::status);
    return lists;
}
