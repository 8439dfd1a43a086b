#include "framework/core/io/path.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "framework/core/platform/result.h"

namespace tamselBase::IO {

namespace {

constexpr std::size_t kFieldSize = 1024;  // maximum size of a path, including the null terminator

// Copies the text to the buffer, truncating it if necessary. The copy is always null-terminated.
void store(char* dst, std::uint32_t size, std::string_view text) {
    if (!dst || size == 0) return;
    const std::size_t length = std::min<std::size_t>({text.size(), size - 1, kFieldSize - 1});
    std::memmove(dst, text.data(), length);
    dst[length] = '\0';
}

bool isPath(const char* path) {
    return path && *path && std::strlen(path) < kFieldSize;
}

}  // namespace

Path::IMP* Path::getIMP() {
    static IMP implementation;
    return &implementation;
}

int Path::lookupPathName(std::string& out, const char* path) {
    char buffer[kFieldSize];
    const char* const found = path ? getIMP()->lookupPathName(buffer, sizeof buffer, path) : nullptr;
    if (found) out = found;
    return found != nullptr;
}

int Path::lookupPathNameForGN(std::string& out, const char* path) {
    char buffer[kFieldSize];
    const char* const found = path ? getIMP()->lookupPathNameForGN(buffer, sizeof buffer, path) : nullptr;
    if (found) out = found;
    return found != nullptr;
}

const char* Path::IMP::lookupPathName(char* dst, std::uint32_t size, const char* path) const {
    store(dst, size, path);
    return *path == '/' ? dst : path;
}

const char* Path::IMP::lookupPathNameForGN(char* dst, std::uint32_t size, const char* path) const {
    store(dst, size, (*path == '/' ? "file://" : "file:///android_asset/") + std::string(path));
    return dst;
}

int Path::IMP::getFileName(char* dst, std::uint32_t size, const char* path) const {
    if (!isPath(path)) return kResultFailed;
    const std::string_view whole = path;
    if (whole.back() == '/') return kResultFailed;
    store(dst, size, whole.substr(whole.rfind('/') + 1));
    return kResultOk;
}

int Path::IMP::getPathName(char* dst, std::uint32_t size, const char* path) const {
    if (!isPath(path)) return kResultFailed;
    std::string_view whole = path;
    const std::size_t separator = whole.find_last_of("/:\\");
    if (whole.back() != '/' && separator != std::string_view::npos) {
        whole = whole.substr(0, std::max<std::size_t>(separator, 1));
    }
    store(dst, size, whole);
    return kResultOk;
}

int Path::IMP::combinePathName(char* dst, std::uint32_t size, const char* first, const char* second) const {
    if (!first || !second || std::strlen(first) + std::strlen(second) >= kFieldSize) return kResultFailed;
    std::string joined = first;
    if (joined.empty()) {
        joined = second;
    } else {
        if (joined.back() != '/') joined += '/';
        joined += second + std::strspn(second, "/");
    }
    if (joined.size() >= kFieldSize) return kResultFailed;  // a truncated path could refer to another file
    store(dst, size, joined);
    return kResultOk;
}

}  // namespace tamselBase::IO
