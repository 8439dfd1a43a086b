#include "client/resources/container_crc_cache.h"

#include <chrono>
#include <thread>

#include "client/resources/container_files.h"
#include "framework/core/archive/pool_files.h"
#include "framework/core/data/checksum.h"
#include "framework/core/threading/thread.h"

class ContainerCRCCache::BuildCRCCacheThread : public tamselBase::Threading::Thread {
public:
    BuildCRCCacheThread(ContainerCRCCache& cache, std::string folder)
        : cache_(cache), folder_(std::move(folder)) {}

    void run() override {
        for (const std::string& path : findNettyContainer(folder_)) {
            if (isStopping()) return;
            cache_.cacheCRCInBackground(path);
            std::this_thread::sleep_for(kPauseBetweenFiles);
        }
    }

private:
    static constexpr std::chrono::milliseconds kPauseBetweenFiles{1};

    ContainerCRCCache& cache_;
    const std::string folder_;
};

ContainerCRCCache* ContainerCRCCache::getInstance() {
    static ContainerCRCCache instance;
    return &instance;
}

ContainerCRCCache::ContainerCRCCache() = default;

ContainerCRCCache::~ContainerCRCCache() {
    stopBuildCache();
}

void ContainerCRCCache::startBuildCache(const std::string& subFolder) {
    resetCache();
    builder_ = std::make_unique<BuildCRCCacheThread>(*this, inCacheFolder(subFolder));
    builder_->start();
}

void ContainerCRCCache::stopBuildCache() {
    if (builder_) builder_->join();
    builder_.reset();
}

void ContainerCRCCache::resetCache() {
    stopBuildCache();
    const std::lock_guard guard(lock_);
    crcs_.clear();
}

bool ContainerCRCCache::isCached(const std::string& path) {
    const std::lock_guard guard(lock_);
    return crcs_.contains(path);
}

std::uint32_t ContainerCRCCache::getCRC(const std::string& path) {
    const std::lock_guard guard(lock_);
    const auto [entry, isNew] = crcs_.try_emplace(path);
    if (isNew) entry->second = QV_crc_from_file(path.c_str(), QV_crc32);
    return entry->second;
}

void ContainerCRCCache::addCRC(const std::string& path, std::uint32_t crc) {
    const std::lock_guard guard(lock_);
    crcs_[path] = crc;
    ++changes_;
}

void ContainerCRCCache::removeCRC(const std::string& path) {
    const std::lock_guard guard(lock_);
    crcs_.erase(path);
    ++changes_;
}

void ContainerCRCCache::cacheCRCInBackground(const std::string& path) {
    std::unique_lock guard(lock_);
    const std::uint64_t changesBefore = changes_;
    guard.unlock();
    if (!tamselBase::util::GNP::isRegularFile(path)) return;
    const std::uint32_t crc = QV_crc_from_file(path.c_str(), QV_crc32);
    guard.lock();
    if (changes_ == changesBefore) crcs_[path] = crc;
}
