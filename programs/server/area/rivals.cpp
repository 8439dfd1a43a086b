// The made-up players on the map. Nobody knows beforehand where on earth the game is played, so they score in
// a mesh when its ranking is first needed in a week, and make their homes around the first such mesh.
#include <algorithm>
#include <iterator>
#include <random>

#include "server/area/area.h"

namespace server::area {

namespace {

// One in so many of them has been to a mesh.
constexpr std::size_t kOneIn = 3;
// A newcomer's good win beats the lower ranks; the highest are as good as a fine win in a late tower.
constexpr std::int64_t kBaseScore = 600, kScorePerRank = 40;
constexpr int kWorstPercent = 60, kBestPercent = 120;
constexpr int kNormalQuest = 1;

constexpr struct {
    int north, east;
} kHomes[] = {{1, 0}, {-1, 1}, {0, -1}, {2, 2}, {-2, 0}, {1, -2}, {0, 2}, {-1, -1}};

void settleAround(World& world, const atlas::Mesh& centre) {
    std::size_t turn = 0;
    for (const Json& rival :
         world.db.column("SELECT id FROM players WHERE is_made_up AND base_mesh_id IS NULL ORDER BY level")) {
        const auto [north, east] = kHomes[turn++ % std::size(kHomes)];
        world.db.run("UPDATE players SET base_mesh_id = ? WHERE id = ?",
                     {meshOf(world, centre.neighbour(north, east).value_or(centre))["id"], rival});
    }
}

// The later his place among them, the later the tower in which he has fought.
Json battleOf(World& world, const Json& rival, std::size_t place, std::size_t places) {
    const MasterData::Files& towers = world.master.files("master_stage");
    const Json& tower = std::next(towers.begin(), std::ptrdiff_t(place * towers.size() / places))->second;
    return {{"quest_id", tower["quests"][0]["id"]},
            {"quest_kind", kNormalQuest},
            {"challenge_card_ids",
             world.db.column("SELECT card_id FROM units WHERE player_id = ? ORDER BY id", {rival["id"]})},
            {"multi_members", Json::Array{}}};
}

}  // namespace

void bringRivals(World& world, Id mesh) {
    const std::int64_t period = periodOf(world.now());
    if (world.db.has("SELECT 1 FROM mesh_scores JOIN players ON players.id = player_id"
                     " WHERE mesh_scores.mesh_id = ? AND period = ? AND is_made_up",
                     {mesh, period}))
        return;
    settleAround(world, atlas::Mesh::withId(mesh).value());

    std::seed_seq seed{mesh, period};
    std::mt19937 dice(seed);
    const Json::Array rivals = world.db.rows(
        "SELECT id, level, ? AS mesh_id, base_mesh_id FROM players WHERE is_made_up ORDER BY level", {mesh});
    for (std::size_t first = 0; first < rivals.size(); first += kOneIn) {
        const std::size_t place = std::min(first + dice() % kOneIn, rivals.size() - 1);
        const Json& rival = rivals[place];
        const std::int64_t usual = kBaseScore + kScorePerRank * rival["level"].integer();
        const int percent = std::uniform_int_distribution(kWorstPercent, kBestPercent)(dice);
        addScore(world, rival, int(usual * percent / 100), battleOf(world, rival, place, rivals.size()));
    }
}

}  // namespace server::area
