#include "framework/core/archive/nty_manager.h"

#include <algorithm>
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
    : m_key(copyOf(key)), m_cacheManager(std::move(cacheManager)), m_id(0), m_container(path) {
    m_name = m_container.fileName();
}

NtyManager::NtyManager(const NtyManager& volume, const std::string& file, std::uint64_t patchId)
    : m_key(volume.m_key),
      m_cacheManager(volume.m_cacheManager),
      m_name(volume.m_name),
      m_id(patchId),
      m_container(file),
      m_privateFolder(volume.m_privateFolder) {}

std::shared_ptr<const NtyManager::TamselKey> NtyManager::key() const {
    return m_key ? m_key : NTYPOOL_GLOBAL_CONTEXT::self().defaultKey();
}

int NtyManager::attach() {
    const std::string& container = m_container.path();
    createSystemCacheFileName(container, &m_burstIndexFile, burstIndexExtension);
    createSystemCacheFileName(container, &m_stampFile, stampExtension);
    createSystemCacheFileName(container, &m_patchIndexFile, patchIndexExtension);
    if (openContainer(m_burstIndexFile.path()) < 0) return CONTAINER_NOT_OPENED;

    NtyPoolFSO folder;
    createSystemCacheFileName(container, &folder, privateFolderExtension);
    const bool isThere = isFolder(folder.path()) || QV_io_mkdir(folder.path().c_str());
    m_privateFolder.voiden((isThere ? folder.path() : m_cacheManager->folder()).c_str(), true);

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
        Data::NtyReader::fromFile(m_container.path().c_str(), &reader, hasIndex ? &index : nullptr);
    m_reader.reset(reader);
    if (code < 0) return code;
    // An index that can't be written only costs time at the next attach.
    saveBurstIndex(burstIndexFile, *m_reader, index.fromAssets);
    return 0;
}

int NtyManager::initCache() {
    const char* const identifier = m_reader->getIdentifier();
    if (!identifier) return 0;
    std::vector<std::uint8_t> stamp;
    const bool isCurrent =
        isRegularFile(m_stampFile.path()) && readWholeFile(m_stampFile.path(), &stamp) &&
        std::string_view(reinterpret_cast<const char*>(stamp.data()), stamp.size()) == identifier;
    return isCurrent ? 0 : writeStamp();
}

int NtyManager::writeStamp() {
    const char* const identifier = m_reader->getIdentifier();
    if (!identifier) return 0;
    return writeWholeFile(m_stampFile.path(),
                          {reinterpret_cast<const std::uint8_t*>(identifier), strlen(identifier)});
}

std::array<char, 36> NtyManager::identifier() const {
    std::array<char, 36> text{};
    if (const char* const identifier = m_reader->getIdentifier())
        strncpy(text.data(), identifier, text.size());
    return text;
}

NtyManager::Member NtyManager::find(const std::string& title) {
    std::lock_guard guard(m_lock);
    return findMember(title);
}

NtyManager::Member NtyManager::findMember(const std::string& title) {
    constexpr std::size_t longestTitle = 512;
    Member nearest;
    if (title.empty() || title.size() > longestTitle) return nearest;
    const auto look = [&](NtyManager& container) {
        unsigned index = 0;
        if (container.m_reader->findSegmentByTitle(title.c_str(), &index) < 0) return false;
        const bool exact = container.m_reader->getSegment(index)->title == title;
        if (exact || !nearest.owner) nearest = {container.shared_from_this(), index, exact};
        return exact;
    };
    for (const Patch& patch : m_patches) {
        if (look(*patch)) return nearest;
    }
    look(*this);
    return nearest;
}

int NtyManager::findByTitile(const char* title, unsigned* index, std::shared_ptr<NtyManager>* owner) {
    if (m_state != READY) return FAILED;
    Member member = find(title);
    if (!member.owner) return FAILED;
    *index = member.index;
    *owner = std::move(member.owner);
    return 0;
}

std::vector<std::string> NtyManager::getMemberList() const {
    std::vector<std::string> titles;
    titles.reserve(m_reader->getSegmentCount());
    for (unsigned i = 0; i < m_reader->getSegmentCount(); ++i) {
        const std::string& title = m_reader->getSegment(i)->title;
        if (!title.empty()) titles.push_back(title);
    }
    return titles;
}

std::vector<std::string> NtyManager::getMemberListAll() {
    std::vector<std::string> titles;
    {
        std::lock_guard guard(m_lock);
        for (const Patch& patch : m_patches) {
            const std::vector<std::string> ofPatch = patch->getMemberList();
            titles.insert(titles.end(), ofPatch.begin(), ofPatch.end());
        }
    }
    const std::vector<std::string> own = getMemberList();
    titles.insert(titles.end(), own.begin(), own.end());
    return titles;
}

int NtyManager::getCacheDescriptorByName(const std::string& name, std::shared_ptr<NtyCacheDescriptor>* out) {
    std::lock_guard guard(m_lock);
    auto& descriptor = m_descriptors[name];
    if (!descriptor) {
        const Member member = findMember(name);
        if (!member.owner) {
            m_descriptors.erase(name);
            return MEMBER_NOT_IN_VOLUME;
        }
        descriptor = std::make_shared<NtyCacheDescriptor>(name, member.owner, member.index);
    }
    m_cacheManager->enter(descriptor);
    *out = descriptor;
    return 0;
}

int NtyManager::purgeCache(unsigned flags) {
    if ((flags & PURGE_RENEW_STAMP) && writeStamp() < 0) return FILE_NOT_OPENED;
    if (flags & PURGE_STAMP_ONLY) return 0;

    std::vector<std::string> names = getMemberListAll();
    {
        std::lock_guard guard(m_lock);
        for (const auto& [name, descriptor] : m_descriptors) names.push_back(name);
        m_cacheManager->purge(names, flags);
        if (flags & PURGE_REGISTRATION) m_descriptors.clear();
    }
    // Also when only files went: named storage may remember their paths.
    ResolvedNames::instance().forget(names);
    return 0;
}

void NtyManager::destroyVolume() {
    purgeCache(PURGE_FILES | PURGE_REGISTRATION);
    setState(CHANGING);
    std::vector<Patch> patches;
    {
        std::lock_guard guard(m_lock);
        patches.swap(m_patches);
    }
    for (const Patch& patch : patches) patch->removePatchFiles();
    destroyPhysicalVolume(m_container.path().c_str());
}

}  // namespace tamselBase::util::GNP
