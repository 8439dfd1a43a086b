// A container with all its members at once, for the programs beside the game: the one that packs the content,
// and the server. Failures are thrown as std::runtime_error.
#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace tamselBase::Data {

// Contents by title.
using ContainerMembers = std::map<std::string, std::string>;

// The container's bytes, always the same for the same members: compressed where that saves room, enciphered
// unless the key text is empty.
std::string packContainer(const ContainerMembers& members, const std::string& keyText);

ContainerMembers unpackContainer(const std::filesystem::path& file, const std::string& keyText);

}  // namespace tamselBase::Data
