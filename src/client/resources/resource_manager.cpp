#include "client/resources/resource_manager.h"

#include <array>

#include "client/resources/container_files.h"
#include "client/storage/low_storage.h"
#include "framework/core/archive/pool_files.h"
#include "framework/core/data/checksum.h"
#include "framework/core/platform/log.h"
#include "framework/core/platform/result.h"
#include "framework/core/storage/font_loader.h"
#include "framework/media/bridge/app_platform.h"

using namespace tamselBase;

bool ResourceManager::fontLoader(const std::string& fontFile, const std::string& fontName, unsigned lookup) {
    constexpr ModuleLog logFailure{"Quib", 7};
    std::array<char, 1024> path{};
    if (failed(QVStorage::lookupFilePath(fontFile.c_str(), lookup, path.data(), path.size()))) return false;
    QVFontLoader::IMP* const fonts = QVFontLoader::getImp();
    if (fonts && succeeded(fonts->load(path.data(), fontName.c_str()))) return true;
    logFailure("QVFontLoader::load <%s> failed", fontName.c_str());
    return false;
}

std::int64_t ResourceManager::DiskFreeSpaceByte() {
    return QVAppPlatform::getDiskFreeSpace(DFI_TARGET_INTERNAL, SIZE_UNIT_BYTE);
}

std::int64_t ResourceManager::DiskFreeSpaceKByte() {
    return QVAppPlatform::getDiskFreeSpace(DFI_TARGET_INTERNAL, SIZE_UNIT_KIBIBYTE);
}

std::int64_t ResourceManager::DiskFreeSpaceMByte() {
    return QVAppPlatform::getDiskFreeSpace(DFI_TARGET_INTERNAL, SIZE_UNIT_MEBIBYTE);
}

bool ResourceManager::isStorageLow() {
    return DiskFreeSpaceMByte() < kNeededMegabytes;
}

const char* ResourceManager::getPath(RESOURCE_TYPE type) {
    static constexpr std::array resourcePath{"images/app/card", "adv", "ssd/gasha"};
    return resourcePath[type];
}

std::string ResourceManager::fileCachePath(const std::string& name) {
    return inCacheFolder("/" + name);
}

bool ResourceManager::check(const std::string& name) {
    return IO::Directory::getIMP()->exists(fileCachePath(name).c_str());
}

std::optional<IO::tagQV_FILETIME_T> ResourceManager::timestamp(const std::string& name) {
    IO::tagQV_FILETIME_T times;
    if (!IO::Directory::getIMP()->getTimestamp(fileCachePath(name).c_str(), &times)) return std::nullopt;
    return times;
}

std::vector<std::uint8_t> ResourceManager::read(const std::string& name) {
    return util::GNP::readWholeFile(fileCachePath(name)).value_or(std::vector<std::uint8_t>());
}

bool ResourceManager::save(const std::string& name, std::span<const std::uint8_t> bytes, std::int32_t crc) {
    remove(name);
    if (failed(util::GNP::writeWholeFile(fileCachePath(name), bytes))) return false;
    if (crc <= 0 || crc32(name) == static_cast<std::uint32_t>(crc)) return true;
    remove(name);
    return false;
}

void ResourceManager::remove(const std::string& name) {
    IO::Directory::getIMP()->remove(fileCachePath(name).c_str());
}

std::uint32_t ResourceManager::crc32(const std::string& name) {
    return QV_crc_from_file(fileCachePath(name).c_str(), QV_crc32);
}
