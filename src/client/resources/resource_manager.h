// Single files in the cache folder by their names, the game's fonts, and the room that is left on the device.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "framework/core/io/directory.h"
#include "framework/core/storage/storage.h"

// Not the types of the resource list: those are the ResourceController's.
enum RESOURCE_TYPE : int { kResourceCard, kResourceAdventure, kResourceGacha };

class ResourceManager {
public:
    ResourceManager() = delete;

    // Registers a font of the archives, the assets or the cache folder under a name for labels.
    static bool fontLoader(const std::string& fontFile, const std::string& fontName,
                           unsigned lookup = tamselBase::STORAGE_USUAL);

    // Of the internal storage.
    static std::int64_t DiskFreeSpaceByte();
    static std::int64_t DiskFreeSpaceKByte();
    static std::int64_t DiskFreeSpaceMByte();
    // The game can't go on with so little.
    static bool isStorageLow();

    // The type's folder.
    static const char* getPath(RESOURCE_TYPE type);

    // A name may lead through folders; none is made.
    static std::string fileCachePath(const std::string& name);
    static bool check(const std::string& name);
    static std::optional<tamselBase::IO::tagQV_FILETIME_T> timestamp(const std::string& name);
    // Empty when it can't be read.
    static std::vector<std::uint8_t> read(const std::string& name);
    // A CRC above 0 is verified. A failure leaves no file.
    static bool save(const std::string& name, std::span<const std::uint8_t> bytes, std::int32_t crc);
    static void remove(const std::string& name);
    // 0 when it can't be read.
    static std::uint32_t crc32(const std::string& name);
};
