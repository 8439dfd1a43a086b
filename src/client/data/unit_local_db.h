// The master data of units: every card that the game knows, the level tables, and the build-up events. Read
// after the resource download; references into it hold until it is read again. GL thread only.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>

#include "client/data/unit_records.h"
#include "rules/growth.h"

// Announced in the unit menu from start_at to end_at, both included.
struct _UnitCompositionEventInfo {
    std::uint64_t id = 0;
    int start_at = 0;
    int end_at = 0;
    std::string text;
    std::string text_color;
};

class UnitLocalDB {
public:
    // Reads the masters unless they are read. setInitializeFlag(false) makes it read them again.
    static void UnitMasterInitialize();
    static void setInitializeFlag(bool isRead);
    // Leaves only the card of the practice battle, until the next UnitMasterInitialize.
    static void TutorialSmashPracticeUnitMasterInitialize();

    static const std::map<std::uint64_t, MasterCardInfo>& getCardsMaster();
    // An empty record for an unknown card.
    static const MasterCardInfo& getInitialStatus(std::uint64_t cardId);

    // Empty for an unknown category.
    static const rules::LevelTable& getLevelTable(int levelCategory);
    // The total experience with which the level is full, and how much of it belongs to this level; 0 outside
    // the table.
    static int getUnitMaxExp(int levelCategory, int level);
    static int getUnitMaxExpRelative(int levelCategory, int level);

    static int getCompositionEventNums();
    // The first that is on now by the server's clock, else an empty record.
    static _UnitCompositionEventInfo getCompositionEventInfo();
};

inline const MasterCardInfo& masterOf(const UserCardInfo& unit) {
    return UnitLocalDB::getInitialStatus(unit.card_id);
}
// The unit with its card, for the rules of build-up and sale.
rules::Unit unitForRules(const UserCardInfo& unit);
// Whether the player should be warned before giving these away.
bool hasRareUnit(std::span<const UserCardInfo> units);
