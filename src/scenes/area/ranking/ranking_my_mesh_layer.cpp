#include "scenes/area/ranking/ranking_my_mesh_layer.h"

#include "client/base/format_text.h"
#include "scenes/area/map/map_geometry.h"
#include "scenes/area/ranking/ranking_utility.h"

using namespace engine;

namespace {

constexpr float kPanelsTop = 455;

std::string tileOf(std::uint64_t meshId) {
    constexpr std::uint64_t kMeshesPerContainer = 1000;
    return formatText("%04d-%03d.png", int(meshId / kMeshesPerContainer), int(meshId % kMeshesPerContainer));
}

}  // namespace

RankingMyMeshLayer* RankingMyMeshLayer::create(const RankingMyMeshData& data) {
    return createWith<RankingMyMeshLayer>([&](RankingMyMeshLayer& layer) {
        if (!layer.init()) return false;
        layer.addAreaName(data);
        layer.addNamingRights(data);
        layer.addOwnership(data.conqueredNames);
        return true;
    });
}

void RankingMyMeshLayer::addAreaName(const RankingMyMeshData& data) {
    const bool isNamed = !data.name.empty();
    if (!isNamed && data.defaultName.empty()) return;
    Node* const title =
        screen::add(this, Node::create(), {.at = {160, 475}, .z = kAreaName, .tag = kAreaName});
    screen::addLabel(title, isNamed ? data.name : data.defaultName,
                     {.size = 15, .shadow = kBlack, .maxWidth = 300});
    if (isNamed)
        RankingUtility::addShadowed(title, RankingUtility::createDefaultMeshLabel(data.defaultName, 9), 160,
                                    {.at = {-10, -15}, .anchor = screen::kLeft});
}

void RankingMyMeshLayer::addNamingRights(const RankingMyMeshData& data) {
    Sprite* const frame = screen::addPicture(
        this, "rank_myg_frame_naming_rights_v_1_3_0.png",
        {.at = {0, kPanelsTop}, .anchor = screen::kTopLeft, .z = kNamingRights, .tag = kNamingRights});
    screen::addLabel(frame, data.namingRightsHolder, {.size = 10, .maxWidth = 125},
                     {.at = {9, 28}, .anchor = screen::kLeft});
    screen::add(frame, RankingUtility::createNaturalNumberLabel(data.namingRightsScore),
                {.at = {112, 16}, .anchor = screen::kRight, .scale = 0.8f});
}

void RankingMyMeshLayer::addOwnership(const std::vector<std::string>& conquered) {
    Sprite* const frame = screen::addPicture(
        this, "rank_myg_frame_ownership_v_1_3_0.png",
        {.at = {320, kPanelsTop}, .anchor = screen::kTopRight, .z = kOwnership, .tag = kOwnership});
    screen::add(frame, RankingUtility::createNumberLabel(int(conquered.size())),
                {.at = {115, 53}, .scale = 0.8f});
    if (!conquered.empty())
        screen::addLabel(frame, conquered.front(), {.size = 10, .maxWidth = 125},
                         {.at = {15, 25}, .anchor = screen::kLeft});
    if (conquered.size() > 1)
        screen::addButton(screen::addMenu(frame), "btn_details_v_1_3_0.png",
                          {this, &RankingMyMeshLayer::pushDetailButton}, {.at = {100, 0}});
}

void RankingMyMeshLayer::pushDetailButton(Object*) {
    if (onDetail_) onDetail_(this);
}

RankingAreaMeshLayer* RankingAreaMeshLayer::create(const std::vector<std::uint64_t>& meshIds) {
    using namespace area_map;
    return createWith<RankingAreaMeshLayer>([&](RankingAreaMeshLayer& map) {
        if (std::ssize(meshIds) != kCells || !map.init()) return false;
        for (int cell = 0; cell < kCells; ++cell)
            if (meshIds[cell] != 0) screen::addPicture(&map, tileOf(meshIds[cell]), {.at = centreOf(cell)});
        return true;
    });
}
