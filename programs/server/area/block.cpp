// The map that a player sees: the meshes around him, who holds them, and how he stands in each.
#include <algorithm>
#include <map>

#include "server/area/area.h"

namespace server::area {

namespace {

// A mesh burns the more, the nearer the second is to the first: from so many percent of its points.
constexpr std::array kFeverFrom{60, 70, 80, 90};

int feverOf(const Json& homes) {
    const std::int64_t first = homes[0]["point"].integer(), second = homes[1]["point"].integer();
    return int(std::ranges::count_if(
        kFeverFrom, [&](int percent) { return second > 0 && second * 100 >= first * percent; }));
}

// The colours of one map, by the game's numbers. The viewer's home is gold; every other keeps its own unless
// that is taken.
class Colors {
public:
    explicit Colors(Id home) : given_{{home, kGold}} {}

    int of(Id holder) {
        if (const auto known = given_.find(holder); known != given_.end()) return known->second;
        if (free_.empty()) free_.assign(kBright.begin(), kBright.end());
        auto color = std::ranges::find(free_, kBright[std::size_t(holder) % kClearest]);
        if (color == free_.end()) color = free_.begin();
        given_[holder] = *color;
        free_.erase(color);
        return given_[holder];
    }

private:
    static constexpr int kGold = 20;
    static constexpr std::array kBright{3, 4, 9, 2, 6, 8, 21};
    static constexpr std::size_t kClearest = 4;  // the first of them: red, blue, violet, green

    std::map<Id, int> given_;
    std::vector<int> free_;
};

Json cellOf(World& world, const atlas::Mesh& mesh, const Json& player, Colors& colors) {
    meshOf(world, mesh);
    bringRivals(world, mesh.id());
    const Json homes = homesRankedIn(world, mesh.id(), periodOf(world.now()));
    const Standing standing = standingIn(world, mesh.id(), player);

    Json holder = homes[0];
    if (!holder.isNull()) holder.set("territory_color_id", colors.of(holder["id"].integer()));
    return world.db.row("SELECT id, name, default_name FROM meshes WHERE id = ?", {mesh.id()})
        .merge({{"mesh_code", mesh.code()},
                {"enabled", true},
                {"base", player["base_mesh_id"] == mesh.id()},
                {"fever_level", feverOf(homes)},
                {"base_mesh_rank", standing.homeRank},
                {"base_mesh_rank_score", standing.homePoints},
                {"user_member_rank", standing.rank},
                {"user_member_rank_score", standing.bestScore}})
        .set("occupied_mesh", holder);
}

// Of the meshes that a home holds, how many it held last week too, and how many not.
Json conquestsOf(World& world, const Json& home) {
    const Json::Array held = meshesHeldBy(world, home);
    const std::int64_t kept = std::ranges::count_if(held, [&](const Json& mesh) {
        return Json(homesRankedIn(world, mesh["id"].integer(), periodOf(world.now()) - 1))[0]["id"] == home;
    });
    return {{"new_count", std::ssize(held) - kept}, {"continuous_count", kept}};
}

Json showBlock(Call& call) {
    const atlas::Mesh centre = locate(call.query("lat"), call.query("lon"));
    const Json player = call.db.row("SELECT id, base_mesh_id FROM players WHERE id = ?", {call.player});
    const Json& home = player["base_mesh_id"];
    // First, so that the rivals' homes lie around it.
    Json current = meshOf(call.world, centre);
    bringRivals(call.world, centre.id());

    Colors colors(home.integer());
    Json::Array rows;
    for (const auto& meshes : drawBlockAround(call.world, centre)) {
        Json& row = rows.emplace_back();
        for (const std::optional<atlas::Mesh>& mesh : meshes)
            row.add(mesh ? cellOf(call.world, *mesh, player, colors)
                         : Json{{"enabled", false}, {"base", false}});
    }
    return {
        {"base_mesh_id", home.integer()},
        {"current_mesh", current.merge({{"base_lat", centre.latitude()}, {"base_lon", centre.longitude()}})},
        {"reward", conquestsOf(call.world, home)},
        {"meshes", rows}};
}

}  // namespace

const std::vector<Route> kBlockRoutes{
    {"GET", "/api/v1/meshes", showBlock},
};

}  // namespace server::area
