// The CRC-32 of containers by their whole paths, so that a check against the list reads no file twice. Filled
// on demand, or ahead of time by a thread of its own. In memory only. Called on the GL thread.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>

class ContainerCRCCache {
public:
    static ContainerCRCCache* getInstance();

    // Forgets all, and sums the containers below this sub-folder of the cache folder.
    void startBuildCache(const std::string& subFolder);
    // Waits for the file that is being read.
    void stopBuildCache();
    void resetCache();

    bool isCached(const std::string& path);
    // 0 for a file that can't be opened.
    std::uint32_t getCRC(const std::string& path);
    // Whoever writes or deletes a container says so.
    void addCRC(const std::string& path, std::uint32_t crc);
    void removeCRC(const std::string& path);

private:
    class BuildCRCCacheThread;

    ContainerCRCCache();
    ~ContainerCRCCache();
    void cacheCRCInBackground(const std::string& path);

    std::unique_ptr<BuildCRCCacheThread> builder_;
    std::mutex lock_;  // guards what follows
    std::map<std::string, std::uint32_t> crcs_;
    std::uint64_t changes_ = 0;  // of files; a sum that was taken across one may be of the old file
};
