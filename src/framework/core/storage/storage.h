// Named storage: turns the name of a resource into a readable file or stream, wherever it lies: an attached
// archive, the app's assets, the cache folder or the documents folder. Everything that loads a picture,
// a sound or a data file asks here. May be called on any thread.
#pragma once

#include "framework/core/io/stream.h"
#include "framework/core/util/variable_buffer.h"

namespace tamselBase {

// Where to look, in this order.
enum QV_STORAGE_LOOKUP : unsigned {
    STORAGE_ARCHIVES = 0x00000001,
    STORAGE_ASSETS = 0x00000002,
    STORAGE_CACHE_FOLDER = 0x00000004,
    STORAGE_DOCUMENTS_FOLDER = 0x00000010,
    // With STORAGE_ARCHIVES: answer with the member's "NTY://" name instead of an extracted file.
    STORAGE_READABLE_ARCHIVE_NAMES = 0x01000000,
    // Remember what was found; it is then found again wherever the flags say to look, even after the file is
    // gone.
    STORAGE_MEMOISE = 0x10000000,
    // An absolute path that doesn't exist is not looked for by its bare file name.
    STORAGE_NO_BARE_NAME = 0x20000000,

    // What nearly every caller passes.
    STORAGE_USUAL = STORAGE_ARCHIVES | STORAGE_ASSETS | STORAGE_CACHE_FOLDER | STORAGE_MEMOISE,
    // For a caller that needs no file: a member is read straight out of its archive.
    STORAGE_IN_PLACE = STORAGE_USUAL | STORAGE_READABLE_ARCHIVE_NAMES,
};

class QVStorage {
public:
    static int initialize();
    static int dispose();

    // Writes where the resource can be read: a file's path, an asset's name or an "NTY://" name.
    // 0, or 0x80000000 with an empty path.
    static int lookupFilePath(const char* name, unsigned flags, char* path, unsigned size);
    // 0 means that it exists, 0x80000000 that it doesn't.
    static int exists(const char* name, unsigned flags);
    // The caller closes the stream with QVCloseStream; null on failure.
    static int getReadStream(const char* name, unsigned flags, IO::Stream** stream);
    // The whole file in a new buffer that the caller deletes; null on failure.
    static int readToBuffer(const char* name, unsigned flags, util::VariableBuffer** buffer);

    // The remembered path or null; the text stands until the same thread asks again. With validate, a path
    // that is gone is forgotten.
    static const char* getty(const char* name, bool validate);
    // Remembers name and path when the flags say so and the name is new; returns result.
    static int store(const char* name, const char* path, unsigned flags, int result);
    static void forget(const char* name);
};

}  // namespace tamselBase
