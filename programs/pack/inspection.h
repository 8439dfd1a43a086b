// Opens a finished asset as the game would, and checks whether it meets its requirements (requirements.h).
#pragma once

#include <string>
#include <vector>

#include "pack/expression.h"

namespace pack {

struct Inspection {
    std::vector<std::string> faults;
    std::vector<std::string> needs;  // names of the assets that this asset loads
};

// `demands` maps the name of each requirement to its value. For example, cue=a is stored as "cue" and "a".
// Requirements without "=" have an empty value. The size of a picture is stored as "size".
Inspection inspect(const std::string& name, const std::string& bytes, const Values& demands);

// Returns all numbers and texts under this key, at any depth. Skips 0 and "", which mean "none". A key such
// as "key:other" only matches objects whose "other" is present and not false.
std::vector<std::string> valuesInJson(const std::string& json, const std::string& key);

}  // namespace pack
