#include "battle/rules/battle_resume_database.h"

#include "battle/rules/battle_common_data.h"
#include "battle/rules/battle_result_data.h"
#include "framework/core/platform/not_built_yet.h"

BattleResumeDatabase* BattleResumeDatabase::getInstance() {
    static BattleResumeDatabase store;
    return &store;
}

void BattleResumeDatabase::mUpdateBattleStartData(const std::string& startJson) {
    NOT_BUILT_YET("keeping a battle's start for the file");
    // A battle that was left through a redirect has not cleared up after itself.
    BattleResultData::sDeleteInstance();
    startDataOnly_ = BattleCommonData::getInstance()->mIsResuming = false;
    BattleCommonData::getInstance()->setStartJson(startJson);
}

std::string BattleResumeDatabase::mGetBattleStartJson() const {
    NOT_BUILT_YET("a saved battle's start");
    return {};
}

bool BattleResumeDatabase::save(bool) {
    NOT_BUILT_YET("saving a battle");
    return false;
}

bool BattleResumeDatabase::mHasResumeData(bool) {
    NOT_BUILT_YET("finding a saved battle");
    return false;
}

void BattleResumeDatabase::mClearData() {
    NOT_BUILT_YET("deleting the saved battle");
}

const Battle::UnitResumableData* BattleResumeDatabase::mGetUnitResumableData(kBattleSideId, int, bool,
                                                                             bool) const {
    NOT_BUILT_YET("a saved piece");
    return nullptr;
}

std::vector<const Battle::UnitResumableData*> BattleResumeDatabase::mGetUnitResumeDataList(
    kBattleSideId) const {
    NOT_BUILT_YET("the saved pieces of a side");
    return {};
}

const Battle::SkillResumableData* BattleResumeDatabase::mGetSkillResumableData(int, std::uint64_t,
                                                                               std::uint64_t, int,
                                                                               int) const {
    NOT_BUILT_YET("a saved skill");
    return nullptr;
}

void BattleResumeDatabase::mAddEnchantResumableData(BattleUnitData*) const {
    NOT_BUILT_YET("saved enchantments");
}

void BattleResumeDatabase::mAddAdditionalTraps() const {
    NOT_BUILT_YET("saved traps and seeds");
}
