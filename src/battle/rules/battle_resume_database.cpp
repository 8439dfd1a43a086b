#include "battle/rules/battle_resume_database.h"

#include "framework/core/platform/not_built_yet.h"

BattleResumeDatabase* BattleResumeDatabase::getInstance() {
    static BattleResumeDatabase store;
    return &store;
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
