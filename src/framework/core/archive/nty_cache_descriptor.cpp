#include "framework/core/archive/nty_cache_descriptor.h"

#include "framework/core/archive/nty_cache_manager.h"
#include "framework/core/archive/nty_manager.h"
#include "framework/core/archive/pool_results.h"
#include "framework/core/archive/qv_file_decoder.h"
#include "framework/core/container/nty_reader.h"
#include "framework/core/data/checksum.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

NtyCacheDescriptor::NtyCacheDescriptor(std::string name, const std::shared_ptr<NtyManager>& owner,
                                       unsigned index)
    : name_(std::move(name)),
      owner_(owner),
      index_(index),
      isExact_(owner->reader().getSegment(index)->title == name_) {
    owner->cacheManager().createDiskCacheFileName(name_.c_str(), &file_);
}

bool NtyCacheDescriptor::isSameMember(const NtyCacheDescriptor& other) const {
    return index_ == other.index_ && !owner_.owner_before(other.owner_) && !other.owner_.owner_before(owner_);
}

int NtyCacheDescriptor::validate() {
    std::lock_guard guard(fileLock_);
    return validateFile();
}

int NtyCacheDescriptor::createFileCache() {
    std::lock_guard guard(fileLock_);
    return extractFile();
}

int NtyCacheDescriptor::requireFile() {
    std::lock_guard guard(fileLock_);
    return validateFile() == 0 ? 0 : extractFile();
}

int NtyCacheDescriptor::validateFile() {
    qv_io_stat_t stat;
    if (!file_.isSet() || !QV_io_exists(file_.path().c_str())) return FAILED;
    if (validated_) return 0;
    const std::shared_ptr<NtyManager> owner = owner_.lock();
    if (!owner) return VOLUME_NOT_READY;
    if (!QV_io_stat(file_.path().c_str(), &stat)) {
        file_.unlink();
        return FILE_NOT_FOUND;
    }

    const Data::NtyReader::SegmentInfo& member = *owner->reader().getSegment(index_);
    const std::uint32_t checksum = member.contentChecksum();
    // If there is no checksum, compare the length instead. The content length of compressed members isn't
    // recorded, so accept their files unchecked.
    validated_ = checksum ? QV_crc_from_file(file_.path().c_str(), QV_adler32) == checksum
                          : member.isCompressed() || stat.size == member.plainLength();
    if (validated_) return 0;
    file_.unlink();
    return EXTRACTED_FILE_DAMAGED;
}

int NtyCacheDescriptor::extractFile() {
    validated_ = false;
    const std::shared_ptr<NtyManager> owner = owner_.lock();
    if (!owner) return NtyCacheManager::SUPERSEDED;
    if (!file_.isSet()) return FAILED;
    const std::string spare = owner->cacheManager().temporaryPath();
    const int code =
        QVFileDecoder::extractToFile(owner->key().get(), &owner->reader(), spare.c_str(), index_);
    return code < 0 ? code : owner->cacheManager().moveIntoCache(*this, spare);
}

}  // namespace tamselBase::util::GNP
