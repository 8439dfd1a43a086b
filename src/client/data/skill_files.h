// A skill's name, description and numbers stand in a master file of its own, one entry for each level; so do
// those of an extension, which adds to a skill.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "client/base/json.h"

struct SkillInfo;

// Fills in what the file says at level 1, then what it says differently at `level`. True only when it has
// that level; without the file nothing is changed. `extended`: the id is that of an extension.
bool LoadSkillJSON_ByIdLevel(SkillInfo& info, std::uint64_t skillId, int level, bool extended = false);
// At level 1.
bool LoadSkillJSON(SkillInfo& info, std::uint64_t skillId, bool extended = false);

// Those read so far, by name; null for one that is missing. Who loads many skills reads none of them twice.
using SkillFiles = std::map<std::string, JSON::Document>;
// An extension id below 1, or one without a file, leaves the skill as it is.
bool LoadSkillJSONWithExtension(SkillInfo& info, std::uint64_t skillId, int level, int extensionId,
                                SkillFiles& files);

// What a skill's icon is chosen by.
struct SkillIconInfo {
    int element = 0;
    int icon_type = 0;
    int area_type = 0;
};
// At level 1; none when the file has no such level.
std::optional<SkillIconInfo> loadSkillIconInfo(std::uint64_t skillId);
