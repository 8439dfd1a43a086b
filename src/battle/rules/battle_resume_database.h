// Keeps the running battle in a file, and hands its records to those who rebuild the board after a restart.
// GL thread; a save in the background has a thread of its own.
//
// The file holds the start once a quest is prepared, also the board from the first turn on, and goes at the
// end.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "battle/rules/saved_battle.h"
#include "battle/saving/resume_writer.h"

class BattleResumeDatabase {
public:
    static BattleResumeDatabase* getInstance();

    // ---- Saving

    // A new battle, by the reply that prepared it: fills the start data, and drops all of an earlier one.
    void mUpdateBattleStartData(const std::string& startJson);
    // In the background, unless `immediately`. False when nothing is written, as for a battle that no quest
    // has prepared.
    bool save(bool immediately);
    // The battle is over: nothing of it is kept, now or later.
    void mClearData();
    // The same with its scoreboard: a battle that was left through a redirect has not cleared up after
    // itself.
    void discardBattle();
    // What a save would keep of the running battle.
    Battle::SavedBoard mUpdateBattleUnitDatas();

    // ---- Taking it up again

    // Whether a battle waits to be resumed. With `load` the file is read first. One that is of no use is
    // deleted.
    bool mHasResumeData(bool load);
    // These three are of a loaded battle.
    std::string mGetBattleStartJson() const { return loaded_ ? saved_.start.mBattleStartJson : ""; }
    bool mIsMultiFlag() const { return loaded_ && saved_.start.mIsMulti; }
    const std::string& getMultiRoomID() const { return saved_.start.mMultiRoomId; }

    // Start data, quest choice, scoreboard and generator become those of the loaded battle.
    void mPrepareResume();
    // The battle that is taken up again had not begun.
    bool isResumeStartDataOnly() const { return startDataOnly_; }
    bool consumeStartDataOnlyFlag() { return std::exchange(startDataOnly_, false); }

    // ---- While the start data say mIsResuming. A record is null when there is none.

    const Battle::SerializedBattleUnitData& turnProgress() const { return saved_.board.position; }
    const Battle::UnitResumableData* mGetUnitResumableData(kBattleSideId side, int positionIndex, bool isWall,
                                                           bool isFieldItem) const;
    std::vector<const Battle::UnitResumableData*> mGetUnitResumeDataList(kBattleSideId side) const;
    const Battle::SkillResumableData* mGetSkillResumableData(int ownerNumber, std::uint64_t userSkillId,
                                                             std::uint64_t skillId, int level,
                                                             int extensionId) const;
    void mAddEnchantResumableData(BattleUnitData* unit) const;
    // Those that the round did not begin with. New pieces get numbers above all saved ones.
    void mAddAdditionalTraps() const;

private:
    bool loadResumeFileHeader();
    void mLoadBattleUnitDatas();

    Battle::SavedBattle saved_;  // the start is the running battle's, the board as it was loaded
    bool loaded_ = false, startDataOnly_ = false;
    int lastActiveUnit_ = 0;
    Battle::ResumeWriter writer_;
};
