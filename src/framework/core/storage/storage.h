// Storage that finds files by name in the attached archives, the app's assets, the cache folder and the
// documents folder. All code that loads a picture, a sound or a data file uses this class. Thread-safe.
#pragma once

#include "framework/core/io/stream.h"
#include "framework/core/util/variable_buffer.h"

namespace tamselBase {

// Places to search, in search order, and options for the search.
enum QV_STORAGE_LOOKUP : unsigned {
    STORAGE_ARCHIVES = 0x00000001,
    STORAGE_ASSETS = 0x00000002,
    STORAGE_CACHE_FOLDER = 0x00000004,
    STORAGE_DOCUMENTS_FOLDER = 0x00000010,
    // Returns the "NTY://" name of a file in an archive instead of extracting the file.
    STORAGE_READABLE_ARCHIVE_NAMES = 0x01000000,
    // Caches the path that was found. Later searches for the same name return this path, whatever their flags
    // are and even if the file no longer exists.
    STORAGE_MEMOISE = 0x10000000,
    // Returns an absolute path unchanged, even if the file doesn't exist. Without this flag, a missing file
    // is searched for by its file name, without the folder.
    STORAGE_NO_BARE_NAME = 0x20000000,

    // The flags that most callers use.
    STORAGE_USUAL = STORAGE_ARCHIVES | STORAGE_ASSETS | STORAGE_CACHE_FOLDER | STORAGE_MEMOISE,
    // For callers that can read files directly from an archive.
    STORAGE_IN_PLACE = STORAGE_USUAL | STORAGE_READABLE_ARCHIVE_NAMES,
};

class QVStorage {
public:
    static int initialize();
    static int dispose();

    // Finds a file and writes its location to `path`: a file path, an asset name or an "NTY://" name. Returns
    // 0 on success. On failure, returns 0x80000000 and an empty path.
    static int lookupFilePath(const char* name, unsigned flags, char* path, unsigned size);
    // Returns 0 if the file exists, otherwise 0x80000000.
    static int exists(const char* name, unsigned flags);
    // Opens a stream, which the caller must close with QVCloseStream. The stream is null on failure.
    static int getReadStream(const char* name, unsigned flags, IO::Stream** stream);
    // Reads the entire file into a new buffer, which the caller must delete. The buffer is null on failure.
    static int readToBuffer(const char* name, unsigned flags, util::VariableBuffer** buffer);

    // Returns the cached path, or null if there is none. The text is valid until the next call on the same
    // thread. If `validate` is true and the file no longer exists, removes the path from the cache and
    // returns null.
    static const char* getty(const char* name, bool validate);
    // Caches the path if `flags` contains STORAGE_MEMOISE and the name isn't cached yet. Always returns
    // `result`.
    static int store(const char* name, const char* path, unsigned flags, int result);
    static void forget(const char* name);
};

}  // namespace tamselBase
