#include "framework/core/archive/nty_cache_descriptor.h"

#include "framework/core/archive/nty_cache_manager.h"
#include "framework/core/archive/nty_manager.h"
#include "framework/core/archive/pool_files.h"
#include "framework/core/archive/pool_results.h"
#include "framework/core/archive/qv_file_decoder.h"
#include "framework/core/container/nty_reader.h"
#include "framework/core/data/checksum.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

NtyCacheDescriptor::NtyCacheDescriptor(std::string name, const std::shared_ptr<NtyManager>& owner,
                                       unsigned index)
    : m_name(std::move(name)), m_owner(owner), m_index(index) {
    owner->cacheManager().createDiskCacheFileName(m_name.c_str(), &m_file);
}

bool NtyCacheDescriptor::isSameMember(const NtyCacheDescriptor& other) const {
    return m_index == other.m_index && !m_owner.owner_before(other.m_owner) &&
           !other.m_owner.owner_before(m_owner);
}

int NtyCacheDescriptor::validate() {
    std::lock_guard guard(m_fileLock);
    return validateFile();
}

int NtyCacheDescriptor::createFileCache() {
    std::lock_guard guard(m_fileLock);
    return extractFile();
}

int NtyCacheDescriptor::requireFile() {
    std::lock_guard guard(m_fileLock);
    return validateFile() == 0 ? 0 : extractFile();
}

int NtyCacheDescriptor::validateFile() {
    qv_io_stat_t stat;
    if (!m_file.isSet() || !QV_io_exists(m_file.path().c_str())) return FAILED;
    if (m_validated) return 0;
    const std::shared_ptr<NtyManager> owner = m_owner.lock();
    if (!owner) return VOLUME_NOT_READY;
    if (!QV_io_stat(m_file.path().c_str(), &stat)) {
        m_file.unlink();
        return FILE_NOT_FOUND;
    }

    const Data::NtyReader::SegmentInfo& member = *owner->reader().getSegment(m_index);
    const std::uint32_t checksum = member.contentChecksum();
    // Without a checksum the length must do; that of inflated content is written nowhere.
    m_validated = checksum ? QV_crc_from_file(m_file.path().c_str(), QV_adler32) == checksum
                           : member.isCompressed() || stat.size == member.plainLength();
    if (m_validated) return 0;
    m_file.unlink();
    return EXTRACTED_FILE_DAMAGED;
}

int NtyCacheDescriptor::extractFile() {
    m_validated = false;
    const std::shared_ptr<NtyManager> owner = m_owner.lock();
    if (!owner) return NtyCacheManager::SUPERSEDED;
    if (!m_file.isSet()) return FAILED;
    const std::string spare = owner->cacheManager().spareFile();
    const int code =
        QVFileDecoder::extractToFile(owner->key().get(), &owner->reader(), spare.c_str(), m_index);
    return code < 0 ? code : owner->cacheManager().adopt(*this, spare);
}

}  // namespace tamselBase::util::GNP
