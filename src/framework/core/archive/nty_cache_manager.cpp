#include "framework/core/archive/nty_cache_manager.h"

#include <cstdint>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <system_error>

#include "framework/core/archive/nty_cache_descriptor.h"
#include "framework/core/archive/pool_files.h"
#include "framework/core/archive/pool_results.h"
#include "framework/core/archive/resolved_names.h"
#include "framework/core/io/directory.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

namespace {

constexpr unsigned kBuckets = 16;
constexpr std::size_t kMaxPathLength = 1022;

// Hashes the name from back to front, skipping its first character. Don't change this, or files that are
// already in the cache won't be found any more.
unsigned bucketOf(const char* name) {
    std::uint32_t hash = 0;
    for (std::size_t i = strlen(name); i > 0; --i) hash = hash * 31 + static_cast<unsigned char>(name[i]);
    return hash >> 28;
}

std::string bucketFolder(const std::string& folder, unsigned bucket) {
    char name[8];
    snprintf(name, sizeof name, "/%02X", bucket);
    return folder + name;
}

// Returns false if the name could refer to a file outside the cache folder. Names come from downloaded
// containers and can't be trusted.
bool staysInFolder(std::string_view name) {
    if (name.empty() || name.front() == '/' || name.back() == '/') return false;
    while (!name.empty()) {
        const std::size_t end = std::min(name.find('/'), name.size());
        const std::string_view part = name.substr(0, end);
        if (part == "." || part == "..") return false;
        name.remove_prefix(std::min(end + 1, name.size()));
    }
    return true;
}

}  // namespace

int NtyCacheManager::initialize() {
    folder_ = std::string(IO::Directory::getIMP()->getCachePath()) + "/GNPCACHE";
    for (unsigned bucket = 0; bucket < kBuckets; ++bucket) {
        std::error_code error;
        std::filesystem::create_directories(bucketFolder(folder_, bucket), error);
        if (!isFolder(bucketFolder(folder_, bucket))) return FAILED;
    }
    // Delete temporary files left behind by interrupted extractions.
    for (const std::string& name : filesIn(folder_)) {
        if (isTemporaryFile(name)) QV_io_remove((folder_ + "/" + name).c_str());
    }
    return 0;
}

int NtyCacheManager::createDiskCacheFileName(const char* name, NtyPoolFSO* out) const {
    if (!staysInFolder(name)) return FAILED;
    const std::string path = bucketFolder(folder_, bucketOf(name)) + "/" + name;
    out->voiden(path.substr(0, kMaxPathLength).c_str(), true);
    return 0;
}

int NtyCacheManager::findDiskCache(const char* name, NtyPoolFSO* out) const {
    return createDiskCacheFileName(name, out) == 0 && isRegularFile(out->path()) ? 0 : FAILED;
}

std::shared_ptr<NtyCacheDescriptor> NtyCacheManager::find(std::string_view name) const {
    std::lock_guard guard(lock_);
    const auto found = registry_.find(name);
    return found == registry_.end() ? nullptr : found->second;
}

void NtyCacheManager::registerDescriptor(const std::shared_ptr<NtyCacheDescriptor>& descriptor) {
    std::lock_guard guard(lock_);
    auto& registered = registry_[descriptor->name()];
    if (registered && !registered->isSameMember(*descriptor)) {
        registered->file().unlink();
        ResolvedNames::instance().forget(descriptor->name());
    }
    registered = descriptor;
}

void NtyCacheManager::purge(const std::vector<std::string>& names, unsigned flags) {
    std::lock_guard guard(lock_);
    for (const std::string& name : names) {
        if (flags & PURGE_REGISTRATION) registry_.erase(name);
        NtyPoolFSO file;
        if ((flags & PURGE_FILES) && createDiskCacheFileName(name.c_str(), &file) == 0) file.unlink();
    }
}

void NtyCacheManager::removeAllCache() {
    std::lock_guard guard(lock_);
    registry_.clear();
    for (unsigned bucket = 0; bucket < kBuckets; ++bucket) emptyFolder(bucketFolder(folder_, bucket));
}

std::string NtyCacheManager::temporaryPath() const {
    return newTemporaryPath(folder_);
}

int NtyCacheManager::moveIntoCache(const NtyCacheDescriptor& descriptor, const std::string& temporaryPath) {
    std::lock_guard guard(lock_);
    const auto found = registry_.find(descriptor.name());
    int result = SUPERSEDED;
    if (found != registry_.end() && found->second.get() == &descriptor) {
        const std::string& path = descriptor.file().path();
        std::error_code error;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
        result = moveFile(temporaryPath, path) ? 0 : FILE_READ_OR_WRITE_FAILED;
    }
    if (result < 0) QV_io_remove(temporaryPath.c_str());
    return result;
}

}  // namespace tamselBase::util::GNP
