// The file of the saved battle. It has the chunks of a palette picture, but its rows are a document in an
// envelope under the player's id, and the envelope's length hides in the palette. Any thread, one at a time.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Battle {

class ResumeFile {
public:
    // Only he can read it again. Without an id nothing is read or written.
    struct Owner {
        std::string idText;
        std::uint64_t id = 0;
    };

    ResumeFile(const std::string& folder, Owner owner);

    // Whenever the game or the phone dies, the file is the old one or the new one.
    bool writeToFile(std::string_view document) const;
    // Nothing for a file that is missing, damaged, another's, or of another format.
    std::optional<std::string> readFromFile() const;
    void remove() const;

    // The same without the disk.
    std::optional<std::string> pictureOf(std::string_view document) const;
    std::optional<std::string> documentIn(std::string_view picture) const;

private:
    std::string path_, temporaryPath_;
    Owner owner_;
};

}  // namespace Battle
