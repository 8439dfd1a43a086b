// The player's contribution to his home mesh, and news about that mesh. Shown on the home screen and the area
// map. GL thread only.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/base/json.h"

struct UserMeshContributionData {
    static UserMeshContributionData* getInstance() {
        static UserMeshContributionData data;
        return &data;
    }

    // `levelRequestBody` returns the body of the request for the contribution level, and
    // `updateContributionLevel` reads the reply. A reply that isn't JSON changes nothing.
    static std::string levelRequestBody();
    void updateContributionLevel(JSON::Value reply);

    // Adds a line of news, unless it is already in the list.
    void setNewsText(std::string text);

    std::uint64_t player = 0;  // ID of the player whose `contributionLevel` is stored
    int contributionLevel = 0;
    bool isContributionLevelUpped = false;  // true from a level-up until a popup has shown it
    std::vector<std::string> newsTexts;
    // Number of meshes held by the player's guild. Reset to 0 after a popup has shown it.
    int occupiedCount = 0;
};
