#include "server/quests/battle_report.h"

#include <limits>

namespace server::quests {

BattleReport BattleReport::of(const Field& result) {
    constexpr std::size_t kMaxFighters = 8, kMaxInspirations = 64, kMaxIdentifierLength = 64;
    const auto count = [&](std::string_view key) {
        return int(result[key].integer(0, std::numeric_limits<int>::max()));
    };
    BattleReport report{.tallies = {.actions = count("action_count"),
                                    .enemiesFallen = count("fall_enemy_count"),
                                    .alliesFallen = count("fall_count"),
                                    .maxDamage = count("max_damage")},
                        .enemiesKnocked = count("knock_enemy_count"),
                        .maxCombo = count("max_combo"),
                        .mvp = result["mvp_user_card_id"].id(),
                        .inspirationIds = {}};
    for (const Field& fighter : result["user_cards"].items(kMaxFighters))
        for (const Field& inspiration : fighter["inspiration_uuids"].items(kMaxInspirations))
            report.inspirationIds.insert(inspiration.text(kMaxIdentifierLength));
    return report;
}

void addToRecords(World& world, Id player, const BattleReport& report) {
    world.db.run(R"(
        UPDATE quest_records
        SET knock_enemy_count = knock_enemy_count + ?, fall_enemy_count = fall_enemy_count + ?,
            max_damage = max(max_damage, ?), max_combo = max(max_combo, ?)
        WHERE player_id = ?)",
                 {report.enemiesKnocked, report.tallies.enemiesFallen, report.tallies.maxDamage,
                  report.maxCombo, player});
}

}  // namespace server::quests
