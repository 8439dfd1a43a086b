// The map: its meshes, the points won in them, and what has happened there.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "atlas/mesh.h"
#include "server/frame/domain.h"

namespace server::area {

Domain domain();
extern const std::vector<Route> kPlaceRoutes, kBlockRoutes, kFeedRoutes, kRankingRoutes;

// ---- Places

inline constexpr int kOutOfRange = 25003;  // the code of a refusal

// {id, name} of any mesh; it gets its name and its row when it is first asked for.
Json meshOf(World& world, const atlas::Mesh& mesh);
// The same for the one that a position lies in.
Json meshAt(World& world, const Field& latitude, const Field& longitude);
// Refuses (-1, -1), which the map sends for "nowhere", as out of range.
atlas::Mesh locate(const Field& latitude, const Field& longitude);

// What the player wins from now on counts in this mesh; for null, nowhere.
void setCurrentMesh(World& world, Id player, const Json& mesh);

// {id, name} for a row of `players`; null when he has no home mesh.
Json baseMeshOf(World& world, const Json& player);

// ---- Scores

// The rankings begin anew each Monday.
inline constexpr int kDaysSinceMondayAtFirst = 3;  // 1970 began on a Thursday
constexpr std::int64_t periodOf(Seconds time) {
    return (dayOf(time) + kDaysSinceMondayAtFirst) / kDaysPerWeek;
}
constexpr Seconds startOf(std::int64_t period) {
    return (period * kDaysPerWeek - kDaysSinceMondayAtFirst) * kDay - kAheadOfUtc;
}
constexpr Seconds nextResetAfter(Seconds time) {
    return startOf(periodOf(time) + 1);
}

// The "quest_kind" of a battle in the rankings.
inline constexpr int kSpecialQuest = 0, kNormalQuest = 1;

// Counts a victory in the mesh of the player's last position. Tells his ranks before and after as the
// result's pages show them; no key when he is nowhere.
Json enterScore(World& world, Id player, int score, const Json& battle);
// The counting alone; `updateHolder` has to follow. `player` has "id", "base_mesh_id" and, for the place,
// "mesh_id".
void addScore(World& world, const Json& player, int score, const Json& battle);
// Gives a mesh to the first of its ranking, or to nobody, and tells the feeds of a change.
void updateHolder(World& world, Id mesh);
// Gives some of the made-up players this week's scores in a mesh that has its row, unless they have them.
// To be called before its ranking or its holder is read.
void addMadeUpScores(World& world, Id mesh);

// {id, name, default_name, point, carried} of the home meshes whose players have scored in a mesh, the first
// first. Among its points are those `carried` over: a share of what it won there in the week before.
Json::Array homesRankedIn(World& world, Id mesh, std::int64_t period);
// {player_id, rank, score, contribution_point, entry} of a home's players who have scored this week, by their
// best score anywhere; `entry` is its rowid among the scores.
Json::Array membersRankedAt(World& world, const Json& home);
// {id, name} of the meshes that a home mesh holds this week.
Json::Array meshesHeldBy(World& world, const Json& home);

// A player and his home in one mesh, this week. A rank of 0 is none.
struct Standing {
    std::int64_t rank = 0, bestScore = 0, points = 0;
    std::int64_t homeRank = 0, homePoints = 0;
};
// `player` has "id" and "base_mesh_id".
Standing standingIn(World& world, Id mesh, const Json& player);
// By all the points that he has ever won for a home; from 1.
int contributionLevelOf(World& world, Id player);
// Leaves the weeks that the map still asks for.
void deleteOldScores(World& world);

// ---- The feed of a mesh. What is news is also told at home, to those who live there.

struct Words {
    std::string english, thai;
};
enum class FeedEntryKind { score, arrival, conquest, loss };
// `player` is the id of the player who has arrived, and null for all other news.
void addFeedEntry(World& world, Id mesh, Seconds time, FeedEntryKind kind, const Words& words,
                  const Json& player = {});
void addScoreToFeed(World& world, Id mesh, Seconds time, const std::string& nickname, int score);
// Also of meshes where nothing happens any more.
void deleteOldFeedEntries(World& world);

// ---- Tiles

// The meshes of a map, row by row from the north, each row from the EAST. There are none beyond a pole.
inline constexpr int kBlockSide = 5;
using Block = std::array<std::array<std::optional<atlas::Mesh>, kBlockSide>, kBlockSide>;
// For a reply that names them: from now on their tiles are to be had.
Block drawBlockAround(World& world, const atlas::Mesh& centre);
// The containers that have been drawn around a player and around his home; 0 is nobody. It draws none, so
// that no boot waits for a map that may never be opened.
std::vector<Container> tilesAround(World& world, Id player);
// Leaves the latest 50 MB. Only for the start: while the server runs, a game may be about to fetch any that
// it was told of.
void deleteOldTiles(World& world);

}  // namespace server::area
