// No list can name the tiles of the whole earth: a container is drawn when a map first shows one of its
// meshes, and kept with the state until a start finds too many.
#include <algorithm>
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
constexpr std::uintmax_t kMaxKeptBytes = 50'000'000;  // bytes

std::set<std::int32_t> containersAround(const atlas::Mesh& centre, int reach) {
    std::set<std::int32_t> containers;
    for (int north = -reach; north <= reach; ++north)
        for (int east = -reach; east <= reach; ++east)
            if (const auto mesh = centre.neighbour(north, east)) containers.insert(mesh->container());
    return containers;
}

// The name is the containers' type.
fs::path folderOf(World& world) {
    return world.folder / "mesh";
}

fs::path fileOf(World& world, std::int32_t container) {
    return folderOf(world) / ("mesh_" + std::to_string(container) + ".nty");
}

// An empty file, which a power cut may have left, shows no land.
bool isDrawn(const fs::path& file) {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(file, error);
    return !error && size > 0;
}

tamselBase::Data::ContainerMembers drawTilesOf(std::int32_t container) {
    tamselBase::Data::ContainerMembers tiles;
    for (const atlas::Mesh& mesh : atlas::meshesOf(container))
        tiles[mesh.code() + ".png"] = atlas::drawTile(mesh);
    return tiles;
}

// Side by side: a map needs up to four, and every other request waits meanwhile. What the disk or the system
// has no room for now may work a moment later.
void drawMissing(World& world, const std::set<std::int32_t>& containers) try {
    std::map<fs::path, std::future<tamselBase::Data::ContainerMembers>> drawings;
    for (const std::int32_t container : containers)
        if (const fs::path file = fileOf(world, container); !isDrawn(file))
            drawings[file] = std::async(std::launch::async, drawTilesOf, container);

    for (auto& [file, tiles] : drawings) {
        fs::create_directories(file.parent_path());
        replaceFile(file, tamselBase::Data::packContainer(tiles.get(), world.settings.key("resource")));
    }
} catch (const std::runtime_error& error) {
    logLine(std::string("no map tiles: ") + error.what());
    throw Refusal::withStatus(kUnavailable, "The map can't be drawn just now.");
}

}  // namespace

void deleteOldTiles(World& world) {
    std::error_code noneYet;
    std::vector<fs::directory_entry> files(fs::directory_iterator(folderOf(world), noneYet), {});
    std::ranges::sort(files, std::greater(),
                      [](const fs::directory_entry& file) { return file.last_write_time(); });
    std::uintmax_t kept = 0;
    for (const fs::directory_entry& file : files)
        if ((kept += file.file_size()) > kMaxKeptBytes) fs::remove(file);
}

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
        if (const fs::path file = fileOf(world, number); isDrawn(file))
            containers.emplace_back(world.containers.describe(file)).contentId = number;
    return containers;
}

}  // namespace server::area
