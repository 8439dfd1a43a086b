// Large files that come with the app in numbered parts N.00, N.01 ... with an index N.idx: joined into one
// file, with a serial number beside it that tells whether the joined copy is still current.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/platform/result.h"

namespace tamselBase::util {

class QVFileSplitter {
public:
    struct part_t {
        std::uint32_t checksum;  // running Adler-32 from 0, up to and including this part
        std::uint32_t length;
    };
    struct header_t {
        std::uint32_t reserved = 0;
        std::uint64_t serial = 0;
        std::uint32_t partCount = 0;
        std::uint32_t checksum = 0;
        std::uint32_t length = 0;
        std::vector<part_t> parts;
    };

    // What the two readers of the stored serial give for a file that was never joined.
    static constexpr int NO_SERIAL = resultCode(0x80000007);

    // All give 0, or a code with the high bit set. The destination appears when it is whole; a failed join
    // leaves none behind.
    static int combine(const char* source, const char* destination, bool verify);
    static int loadIndex(const char* indexPath, header_t* header, bool withEntries);

    // The serial of the joined copy, kept in the cache folder.
    static int storeSerial(const char* source, std::uint64_t serial);
    static int getStoredSerial(const char* source, std::uint64_t* serial);
    // 0 when the joined copy has the serial of the index that comes with the app.
    static int compareSerial(const char* source);
};

}  // namespace tamselBase::util
