// Keeps the running battle in a file, and hands its records to those who rebuild the board after a restart.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "battle/rules/skill_info.h"
#include "battle/rules/unit_resumable_data.h"

class BattleResumeDatabase {
public:
    // Where the battle stood in its turn.
    struct SerializedBattleUnitData {
        int mPlayerNextOrder = 0, mActionSerial = 0;
        bool mOneMoreActive = false;
        int mActiveUnitNumber = 0;
        int mRandomSeed = 0;
    };

    static BattleResumeDatabase* getInstance();

    // A new battle, by the reply that prepared it: fills the start data, and drops all of an earlier one.
    void mUpdateBattleStartData(const std::string& startJson);
    std::string mGetBattleStartJson() const;
    // The battle that is taken up again had not begun.
    bool isResumeStartDataOnly() const { return startDataOnly_; }
    bool takeStartDataOnlyMark() { return std::exchange(startDataOnly_, false); }

    // On the writer's thread, unless `immediately`. False when nothing is written.
    bool save(bool immediately);
    void mClearData();
    // Whether a battle waits to be resumed. With `load` the file is read first.
    bool mHasResumeData(bool load);

    // ---- While the start data say mIsResuming. A record is null when there is none.
    const SerializedBattleUnitData& battlePosition() const { return position_; }
    const Battle::UnitResumableData* mGetUnitResumableData(kBattleSideId side, int positionIndex, bool isWall,
                                                           bool isFieldItem) const;
    std::vector<const Battle::UnitResumableData*> mGetUnitResumeDataList(kBattleSideId side) const;
    const Battle::SkillResumableData* mGetSkillResumableData(int ownerNumber, std::uint64_t userSkillId,
                                                             std::uint64_t skillId, int level,
                                                             int extensionId) const;
    void mAddEnchantResumableData(BattleUnitData* unit) const;
    void mAddAdditionalTraps() const;

private:
    SerializedBattleUnitData position_;
    bool startDataOnly_ = false;
};
