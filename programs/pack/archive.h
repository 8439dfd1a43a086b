// Writes the game's archives: containers (".nty", ".DAT") whose members the archive pool finds by their
// titles. `pack archive FOLDER ARCHIVE KEY`, or a folder of the content (catalogue.h).
//
// Every file of the folder becomes a member titled with its bare name: compressed where that saves room,
// enciphered where there is a key. The same files always give the same bytes.
#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace pack {

// By title.
using Members = std::map<std::string, std::string>;

// All files below it. Throws std::runtime_error when two have the same name.
Members readMembers(const std::filesystem::path& folder);

// `keyName`: one of the service settings' keys, "resource" for what the game reads; or "plain". Throws
// std::runtime_error when a title can't be used or the archive can't be written.
void writeArchive(const Members& members, const std::filesystem::path& archive, const std::string& keyName);

// Whether a folder of this name is the source of an archive.
bool isArchiveName(const std::filesystem::path& name);

}  // namespace pack
