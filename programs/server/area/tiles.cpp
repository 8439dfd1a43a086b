// No list can name the tiles of the whole earth: a container is drawn when a map first shows one of its
// meshes, and kept with the state.
#include <future>
#include <map>
#include <set>

#include "atlas/map.h"
#include "framework/core/archive/whole_container.h"
#include "server/area/area.h"
#include "server/frame/files.h"

namespace fs = std::filesystem;

namespace server::area {

namespace {

constexpr int kReach = kBlockSide / 2;

std::set<std::int32_t> containersAround(const atlas::Mesh& centre, int reach) {
    std::set<std::int32_t> containers;
    for (int north = -reach; north <= reach; ++north)
        for (int east = -reach; east <= reach; ++east)
            if (const auto mesh = centre.neighbour(north, east)) containers.insert(mesh->container());
    return containers;
}

// The folder's name is the container's type.
fs::path fileOf(World& world, std::int32_t container) {
    return world.folder / "mesh" / ("mesh_" + std::to_string(container) + ".nty");
}

tamselBase::Data::ContainerMembers drawTilesOf(std::int32_t container) {
    tamselBase::Data::ContainerMembers tiles;
    for (const atlas::Mesh& mesh : atlas::meshesOf(container))
        tiles[mesh.code() + ".png"] = atlas::drawTile(mesh);
    return tiles;
}

// Side by side: a map needs up to four, and every other request waits meanwhile.
void drawMissing(World& world, const std::set<std::int32_t>& containers) {
    std::map<fs::path, std::future<tamselBase::Data::ContainerMembers>> drawings;
    for (const std::int32_t container : containers)
        if (const fs::path file = fileOf(world, container); !fs::exists(file))
            drawings[file] = std::async(std::launch::async, drawTilesOf, container);

    for (auto& [file, tiles] : drawings) {
        fs::create_directories(file.parent_path());
        replaceFile(file, tamselBase::Data::packContainer(tiles.get(), world.settings.key("resource")));
    }
}

}  // namespace

Block drawBlockAround(World& world, const atlas::Mesh& centre) {
    drawMissing(world, containersAround(centre, kReach));
    Block block;
    for (int row = 0; row < kBlockSide; ++row)
        for (int column = 0; column < kBlockSide; ++column)
            block[row][column] = centre.neighbour(kReach - row, kReach - column);
    return block;
}

std::vector<Container> tilesAround(World& world, Id player) {
    const Json places = world.db.row("SELECT mesh_id, base_mesh_id FROM players WHERE id = ?", {player});
    std::set<std::int32_t> numbers;
    // One further than a map reaches: it is asked for with a rounded position, which may lie next door.
    for (const auto& [name, id] : places.members())
        if (const auto mesh = atlas::Mesh::withId(id.integer()))
            numbers.merge(containersAround(*mesh, kReach + 1));

    std::vector<Container> containers;
    for (const std::int32_t number : numbers)
        if (const fs::path file = fileOf(world, number); fs::exists(file))
            containers.emplace_back(world.containers.describe(file)).contentId = number;
    return containers;
}

}  // namespace server::area
