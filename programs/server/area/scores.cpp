// What a victory does to the rankings of the mesh in which it was won. Players rank by their best score
// there, home meshes by the points that their players have gathered there; the first of these holds it.
#include <algorithm>

#include "server/area/area.h"

namespace server::area {

namespace {

constexpr int kScorePerPoint = 10;
constexpr int kUnranked = 0;

// A player in the mesh where he stands.
struct Standing {
    std::int64_t bestScore, rank, homeRank;
};

std::int64_t bestScoreOf(World& world, const Json& player) {
    return world.db
        .value("SELECT score FROM mesh_scores WHERE mesh_id = ? AND period = ? AND player_id = ?",
               {player["mesh_id"], periodOf(world.now()), player["id"]})
        .integer();
}

std::int64_t rankOf(World& world, const Json& player) {
    return world.db
        .value(R"(
            SELECT rank FROM (SELECT player_id, rank() OVER (ORDER BY score DESC) AS rank
                              FROM mesh_scores WHERE mesh_id = ? AND period = ?)
            WHERE player_id = ?)",
               {player["mesh_id"], periodOf(world.now()), player["id"]})
        .integer();
}

// Their ids, the first first.
Json::Array homesRankedIn(World& world, const Json& mesh) {
    return world.db.column(R"(
        SELECT base_mesh_id FROM mesh_scores JOIN players ON players.id = player_id
        WHERE mesh_scores.mesh_id = ? AND period = ? AND base_mesh_id IS NOT NULL
        GROUP BY base_mesh_id ORDER BY sum(contribution_point) DESC, min(mesh_scores.rowid))",
                           {mesh, periodOf(world.now())});
}

Standing standingOf(World& world, const Json& player) {
    const Json::Array homes = homesRankedIn(world, player["mesh_id"]);
    const auto home = std::ranges::find(homes, player["base_mesh_id"]);
    return {bestScoreOf(world, player), rankOf(world, player),
            home == homes.end() ? kUnranked : home - homes.begin() + 1};
}

// Among those of his home mesh, by the best score anywhere.
std::int64_t rankAtHomeOf(World& world, const Json& player) {
    return world.db
        .value(R"(
            SELECT rank FROM (SELECT player_id, rank() OVER (ORDER BY max(score) DESC) AS rank
                              FROM mesh_scores JOIN players ON players.id = player_id
                              WHERE base_mesh_id = ? AND period = ? GROUP BY player_id)
            WHERE player_id = ?)",
               {player["base_mesh_id"], periodOf(world.now()), player["id"]})
        .integer();
}

bool hasRisen(std::int64_t before, std::int64_t after) {
    return after != kUnranked && (before == kUnranked || after < before);
}

}  // namespace

void addScore(World& world, const Json& player, int score, const Json& battle) {
    const int points = std::max(score / kScorePerPoint, 1);
    world.db.run(R"(
        INSERT INTO mesh_scores (mesh_id, period, player_id, contribution_point, score, battle)
        VALUES (?, ?, ?, ?, ?, ?)
        ON CONFLICT DO UPDATE SET contribution_point = contribution_point + excluded.contribution_point,
                                  battle = iif(excluded.score > score, excluded.battle, battle),
                                  score = max(score, excluded.score))",
                 {player["mesh_id"], periodOf(world.now()), player["id"], points, score, battle});
    if (player["base_mesh_id"].isNull()) return;
    world.db.run(
        "INSERT INTO contributions (player_id, points) VALUES (?, ?)"
        " ON CONFLICT DO UPDATE SET points = points + excluded.points",
        {player["id"], points});
    world.db.run("UPDATE meshes SET holder_id = ? WHERE id = ?",
                 {homesRankedIn(world, player["mesh_id"]).front(), player["mesh_id"]});
}

Json enterScore(World& world, Id playerId, int score, const Json& battle) {
    const Json player =
        world.db.row("SELECT id, mesh_id, base_mesh_id FROM players WHERE id = ?", {playerId});
    const Json place = world.db.value("SELECT name FROM meshes WHERE id = ?", {player["mesh_id"]});
    if (place.isNull()) return Json::Object{};

    bringRivals(world, player["mesh_id"].integer());
    const Standing before = standingOf(world, player);
    addScore(world, player, score, battle);
    const Standing after = standingOf(world, player);
    return {
        {"location_name", place},
        {"base_mesh_name", baseMeshOf(world, player)["name"].text()},
        {"is_best_ranking", hasRisen(before.rank, after.rank) || hasRisen(before.homeRank, after.homeRank)},
        {"member_rank", rankAtHomeOf(world, player)},
        {"before_rank", before.rank},
        {"after_rank", after.rank},
        {"before_point", before.bestScore},
        {"after_point", after.bestScore},
        {"mesh_before_rank", before.homeRank},
        {"mesh_after_rank", after.homeRank}};
}

}  // namespace server::area
