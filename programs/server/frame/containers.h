// The containers that the game downloads: files <type>/<name>.nty in one folder. The game takes a file that
// it has for the current one, so the name under which one is served carries its checksum. That
// also makes a game whose language has changed fetch the other form of a container, and drop the one it had.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace server {

struct Container {
    std::filesystem::path file;
    std::string type;
    std::string servedName;  // "cards.json.nty" as "cards.json.1c291ca3.nty"
    std::uint32_t crc = 0;
    std::int64_t contentId = -1;  // of map tiles
};

class Containers {
public:
    explicit Containers(std::filesystem::path folder) : folder_(std::move(folder)) {}

    // Sorted. All look at the folder anew, but no file is read before it is asked for, or again unchanged.
    std::vector<std::string> types() const;
    std::vector<std::filesystem::path> filesOf(std::string_view type) const;
    // Its Thai form, from the folder of the same name with "_th"; the file itself when it holds no words.
    std::filesystem::path inThai(const std::filesystem::path& file) const;
    // Its folder's name is its type; it may lie anywhere.
    const Container& describe(const std::filesystem::path& file);

private:
    struct Known {
        std::filesystem::file_time_type written;
        std::uintmax_t size = 0;
        Container container;
    };

    const std::filesystem::path folder_;
    std::map<std::filesystem::path, Known> known_;
};

}  // namespace server
