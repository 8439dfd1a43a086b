#include "scenes/area/ranking/ranking_records.h"

#include <algorithm>

namespace {

template <class Record>
std::size_t append(std::vector<Record>& list, JSON::Value array, std::uint64_t viewerMeshId) {
    for (const JSON::Value element : JSON::elements(array)) list.emplace_back().parse(element, viewerMeshId);
    return JSON::elements(array).size();
}

// Sorts a list by rank. Entries with the same rank keep the server's order, because the next page continues
// it.
template <class Record>
void sortRank(std::vector<Record>& list) {
    std::ranges::stable_sort(list, {}, &Record::rank);
}

template <class Record>
bool replace(std::vector<Record>& list, JSON::Value array, std::uint64_t viewerMeshId) {
    if (!JSON::getArray(array)) return false;
    list.clear();
    append(list, array, viewerMeshId);
    sortRank(list);
    return true;
}

}  // namespace

bool RankingPersonalData::parse(JSON::Value json, std::uint64_t viewerMeshId) {
    if (!JSON::getObject(json)) return false;
    *this = {};
    rank = JSON::getInteger32(json, "rank");
    code = JSON::getString(json, "code");
    name = JSON::getString(json, "name");
    meshId = JSON::getId(json, "mesh_id");
    meshName = JSON::getString(json, "mesh_name");
    meshDefaultName = JSON::getString(json, "mesh_default_name");
    isOwnMesh = meshId == viewerMeshId;
    score = JSON::getInteger32(json, "score");
    contributionPoint = JSON::getInteger32(json, "contribution_point");
    medalImageNumber = JSON::getInteger32(json, "medal_image_num");
    contributionLevel = JSON::getInteger32(json, "contribution_level");

    questId = JSON::getId(json, "quest_id");
    questKind = JSON::getInteger32(json, "quest_kind");
    const JSON::Value cards = JSON::getArray(json, "challenge_card_ids");
    for (int place = 0; place < std::ssize(challengeCardIds); ++place)
        challengeCardIds[place] = JSON::asId(JSON::getValue(cards, place));
    for (const JSON::Value member : JSON::elements(json, "multi_members"))
        companions.push_back({JSON::getString(member, "name"), JSON::getString(member, "mesh_name")});
    return true;
}

bool RankingMeshData::parse(JSON::Value json, std::uint64_t viewerMeshId) {
    if (!JSON::getObject(json)) return false;
    rank = JSON::getInteger32(json, "rank");
    meshId = JSON::getId(json, "mesh_id");
    name = JSON::getString(json, "name");
    defaultName = JSON::getString(json, "default_name");
    isOwnMesh = meshId == viewerMeshId;
    contributionPoint = JSON::getInteger32(json, "contribution_point");
    carryOverPoint = JSON::getInteger32(json, "carry_over_contribution_point");
    return true;
}

// ---- The two rankings of any mesh

bool RankingIntermeshListData::parseMyData(JSON::Value user) {
    if (!user) return false;
    myMeshRank = JSON::getInteger32(user, "mesh_rank");
    myMeshContributionPoint = JSON::getInteger32(user, "mesh_contribution_point");
    return true;
}

bool RankingIntermeshListData::parseRank(JSON::Value array, std::uint64_t viewerMeshId) {
    return replace(meshes, array, viewerMeshId);
}

bool RankingPersonalListData::parseMyScore(JSON::Value user) {
    if (!user) return false;
    myScore = {};
    myScore.rank = JSON::getInteger32(user, "member_rank");
    myScore.score = JSON::getInteger32(user, "score");
    myScore.contributionPoint = JSON::getInteger32(user, "contribution_point");
    return true;
}

bool RankingPersonalListData::parseRank(JSON::Value array, std::uint64_t viewerMeshId) {
    return replace(ranks, array, viewerMeshId) && !ranks.empty();
}

std::size_t RankingPersonalListData::parseAddRank(JSON::Value array, std::uint64_t viewerMeshId) {
    return append(ranks, array, viewerMeshId);
}

bool RankingCurrentMeshData::parseAllInfo(const std::string& text, std::uint64_t viewerMeshId) {
    const JSON::Document reply = JSON::parse(text);
    if (!reply) return false;
    *this = {};
    defaultName = JSON::getString(reply, "mesh/default_name");
    resetTime = JSON::getInteger(reply, "mesh/ranking_list_reset_time");
    nowTime = JSON::getInteger(reply, "mesh/now_time");
    holder.parse(JSON::getObject(reply, "mesh/occupied_mesh"), viewerMeshId);

    const JSON::Value user = JSON::getObject(reply, "current_user");
    personal.parseMyScore(user);
    personal.parseRank(JSON::getArray(reply, "member_ranking/members"), viewerMeshId);
    intermesh.parseMyData(user);
    intermesh.parseRank(JSON::getArray(reply, "mesh_ranking/meshes"), viewerMeshId);
    return true;
}

std::size_t RankingCurrentMeshData::parseAddRank(const std::string& text, std::uint64_t viewerMeshId) {
    const JSON::Document reply = JSON::parse(text);
    return personal.parseAddRank(JSON::getArray(reply, "member_ranking/members"), viewerMeshId);
}

// ---- The player's home

bool RankingMyMeshListData::parseRanker(JSON::Value array) {
    return replace(rankers, array, 0) && !rankers.empty();
}

bool RankingMyMeshListData::parseMyScore(JSON::Value user) {
    if (!user) return false;
    myRank = JSON::getInteger32(user, "current_member_rank");
    myScore = JSON::getInteger32(user, "current_score");
    myMedalImageNumber = JSON::getInteger32(user, "medal_image_num");
    myContributionLevel = JSON::getInteger32(user, "contribution_level");
    return true;
}

bool RankingMyMeshListData::parseTime(JSON::Value mesh) {
    if (!mesh) return false;
    nowTime = JSON::getInteger(mesh, "now_time");
    resetTime = JSON::getInteger(mesh, "ranking_member_list_reset_time");
    return true;
}

bool RankingMyMeshData::parse(const std::string& text) {
    const JSON::Document reply = JSON::parse(text);
    if (!reply) return false;
    *this = {};
    name = JSON::getString(reply, "mesh/name");
    defaultName = JSON::getString(reply, "mesh/default_name");
    meshCode = JSON::getId(reply, "mesh/mesh_code");
    namingRightsHolder = JSON::getString(reply, "naming_rights_user/name");
    namingRightsScore = JSON::getInteger32(reply, "naming_rights_user/score");
    for (const JSON::Value conquered : JSON::elements(reply, "occupied_meshes/names"))
        conqueredNames.push_back(JSON::asString(conquered));

    members.parseTime(JSON::getObject(reply, "mesh"));
    members.parseMyScore(JSON::getObject(reply, "current_user"));
    members.parseRanker(JSON::getArray(reply, "member_ranking/members"));
    for (const JSON::Value row : JSON::elements(reply, "round_mesh_ids"))
        for (const JSON::Value id : JSON::elements(row)) roundMeshIds.push_back(JSON::asId(id));
    return true;
}
