#include "framework/core/archive/nty_manager.h"

#include <cstring>

#include "framework/core/archive/nty_cache_descriptor.h"
#include "framework/core/archive/nty_pool_common.h"
#include "framework/core/archive/pool_context.h"
#include "framework/core/archive/pool_files.h"
#include "framework/core/archive/pool_results.h"
#include "framework/core/archive/resolved_names.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

using namespace NtyPoolCommon;

namespace {

std::shared_ptr<const Data::QV159::TamselKey> copyOf(const Data::QV159::TamselKey* key) {
    if (!key) return nullptr;
    return key->duplicate();
}

}  // namespace

NtyManager::NtyManager(const TamselKey* key, const char* path, std::shared_ptr<NtyCacheManager> cacheManager)
    : key_(copyOf(key)), cacheManager_(std::move(cacheManager)), id_(0), container_(path) {
    name_ = container_.fileName();
}

NtyManager::NtyManager(const NtyManager& volume, const std::string& file, std::uint64_t patchId)
    : key_(volume.key_),
      cacheManager_(volume.cacheManager_),
      name_(volume.name_),
      id_(patchId),
      container_(file),
      privateFolder_(volume.privateFolder_) {}

std::shared_ptr<const NtyManager::TamselKey> NtyManager::key() const {
    return key_ ? key_ : NTYPOOL_GLOBAL_CONTEXT::self().defaultKey();
}

int NtyManager::attach() {
    const std::string& container = container_.path();
    createSystemCacheFileName(container, &burstIndexFile_, kBurstIndexExtension);
    createSystemCacheFileName(container, &stampFile_, kStampExtension);
    createSystemCacheFileName(container, &patchIndexFile_, kPatchIndexExtension);
    if (openContainer(burstIndexFile_.path()) < 0) return CONTAINER_NOT_OPENED;

    NtyPoolFSO folder;
    createSystemCacheFileName(container, &folder, kPrivateFolderExtension);
    const bool isThere = isFolder(folder.path()) || QV_io_mkdir(folder.path().c_str());
    privateFolder_.voiden((isThere ? folder.path() : cacheManager_->folder()).c_str(), true);

    initCache();
    attachPatches();
    return 0;
}

int NtyManager::openContainer(const std::string& burstIndexFile) {
    Data::NtyReader::tagNTY_BURST_INDEX_IN index;
    std::vector<std::uint8_t> indexBytes;
    const bool hasIndex = loadBurstIndex(burstIndexFile, &index, &indexBytes) >= 0;
    Data::NtyReader* reader = nullptr;
    const int code =
        Data::NtyReader::fromFile(container_.path().c_str(), &reader, hasIndex ? &index : nullptr);
    reader_.reset(reader);
    if (code < 0) return code;
    // Ignore failures. Without a burst index, the next attach is only slower.
    saveBurstIndex(burstIndexFile, *reader_, index.fromAssets);
    return 0;
}

int NtyManager::initCache() {
    const char* const identifier = reader_->getIdentifier();
    if (!identifier) return 0;
    const auto stamp = isRegularFile(stampFile_.path()) ? readWholeFile(stampFile_.path()) : std::nullopt;
    const bool isCurrent = stamp && std::string(stamp->begin(), stamp->end()) == identifier;
    return isCurrent ? 0 : writeStamp();
}

int NtyManager::writeStamp() {
    const char* const identifier = reader_->getIdentifier();
    if (!identifier) return 0;
    return writeWholeFile(stampFile_.path(),
                          {reinterpret_cast<const std::uint8_t*>(identifier), strlen(identifier)});
}

ContainerIdentifier NtyManager::identifier() const {
    ContainerIdentifier text{};
    if (const char* const identifier = reader_->getIdentifier())
        std::string_view(identifier).copy(text.data(), text.size());
    return text;
}

NtyManager::Member NtyManager::find(const std::string& title) {
    std::lock_guard guard(lock_);
    return findMember(title);
}

NtyManager::Member NtyManager::findMember(const std::string& title) {
    constexpr std::size_t kMaxTitleLength = 512;
    Member nearest;
    if (title.empty() || title.size() > kMaxTitleLength) return nearest;
    const auto look = [&](NtyManager& container) {
        unsigned index = 0;
        if (container.reader_->findSegmentByTitle(title.c_str(), &index) < 0) return false;
        const bool exact = container.reader_->getSegment(index)->title == title;
        if (exact || !nearest.owner) nearest = {container.shared_from_this(), index, exact};
        return exact;
    };
    for (const Patch& patch : patches_) {
        if (look(*patch)) return nearest;
    }
    look(*this);
    return nearest;
}

int NtyManager::findByTitile(const char* title, unsigned* index, std::shared_ptr<NtyManager>* owner) {
    if (state_ != READY) return FAILED;
    Member member = find(title);
    if (!member.owner) return FAILED;
    *index = member.index;
    *owner = std::move(member.owner);
    return 0;
}

std::vector<std::string> NtyManager::getMemberList() const {
    std::vector<std::string> titles;
    titles.reserve(reader_->getSegmentCount());
    for (unsigned i = 0; i < reader_->getSegmentCount(); ++i) {
        const std::string& title = reader_->getSegment(i)->title;
        if (!title.empty()) titles.push_back(title);
    }
    return titles;
}

std::vector<std::string> NtyManager::getMemberListAll() {
    std::vector<std::string> titles;
    {
        std::lock_guard guard(lock_);
        for (const Patch& patch : patches_) {
            const std::vector<std::string> ofPatch = patch->getMemberList();
            titles.insert(titles.end(), ofPatch.begin(), ofPatch.end());
        }
    }
    const std::vector<std::string> own = getMemberList();
    titles.insert(titles.end(), own.begin(), own.end());
    return titles;
}

int NtyManager::getCacheDescriptorByName(const std::string& name, std::shared_ptr<NtyCacheDescriptor>* out) {
    std::lock_guard guard(lock_);
    auto& descriptor = descriptors_[name];
    if (!descriptor) {
        const Member member = findMember(name);
        if (!member.owner) {
            descriptors_.erase(name);
            return MEMBER_NOT_IN_VOLUME;
        }
        descriptor = std::make_shared<NtyCacheDescriptor>(name, member.owner, member.index);
    }
    cacheManager_->registerDescriptor(descriptor);
    *out = descriptor;
    return 0;
}

int NtyManager::purgeCache(unsigned flags) {
    if ((flags & PURGE_RENEW_STAMP) && writeStamp() < 0) return FILE_NOT_OPENED;
    if (flags & PURGE_STAMP_ONLY) return 0;

    std::vector<std::string> names = getMemberListAll();
    {
        std::lock_guard guard(lock_);
        for (const auto& [name, descriptor] : descriptors_) names.push_back(name);
        cacheManager_->purge(names, flags);
        if (flags & PURGE_REGISTRATION) descriptors_.clear();
    }
    // Named storage may have cached the paths of the deleted files. Forget these paths.
    ResolvedNames::instance().forget(names);
    return 0;
}

void NtyManager::destroyVolume() {
    std::lock_guard patching(patchLock_);
    purgeCache(PURGE_FILES | PURGE_REGISTRATION);
    setState(CHANGING);
    std::vector<Patch> patches;
    {
        std::lock_guard guard(lock_);
        patches.swap(patches_);
    }
    for (const Patch& patch : patches) patch->removePatchFiles();
    destroyPhysicalVolume(container_.path().c_str());
}

}  // namespace tamselBase::util::GNP
