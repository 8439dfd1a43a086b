#include "client/data/area_map_manager.h"

#include "client/base/json_writer.h"

namespace {

// Indexed by colour ID.
constexpr engine::Color kTerritoryColors[] = {
    {0, 0, 0},       {255, 255, 255}, {0, 255, 84},   {230, 0, 18},   {0, 186, 255},   {240, 255, 0},
    {255, 0, 240},   {60, 0, 255},    {255, 97, 0},   {144, 0, 255},  {210, 126, 86},  {128, 0, 0},
    {232, 172, 81},  {165, 154, 202}, {0, 128, 128},  {159, 140, 4},  {193, 77, 0},    {114, 118, 59},
    {194, 156, 233}, {23, 51, 169},   {255, 233, 50}, {83, 249, 251}, {255, 166, 229}, {169, 255, 147},
    {250, 229, 111}, {253, 76, 143},
};

}  // namespace

engine::Color AreaMapDataObject::getTerritoryColor(int id) {
    return kTerritoryColors[id > 0 && id < std::ssize(kTerritoryColors) ? id : 0];
}

void AreaMapDataObject::setActivity(const std::string& body) {
    const JSON::Document reply = JSON::parse(body);
    activities.clear();
    for (const JSON::Value line : JSON::elements(reply, "activities"))
        activities.push_back({.time = JSON::getString(line, "time"),
                              .message = JSON::getString(line, "message"),
                              .text_color = JSON::getString(line, "text_color", Activity::kWhite)});
    latestActivityTime = JSON::getInteger(reply, "latest_activity_time");
}

void AreaMapDataObject::setAreaDetail(const std::string& body) {
    const JSON::Document reply = JSON::parse(body);
    areaDetailId = JSON::getId(reply, "id");
    areaDetailName = JSON::getString(reply, "name");
}

AreaMapDataObject* AreaMapManager::getAreaMapData() {
    static AreaMapDataObject data;
    return &data;
}

std::string AreaMapManager::generateLocationJson() {
    const LocationData& position = getAreaMapData()->position;
    return JsonWriter().add("lat", position.latitude).add("lon", position.longitude).text();
}
