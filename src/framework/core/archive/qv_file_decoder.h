// Extracts whole members of a container, deciphered and inflated: into memory for the archive pool's readers,
// into files for its disk cache.
#pragma once

#include "framework/core/data/md159.h"
#include "framework/core/io/stream.h"

namespace tamselBase::Data {
class NtyReader;
}

namespace tamselBase::util {

class QVFileDecoder {
public:
    using TamselKey = Data::QV159::TamselKey;

    // 0, or 0x80000000; what was written before a failure stays in the stream.
    static int extractToStream(const TamselKey* key, Data::NtyReader* reader, IO::Stream* out,
                               unsigned index);
    // The same, checked against the member's checksum. A failure leaves no file behind, and what stood at
    // the path before stays.
    static int extractToFile(const TamselKey* key, Data::NtyReader* reader, const char* path, unsigned index);
    // A memory stream over the content of a compressed member, checked in the same way; or null.
    static IO::Stream* extractToMemory(const TamselKey* key, Data::NtyReader* reader, unsigned index);
};

}  // namespace tamselBase::util
