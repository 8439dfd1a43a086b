#include "client/resources/container_files.h"

#include <algorithm>
#include <filesystem>

#include "framework/core/archive/pool_files.h"
#include "framework/core/io/directory.h"

using namespace tamselBase;

namespace {

// Maximum length of a container's name, in bytes. File systems allow 255 bytes, but the pool appends its own
// extensions.
constexpr std::size_t kMaxNameLength = 200;

void collectFiles(const std::string& folder, std::string_view extension, std::vector<std::string>& paths) {
    IO::Finder finder;
    for (bool more = IO::Directory::getIMP()->findOpen(finder, folder.c_str()); more; more = finder.next()) {
        const IO::DirectoryItem& item = finder.item();
        if (item.isFile() && item.name().ends_with(extension)) paths.push_back(item.fullPath());
        if (item.isDirectory() && !item.name().ends_with('.'))
            collectFiles(item.fullPath(), extension, paths);
    }
}

}  // namespace

std::string inCacheFolder(std::string_view subFolder) {
    return std::string(IO::Directory::getIMP()->getCachePath()).append(subFolder);
}

std::string baseName(std::string_view path) {
    return std::string(path.substr(path.rfind('/') + 1));
}

bool isContainerName(std::string_view name) {
    const auto isPlain = [](unsigned char c) { return c >= ' ' && c != '/' && c != '\\'; };
    return name.size() > kContainerExtension.size() && name.size() <= kMaxNameLength &&
           name.ends_with(kContainerExtension) && std::ranges::all_of(name, isPlain);
}

std::vector<std::string> findNettyContainer(const std::string& folder) {
    std::vector<std::string> paths;
    collectFiles(folder, kContainerExtension, paths);
    std::ranges::sort(paths);
    return paths;
}

bool writeContainerFile(const std::string& path, std::span<const std::uint8_t> bytes) {
    std::error_code ignoredError;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignoredError);
    return util::GNP::writeWholeFile(path, bytes) == 0;
}

void removeUnfinishedContainers(const std::string& folder) {
    std::vector<std::string> paths;
    collectFiles(folder, std::string(kContainerExtension) + util::GNP::kUnfinishedExtension, paths);
    for (const std::string& path : paths) IO::Directory::getIMP()->remove(path.c_str());
}
