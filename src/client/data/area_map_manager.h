// Where the player was when a request last needed to know, and what the server has told of the land around
// him. GL thread only.
#pragma once

#include <vector>

#include "client/data/area_records.h"
#include "engine/base/geometry.h"

struct AreaMapDataObject {
    // Black for an id outside of 1 to 25.
    static engine::Color getTerritoryColor(int id);

    void setLocationData(double latitude, double longitude) { position = {latitude, longitude}; }

    // Each takes the text of a reply in the place of all that it had; one that is no JSON leaves nothing.
    void setAreaData(const std::string& body) { block.parse(body); }
    void setActivity(const std::string& body);
    void setAreaDetail(const std::string& body);
    void initAreaData() { block.init(); }
    void initAreaDetail() { setAreaDetail(""); }

    LocationData position;
    AreaData block;
    std::vector<Activity> activities;
    std::int64_t latestActivityTime = 0;
    // The mesh that was looked up by its position.
    std::uint64_t areaDetailId = 0;
    std::string areaDetailName;
};

class AreaMapManager {
public:
    AreaMapManager() = delete;

    static AreaMapDataObject* getAreaMapData();
    // The position as the body of a request.
    static std::string generateLocationJson();
};
