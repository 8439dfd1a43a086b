// Opens one finished asset as the game would, and holds it against what a list demands (requirements.h).
#pragma once

#include <string>
#include <vector>

#include "pack/expression.h"

namespace pack {

struct Inspection {
    std::vector<std::string> faults;
    std::vector<std::string> needs;  // names of the assets that it loads
};

// `demands`: cue=…, and so on; a bare word has an empty value, the size is "size".
Inspection inspect(const std::string& name, const std::string& bytes, const Values& demands);

// The numbers and texts under this key, at any depth, but for 0 and "", which stand for none. "key:other":
// only from objects that also have the other key, and not as false.
std::vector<std::string> valuesInJson(const std::string& json, const std::string& key);

}  // namespace pack
