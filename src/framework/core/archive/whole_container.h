// Functions that read or write a complete container at once. Used by the server and the content packer, but
// not by the game. They throw std::runtime_error on failure.
#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace tamselBase::Data {

// Maps the title of each member to its content.
using ContainerMembers = std::map<std::string, std::string>;

// Returns a container with these members. The same input always produces the same bytes. Members are
// compressed if that saves enough space, and encrypted unless `keyText` is empty.
std::string packContainer(const ContainerMembers& members, const std::string& keyText);

ContainerMembers unpackContainer(const std::filesystem::path& file, const std::string& keyText);

}  // namespace tamselBase::Data
