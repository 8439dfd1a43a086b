// All that is kept of a battle, as plain records, and the document that they make together.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "battle/rules/battle_result_data.h"
#include "battle/rules/enchant_data.h"
#include "battle/rules/skill_info.h"
#include "battle/rules/unit_resumable_data.h"

namespace Battle {

struct BattleStartData {
    static constexpr int kVersion = 3;

    int mVersion = 0;
    bool mIsMulti = false;
    int mQuestType = 0;
    std::string mBattleStartJson;  // the reply that prepared the quest
    std::string mMultiRoomId;
};

// Where the battle stands in its turn.
struct SerializedBattleUnitData {
    int mPlayerNextOrder = 0, mActionSerial = 0;
    bool mOneMoreActive = false;
    int mActiveUnitNumber = 0;
    int mRandomSeed = 0;  // 0 while nothing has been drawn
};

struct SavedBoard {
    BattleResultResumableData tallies;
    SerializedBattleUnitData position;
    std::vector<UnitResumableData> pieces;  // none before the battle has begun
    std::vector<SkillResumableData> skills;
    std::vector<EnchantResumableData> enchants;
    std::vector<BattleResultData::UnitData> unitTallies;
    std::vector<BattleDropData> drops;
};

struct SavedBattle {
    BattleStartData start;
    SavedBoard board;
};

std::string serializeToBurger(const BattleStartData& start, const SavedBoard& board);
// All of it, or nothing.
std::optional<SavedBattle> deserializeFromBurger(std::string_view document);

}  // namespace Battle
