// Where a player stands, what the place is called, and his standing in his home mesh.
#include <array>
#include <cmath>
#include <string>

#include "server/area/area.h"

namespace server::area {

namespace {

// Both counts are prime, and the steps below give no two meshes of one map the same name.
constexpr std::array kFirstWords{"Amber",  "Bamboo", "Cinder", "Dragon",  "Egret",  "Firefly",
                                 "Golden", "Heron",  "Indigo", "Jade",    "Kite",   "Lotus",
                                 "Mango",  "Night",  "Orchid", "Pearl",   "Quiet",  "Reed",
                                 "Silver", "Tiger",  "Willow", "Lantern", "Monsoon"};
constexpr std::array kSecondWords{"Bank",   "Bridge",  "Cove",  "Ferry",  "Field", "Ford",   "Garden",
                                  "Gate",   "Grove",   "Hill",  "Market", "Marsh", "Meadow", "Pier",
                                  "Shrine", "Springs", "Steps", "Tower",  "Wharf"};

// Level n begins at this many points times (n - 1) squared.
constexpr double kPointsOfSecondLevel = 1000;

std::string nameOf(const atlas::Mesh& mesh) {
    const auto row = std::size_t(mesh.row), column = std::size_t(mesh.column);
    return std::string(kFirstWords[(5 * row + column) % kFirstWords.size()]) + " " +
           kSecondWords[(row + 7 * column) % kSecondWords.size()];
}

// ---- Routes

// A game that has no position says so with texts in the place of the numbers.
Json takePosition(Call& call) {
    const bool isNowhere = call.body["lat"].text() == "-1" && call.body["lon"].text() == "-1";
    const Json mesh = isNowhere ? Json() : meshAt(call.world, call["lat"], call["lon"]);
    call.db.run("UPDATE players SET mesh_id = ? WHERE id = ?", {mesh["id"], call.player});
    return {{"mesh", isNowhere ? Json{{"id", 0}, {"name", ""}} : mesh}};
}

Json showMesh(Call& call) {
    return meshAt(call.world, call.query("lat"), call.query("lon"));
}

// A new level is told once.
Json settleContribution(Call& call) {
    const Json standing = call.db.row("SELECT points FROM contributions WHERE player_id = ?", {call.player});
    const int level = 1 + int(std::sqrt(double(standing["points"].integer()) / kPointsOfSecondLevel));
    const bool hasRisen =
        call.db.run("UPDATE contributions SET settled_level = ?1 WHERE player_id = ?2 AND settled_level < ?1",
                    {level, call.player}) > 0;
    return {{"base_mesh_contribution_level", level}, {"has_base_mesh_contribution_level_upped", hasRisen}};
}

}  // namespace

Json meshOf(World& world, const atlas::Mesh& mesh) {
    world.db.run(
        "INSERT OR IGNORE INTO meshes (id, grid_row, grid_column, name, default_name) VALUES (?1, ?2, ?3, "
        "?4, ?4)",
        {mesh.id(), mesh.row, mesh.column, nameOf(mesh)});
    return world.db.row("SELECT id, name FROM meshes WHERE id = ?", {mesh.id()});
}

Json meshAt(World& world, const Field& latitude, const Field& longitude) {
    const auto mesh = atlas::Mesh::at(latitude.real(-90, 90), longitude.real(-180, 180));
    if (!mesh) throw Refusal::withStatus(kBadRequest, "This position is not on earth.");
    return meshOf(world, *mesh);
}

const std::vector<Route> kPlaceRoutes{
    {"PUT", "/api/v1/location", takePosition},
    {"GET", "/api/v1/meshes/show_gps", showMesh},
    {"PUT", "/api/v1/user_base_mesh_contributions/settle", settleContribution},
};

}  // namespace server::area
