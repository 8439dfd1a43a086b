// The smallest content that the server can run with, for fast tests:
// - three cards (1 fire, 2 water, 3 wind) with 10 levels of 100 experience each
// - the item card 9
// - the skill 10110001
// - five ranks of 100 experience each, with 20 to 24 stamina
// - five made-up players
// - one notice
// - the goods pack_1 and pack_2, with 10 and 20 points
#pragma once

#include <filesystem>
#include <map>
#include <string>

// Creates the subfolders downloads/ and server_data/ in `folder`.
void writeSmallContent(const std::filesystem::path& folder, const std::string& resourceKey);

void writeContainer(const std::filesystem::path& file, const std::map<std::string, std::string>& members,
                    const std::string& resourceKey);
