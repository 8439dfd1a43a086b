// Walks through the directories of a container file, for the container reader. Nothing in the file is
// believed: a chain that comes back to a directory, and places outside the file, end the walk.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "framework/core/container/nty_reader.h"

namespace tamselBase::Data {

class NtyDirectories {
public:
    explicit NtyDirectories(IO::Stream& stream);

    // Place of the first directory, or nothing when there is no whole header.
    std::optional<std::uint32_t> readHeader();

    // One member, and the identifier when its directory has one. False for a damaged directory.
    struct Member {
        NtyReader::SegmentInfo segment;
        std::string identifier;
        std::uint32_t nextDirectory;  // 0: this is the last one
    };
    bool readMember(std::uint32_t offset, Member& member);

private:
    struct tagNTY_VALUE_T {
        std::uint32_t tag;
        std::uint32_t count;
        bool outOfLine;
        std::uint32_t value;  // the first value, or the place of the values in the file
    };
    struct Tags {
        std::vector<tagNTY_VALUE_T> values;
        std::uint64_t directoriesEnd = 0;
        std::uint64_t lowest = UINT64_MAX;  // of the places of out-of-line values
        std::uint64_t highest = 0;          // end of the last one

        const tagNTY_VALUE_T* find(std::uint32_t tag) const;
    };

    std::optional<std::uint32_t> readNdd(std::uint32_t offset, Tags& tags);
    bool readMetaData(const Tags& tags, Member& member);
    // Empty, unless all of the bytes are in the file. Valid until the next call.
    std::span<const std::uint8_t> bytesAt(std::uint64_t offset, std::uint64_t length);

    IO::Stream& stream_;
    std::uint64_t start_;
    std::uint64_t length_;
    std::vector<std::uint8_t> window_;  // the last piece that was read
    std::uint64_t windowOffset_ = 0;
    std::set<std::uint32_t> visited_;  // directories and sub-directories
    std::uint64_t totalSize_ = 0;      // bytes of directories and values; they never overlap in a sound file
};

}  // namespace tamselBase::Data
