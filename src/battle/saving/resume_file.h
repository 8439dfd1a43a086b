// The file of a saved battle, disguised as a PNG image with a palette. The pixel rows contain the document,
// encrypted with the player's id. The palette hides the document's length. The file may be used on any
// thread, but not on two at once.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Battle {

class ResumeFile {
public:
    // The player who owns the file. Only he can read it. Without an id, nothing is read or written.
    struct Owner {
        std::string idText;
        std::uint64_t id = 0;
    };

    ResumeFile(const std::string& folder, Owner owner);

    // Writes the file atomically: after a crash, it is either the complete old file or the complete new one.
    bool writeToFile(std::string_view document) const;
    // Returns nullopt if the file is missing or corrupt, belongs to another player or has another format.
    std::optional<std::string> readFromFile() const;
    void remove() const;

    // Convert between a document and the content of the file, without accessing the disk.
    std::optional<std::string> pictureOf(std::string_view document) const;
    std::optional<std::string> documentIn(std::string_view picture) const;

private:
    std::string path_, temporaryPath_;
    Owner owner_;
};

}  // namespace Battle
