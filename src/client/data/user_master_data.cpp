#include "client/data/user_master_data.h"

#include "client/data/master_folder.h"
#include "rules/growth.h"

namespace {

bool s_iniaitlize = false;  // true if the table has been read
rules::RankTable table;

void ReadUserRankMaster(JSON::Value ranks) {
    for (const JSON::Value rank : JSON::elements(ranks))
        table.ranks.push_back({.maxExp = JSON::getInteger32(rank, "max_exp"),
                               .maxStamina = JSON::getInteger32(rank, "max_stamina"),
                               .maxFellows = JSON::getInteger32(rank, "max_fellow")});
}

const rules::RankTable& knownRanks() {
    static const rules::RankTable none;
    return s_iniaitlize ? table : none;
}

}  // namespace

void UserMasterData::initialize() {
    if (s_iniaitlize) return;
    table = {};
    readMasterData("/container/master_user_level/", ReadUserRankMaster);
    s_iniaitlize = true;
}

void UserMasterData::setInitializeFlag(bool isRead) {
    s_iniaitlize = isRead;
}

int UserMasterData::getMaxUserRank() {
    return knownRanks().highestRank();
}

int UserMasterData::getNextUserRankExp(int rank) {
    return knownRanks().nextRankExp(rank);
}

int UserMasterData::getNextUserRankExpRelative(int rank) {
    return knownRanks().width(rank);
}

int UserMasterData::getMaxStamina(int rank) {
    return knownRanks().at(rank).maxStamina;
}

int UserMasterData::getMaxFellows(int rank) {
    return knownRanks().at(rank).maxFellows;
}
