// Path texts: splitting, joining, and what a name stands for on the phone. Paths have at most 1023
// characters; results are cut to the caller's buffer and always closed with a zero.
#pragma once

#include <cstdint>
#include <string>

namespace tamselBase::IO {

class Path {
public:
    class IMP {
    public:
        // dst for an absolute path, else the given path.
        const char* lookupPathName(char* dst, std::uint32_t size, const char* path) const;
        // As an address: "file:///data/a.ogg", or "file:///android_asset/a.ogg" for an asset.
        const char* lookupPathNameForGN(char* dst, std::uint32_t size, const char* path) const;

        // 0 or 0x80000000, as the next two. The last component; a path that ends with "/" has none.
        int getFileName(char* dst, std::uint32_t size, const char* path) const;
        // The folder: the path up to its last separator. A bare name, and a path that ends with "/", come
        // back whole.
        int getPathName(char* dst, std::uint32_t size, const char* path) const;
        // Joins with exactly one "/"; an empty first part gives the second.
        int combinePathName(char* dst, std::uint32_t size, const char* first, const char* second) const;
    };

    static IMP* getIMP();

    // 1 with out set, or 0.
    static int lookupPathName(std::string& out, const char* path);
    static int lookupPathNameForGN(std::string& out, const char* path);
};

}  // namespace tamselBase::IO
