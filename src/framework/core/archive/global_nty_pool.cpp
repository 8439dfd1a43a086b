#include "framework/core/archive/global_nty_pool.h"

#include <algorithm>
#include <cstring>

#include "framework/core/archive/nty_cache_manager.h"
#include "framework/core/archive/nty_manager.h"
#include "framework/core/archive/nty_pool_common.h"
#include "framework/core/archive/pool_context.h"
#include "framework/core/archive/resolved_names.h"
#include "framework/core/threading/artillery.h"

namespace tamselBase::util {

using namespace GNP;

namespace {

constexpr unsigned kQueuePatch = 0x2;

struct PoolHolder {
    std::mutex lock;  // guards the pool
    std::shared_ptr<GlobalNtyPool> pool;
};

PoolHolder& holder() {
    static auto* const made = new PoolHolder;
    return *made;
}

std::string truncatedName(const char* name) {
    return {name, strnlen(name, NtyAPU::kMaxNameLength)};
}

}  // namespace

// The arguments of the background job that processes the attach queue.
struct GlobalNtyPool::GNPArtilleryJob {
    std::shared_ptr<GlobalNtyPool> pool;
    Listener* listener;
    EMPTY_QUEUE_METHOD whenEmpty;
};

GlobalNtyPool::GlobalNtyPool() : cacheManager_(std::make_shared<NtyCacheManager>()) {}
GlobalNtyPool::~GlobalNtyPool() = default;

std::shared_ptr<GlobalNtyPool> GlobalNtyPool::current() {
    std::lock_guard guard(holder().lock);
    return holder().pool;
}

GlobalNtyPool* GlobalNtyPool::instance() {
    return current().get();
}

NTYPOOL_GLOBAL_CONTEXT* GlobalNtyPool::getGlobalContext() {
    return current() ? &NTYPOOL_GLOBAL_CONTEXT::self() : nullptr;
}

int GlobalNtyPool::initalize(const TamselKey* key) {
    int result = 0;
    {
        std::lock_guard guard(holder().lock);
        if (!holder().pool) {
            holder().pool = std::make_shared<GlobalNtyPool>();
            if (holder().pool->cacheManager_->initialize() < 0) result = MEMBER_UNKNOWN;
        }
    }
    if (key) NTYPOOL_GLOBAL_CONTEXT::self().setDefaultKey(key->duplicate());
    return result;
}

int GlobalNtyPool::terminate() {
    std::shared_ptr<GlobalNtyPool> pool;
    {
        std::lock_guard guard(holder().lock);
        pool.swap(holder().pool);
    }
    if (!pool) return POOL_NOT_INITIALISED;
    {
        // A drain that is still running stops after its current item, because the queue is now empty.
        std::lock_guard guard(pool->queueLock_);
        pool->attachQueue_.clear();
    }
    NTYPOOL_GLOBAL_CONTEXT::self().setDefaultKey(nullptr);
    return 0;
}

int GlobalNtyPool::attach(const char* name, const TamselKey* key, ATTACH_NTY_METHOD method) {
    return withPool([&](GlobalNtyPool& pool) {
        if (method == ATTACH_NOW) return pool.attachVolume(name, key);
        pool.addAttachQueue({key, truncatedName(name), "", 0});
        return 0;
    });
}

int GlobalNtyPool::detach(const char* name, DETACH_NTY_METHOD method) {
    return withPool([&](GlobalNtyPool& pool) {
        return method & DETACH_AND_REMOVE ? pool.removeVolume(name) : pool.detachVolume(name);
    });
}

int GlobalNtyPool::remove(const char* name) {
    return withPool([&](GlobalNtyPool& pool) { return pool.removeVolume(name); });
}

int GlobalNtyPool::isAttached(const char* name) {
    std::shared_ptr<NtyManager> volume;
    return getNetyByName(name, &volume) >= 0;
}

int GlobalNtyPool::getNetyByName(const char* name, std::shared_ptr<NtyManager>* out) {
    return withPool([&](GlobalNtyPool& pool) { return pool.getVolumeInfo(name, out); });
}

int GlobalNtyPool::addPatchNTY(const char* volume, const char* patchFile, unsigned long long patchId,
                               unsigned flags) {
    return withPool([&](GlobalNtyPool& pool) {
        if (!(flags & kQueuePatch)) return pool.addPatchNTYInternal(volume, patchFile, patchId);
        pool.addAttachQueue({nullptr, truncatedName(volume), truncatedName(patchFile), patchId});
        return 0;
    });
}

int GlobalNtyPool::getLastPatchId(const char* volume, unsigned long long* out) {
    return withPool([&](GlobalNtyPool& pool) {
        Volume found;
        const int code = pool.getVolumeInfo(volume, &found);
        if (code >= 0) *out = found->lastPatchId();
        return code;
    });
}

int GlobalNtyPool::purgeLocalCache(const char* volume, unsigned flags) {
    return withPool([&](GlobalNtyPool& pool) {
        Volume found;
        const int code = pool.getVolumeInfo(volume, &found);
        if (code < 0) return code;
        return found->state() == NtyManager::READY ? found->purgeCache(flags) : VOLUME_NOT_READY;
    });
}

int GlobalNtyPool::purgeLocalCacheAll(Listener*, unsigned flags) {
    return withPool([&](GlobalNtyPool& pool) { return pool.purgeAll(flags); });
}

int GlobalNtyPool::purgeAll(unsigned flags) {
    std::lock_guard guard(poolLock_);
    for (const Volume& volume : volumes_) volume->purgeCache(flags);
    if (flags & PURGE_FILES) cacheManager_->removeAllCache();
    ResolvedNames::instance().forgetAll();
    return 0;
}

int GlobalNtyPool::attachVolume(const char* name, const TamselKey* key) {
    std::string path;
    const int found = NtyPoolCommon::lookupPhysicalVolume(name, &path);
    if (found < 0) return found;
    const auto volume = std::make_shared<NtyManager>(key, path.c_str(), cacheManager_);
    const int attached = volume->attach();
    if (attached < 0) return attached;
    std::lock_guard guard(poolLock_);
    volume->setState(NtyManager::READY);
    volumes_.push_back(volume);
    return 0;
}

std::vector<GlobalNtyPool::Volume>::iterator GlobalNtyPool::findVolume(const std::string& name) {
    const auto first = [this](auto fits) {
        return std::find_if(volumes_.begin(), volumes_.end(),
                            [&](const Volume& volume) { return fits(*volume); });
    };
    // Match absolute paths exactly, because several folders may have a container with the same name.
    if (name.front() == '/')
        return first([&](const NtyManager& volume) { return volume.container().path() == name; });
    // Otherwise, look for a volume with exactly this file name, then for the first one whose file name starts
    // with `name`.
    const auto exact = first([&](const NtyManager& volume) { return volume.name() == name; });
    if (exact != volumes_.end()) return exact;
    return first([&](const NtyManager& volume) { return volume.name().starts_with(name); });
}

GlobalNtyPool::Volume GlobalNtyPool::findVolumeContaining(const std::string& member,
                                                          const std::string& volumeName) {
    Volume nearest;
    for (const Volume& volume : volumes_) {
        if (!volumeName.empty() && volume->name() != volumeName) continue;
        const NtyManager::Member found = volume->find(member);
        if (found.exact) return volume;
        if (found.owner && !nearest) nearest = volume;
    }
    return nearest;
}

GlobalNtyPool::Volume GlobalNtyPool::resolveVolume(const NtyAPU& name) {
    const auto named = name.volume().empty() ? volumes_.end() : findVolume(name.volume());
    if (named == volumes_.end()) return nullptr;
    const Volume holder = findVolumeContaining(name.member(), (*named)->name());
    return holder ? holder : *named;
}

int GlobalNtyPool::getVolumeInfo(const std::string& name, Volume* out) {
    std::lock_guard guard(poolLock_);
    const auto found = name.empty() ? volumes_.end() : findVolume(name);
    if (found == volumes_.end()) return VOLUME_UNKNOWN;
    *out = *found;
    return 0;
}

int GlobalNtyPool::detachVolume(const char* name) {
    std::lock_guard guard(poolLock_);
    const auto found = *name ? findVolume(name) : volumes_.end();
    if (found == volumes_.end()) return VOLUME_UNKNOWN;
    const Volume volume = *found;
    volumes_.erase(found);
    volume->setState(NtyManager::CHANGING);
    volume->purgeCache(PURGE_FILES | PURGE_REGISTRATION);
    return 0;
}

int GlobalNtyPool::removeVolume(const char* name) {
    std::lock_guard guard(poolLock_);
    const auto found = *name ? findVolume(name) : volumes_.end();
    // A file with exactly this name takes precedence over a volume that only matches by prefix.
    const bool isExact = found != volumes_.end() && (*name == '/' || (*found)->name() == name);
    if (!isExact && (NtyPoolCommon::destroyPhysicalVolume(name) == 0 || found == volumes_.end())) return 0;
    const Volume volume = *found;
    volumes_.erase(found);
    volume->destroyVolume();
    return 0;
}

int GlobalNtyPool::addPatchNTYInternal(const char* volume, const char* patchFile, std::uint64_t patchId) {
    Volume found;
    int code = getVolumeInfo(volume, &found);
    if (code < 0) return code;
    std::string path;
    code = NtyPoolCommon::lookupPhysicalVolume(patchFile, &path);
    return code < 0 ? code : found->addPatchModule(path.c_str(), patchId);
}

void GlobalNtyPool::addAttachQueue(NTYPOOL_SPOOL_ITEM item) {
    std::lock_guard guard(queueLock_);
    attachQueue_.push_back(std::move(item));
}

bool GlobalNtyPool::takeFromAttachQueue(NTYPOOL_SPOOL_ITEM* out) {
    std::lock_guard guard(queueLock_);
    if (attachQueue_.empty()) return false;
    *out = std::move(attachQueue_.front());
    attachQueue_.pop_front();
    return true;
}

unsigned GlobalNtyPool::getAttachQueueCount() {
    const std::shared_ptr<GlobalNtyPool> pool = current();
    if (!pool) return 0;
    std::lock_guard guard(pool->queueLock_);
    return static_cast<unsigned>(pool->attachQueue_.size());
}

int GlobalNtyPool::attachAll(Listener* listener, EMPTY_QUEUE_METHOD whenEmpty) {
    const std::shared_ptr<GlobalNtyPool> pool = current();
    if (!pool) return POOL_NOT_INITIALISED;
    auto job = std::make_unique<GNPArtilleryJob>(pool, listener, whenEmpty);
    const int code = Threading::Artillery::init()->runImmediate_f(job.get(), [](void* argument) {
        const std::unique_ptr<GNPArtilleryJob> running(static_cast<GNPArtilleryJob*>(argument));
        running->pool->processAttachQueue(running->listener, running->whenEmpty);
    });
    if (code >= 0) job.release();
    return code;
}

int GlobalNtyPool::processQueueItem(const NTYPOOL_SPOOL_ITEM& item) {
    if (!item.patchFile.empty())
        return addPatchNTYInternal(item.volume.c_str(), item.patchFile.c_str(), item.patchId);
    // Attach a file only once, even if it was queued twice, because a later removal detaches only one volume.
    Volume attached;
    if (item.volume.starts_with('/') && getVolumeInfo(item.volume, &attached) >= 0) return 0;
    return attachVolume(item.volume.c_str(), item.key);
}

void GlobalNtyPool::processAttachQueue(Listener* listener, EMPTY_QUEUE_METHOD whenEmpty) {
    const auto notify = [listener](GNP_ASYNC_OPERATION_EVENT event, const GNPAsyncResult* result) {
        if (listener) listener->globalNtyPoolAsyncEvent(event, result);
    };
    // Run only one drain at a time. Otherwise, a drain could report its end while another is still processing
    // an item.
    std::lock_guard guard(drainLock_);
    NTYPOOL_SPOOL_ITEM item;
    if (!takeFromAttachQueue(&item)) {
        if (whenEmpty == EMPTY_QUEUE_ENDS) notify(GNP_DRAIN_ENDED, nullptr);
        return;
    }
    notify(GNP_DRAIN_STARTED, nullptr);
    do {
        const int code = processQueueItem(item);
        const GNPAsyncResult result{code, item.patchFile.empty() ? item.volume : item.patchFile};
        notify(code >= 0 ? GNP_ITEM_ATTACHED : GNP_ITEM_FAILED, &result);
    } while (takeFromAttachQueue(&item));
    notify(GNP_DRAIN_ENDED, nullptr);
}

}  // namespace tamselBase::util
