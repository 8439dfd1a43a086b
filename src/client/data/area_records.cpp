#include "client/data/area_records.h"

#include <algorithm>

bool AreaMesh::parse(JSON::Value json) {
    if (!JSON::getObject(json)) return false;
    id = JSON::getId(json, "id");
    mesh_code = JSON::getString(json, "mesh_code");
    name = JSON::getString(json, "name");
    default_name = JSON::getString(json, "default_name");
    enabled = JSON::getBool(json, "enabled", true);
    base = JSON::getBool(json, "base", true);
    fever_level = JSON::getInteger32(json, "fever_level");
    base_mesh_rank = JSON::getInteger32(json, "base_mesh_rank");
    base_mesh_rank_score = JSON::getInteger32(json, "base_mesh_rank_score");
    user_member_rank = JSON::getInteger32(json, "user_member_rank");
    user_member_rank_score = JSON::getInteger32(json, "user_member_rank_score");
    if (const JSON::Value holder = JSON::getObject(json, "occupied_mesh"))
        occupied_mesh = {.id = JSON::getId(holder, "id"),
                         .name = JSON::getString(holder, "name"),
                         .default_name = JSON::getString(holder, "default_name"),
                         .point = JSON::getInteger32(holder, "point"),
                         .territory_color_id = JSON::getInteger32(holder, "territory_color_id")};
    return true;
}

void AreaData::parse(const std::string& body) {
    init();
    const JSON::Document reply = JSON::parse(body);
    if (!reply) return;

    base_mesh_id = JSON::getId(reply, "base_mesh_id");
    current_mesh = {.id = JSON::getId(reply, "current_mesh/id"),
                    .name = JSON::getString(reply, "current_mesh/name"),
                    .base_lat = JSON::getDouble(reply, "current_mesh/base_lat"),
                    .base_lon = JSON::getDouble(reply, "current_mesh/base_lon")};
    new_count = JSON::getInteger32(reply, "reward/new_count");
    continuous_count = JSON::getInteger32(reply, "reward/continuous_count");

    const JSON::Value rows = JSON::getArray(reply, "meshes");
    for (int cell = 0; cell < kSide * kSide; ++cell)
        meshes[cell].parse(JSON::getValue(JSON::getValue(rows, cell / kSide), cell % kSide));
}

const AreaMesh* AreaData::getMesh(int row, int column) const {
    if (row < 0 || row >= kSide || column < 0 || column >= kSide) return nullptr;
    return &meshes[kSide * row + column];
}

const AreaMesh* AreaData::getMesh(std::uint64_t id) const {
    const auto found = std::ranges::find(meshes, id, &AreaMesh::id);
    return found == meshes.end() ? nullptr : &*found;
}
