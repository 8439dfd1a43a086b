#include "server/resources/resources.h"

#include <algorithm>

#include "framework/core/archive/whole_container.h"
#include "server/area/area.h"
#include "server/frame/files.h"

namespace server::resources {

namespace {

constexpr std::string_view kListPath = "/resource_list/resources.nty";
constexpr std::string_view kTiles = "mesh";

// The type is never made a path unless it is the name of a folder that was found.
std::vector<Container> containersOf(Call& call, const std::string& type) {
    Containers& all = call.world.containers;
    std::vector<Container> containers;
    if (type == kTiles)
        containers = area::tilesAround(call.world, call.player);
    else if (std::ranges::count(all.types(), type))
        for (const std::filesystem::path& file : all.filesOf(type))
            containers.push_back(all.describe(call.isThai() ? all.inThai(file) : file));
    return containers;
}

// On the host that was asked: the game sends its session to no other.
Json locateList(Call& call) {
    return {{"resource_list_url", call.urlHere(kListPath)}};
}

Json list(Call& call) {
    std::vector<std::string> types = call.world.containers.types();
    std::erase(types, kTiles);
    types.emplace_back(kTiles);

    Json::Array resources;
    for (const std::string& type : types)
        for (const Container& container : containersOf(call, type))
            resources.push_back({{"type", type},
                                 {"content_id", container.contentId},
                                 {"url", call.urlHere("/resources/" + type)},
                                 {"name", container.servedName},
                                 {"crc32", std::int64_t{container.crc}}});
    return tamselBase::Data::packContainer({{"resources.json", Json{{"resources", resources}}.dump()}},
                                           call.world.settings.key("resource"));
}

Json download(Call& call) {
    for (const Container& container : containersOf(call, call.places["type"].text()))
        if (container.servedName == call.places["name"].text()) return readFile(container.file);
    throw Refusal::withStatus(kNotFound, "There is no such container.");
}

}  // namespace

Domain domain() {
    return {.routes = {
                {"GET", "/resource_list/item", locateList, Manner::visitor},
                {"GET", kListPath, list, Manner::download},
                {"GET", "/resources/{type}/{name}", download, Manner::download},
            }};
}

}  // namespace server::resources
