// The map: its meshes, the points won in them, and what has happened there.
#pragma once

#include <vector>

#include "atlas/mesh.h"
#include "server/frame/domain.h"

namespace server::area {

Domain domain();
extern const std::vector<Route> kPlaceRoutes;

// {id, name} of any mesh; it gets its name and its row when it is first asked for.
Json meshOf(World& world, const atlas::Mesh& mesh);
// The same for the one that a position lies in.
Json meshAt(World& world, const Field& latitude, const Field& longitude);

// {id, name} for a row of `players`; null when he has no home mesh.
Json baseMeshOf(World& world, const Json& player);

// The rankings begin anew each Monday.
constexpr std::int64_t periodOf(Seconds time) {
    constexpr int kDaysSinceMondayAtFirst = 3, kDaysPerWeek = 7;
    return (dayOf(time) + kDaysSinceMondayAtFirst) / kDaysPerWeek;
}
// Counts a victory in the mesh of the player's last position. Tells his ranks before and after as the
// result's pages show them; no key when he is nowhere.
Json enterScore(World& world, Id player, int score, const Json& battle);
// The counting alone. `player` has "id", "base_mesh_id" and, for the place, "mesh_id".
void addScore(World& world, const Json& player, int score, const Json& battle);
// Gives some of the made-up players this week's scores in a mesh that has its row, unless they have them.
// To be called before its ranking or its holder is read.
void bringRivals(World& world, Id mesh);

// The containers with the tiles around a player; 0 is nobody.
std::vector<Container> tilesAround(World& world, Id player);

}  // namespace server::area
