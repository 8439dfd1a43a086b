// Format of the burst index (little-endian):
//
//     version
//     identifier, 36 characters
//     length of the records in bytes
//     Adler-32 of the unencrypted records
//     number of members
//     records, encrypted with the stream cipher; the key is the first 32 characters of the identifier
#include <bit>

#include "framework/core/container/nty_reader.h"
#include "framework/core/data/byte_order.h"
#include "framework/core/data/checksum.h"
#include "framework/core/data/md159.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Data {
namespace {

constexpr std::uint32_t kCurrentVersion = 2;
constexpr std::uint32_t kKeyLength = 32;
constexpr std::uint8_t kRecordMark = 0xCC;
constexpr std::size_t kMaxTitleLength = 511;

template <class T>
void append(util::VariableBuffer& out, T value) {
    appendNumber<std::endian::little>(out, value);
}

// True if the fields that are needed to read the member are present and valid.
bool isReadable(const NtyReader::SegmentInfo& segment) {
    return !segment.title.empty() && segment.title.size() <= kMaxTitleLength && segment.flags &&
           (segment.isPlain() || segment.cipherKind) && segment.padCount <= segment.storedSize;
}

}  // namespace

int NtyReader::SegmentInfo::createBinary(util::VariableBuffer& out) const {
    if (!isReadable(*this)) return kResultFailed;
    append(out, kRecordMark);
    append(out, static_cast<std::uint32_t>(title.size()));
    out.append(title.data(), title.size());
    for (const std::uint32_t word :
         {flags, cipherKind, index, dataOffset, storedSize, padCount, storedChecksum, plainChecksum,
          timeStamp, inflatedWords[0], inflatedWords[1], inflatedChecksum})
        append(out, word);
    return kResultOk;
}

bool NtyReader::SegmentInfo::loadBinary(std::span<const std::uint8_t>& bytes, std::uint32_t version) {
    LittleEndianReader reader(bytes);
    if (reader.take<std::uint8_t>() != kRecordMark) return false;
    const auto titleBytes = reader.takeBytes(reader.take<std::uint32_t>());
    title.assign(titleBytes.begin(), titleBytes.end());
    title.resize(std::min(title.find('\0'), title.size()));  // some writers include the null terminator
    for (std::uint32_t* const word : {&flags, &cipherKind, &index, &dataOffset, &storedSize, &padCount,
                                      &storedChecksum, &plainChecksum, &timeStamp})
        *word = reader.take<std::uint32_t>();
    if (version > 1)
        for (std::uint32_t* const word : {&inflatedWords[0], &inflatedWords[1], &inflatedChecksum})
            *word = reader.take<std::uint32_t>();
    bytes = reader.rest();
    return reader.ok() && isReadable(*this);
}

int NtyReader::loadNettyBurstIndex(const tagNTY_BURST_INDEX_IN& index) {
    if (!index.data || identifier_.size() != NTY_IDENTIFIER_LENGTH) return kResultFailed;
    LittleEndianReader header({index.data, index.length});
    const auto version = header.take<std::uint32_t>();
    const auto identifier = header.takeBytes(NTY_IDENTIFIER_LENGTH);
    const auto length = header.take<std::uint32_t>();
    const auto checksum = header.take<std::uint32_t>();
    const auto count = header.take<std::uint32_t>();
    const auto enciphered = header.takeBytes(length);
    if (!header.ok() || version < 1 || version > kCurrentVersion) return kResultFailed;
    if (!std::equal(identifier.begin(), identifier.end(), identifier_.begin())) return kResultFailed;

    const QV159::TamselKey key(identifier_.data(), kKeyLength, QV_MD159_KIND_BYTE_STREAM);
    std::vector<std::uint8_t> plain(length);
    QV_MD40_round_bytes(key.context, enciphered.data(), plain.data(), length);
    if (QV_adler32(0, plain.data(), length) != checksum) return kResultFailed;

    std::vector<SegmentInfo> segments;
    std::span<const std::uint8_t> records(plain);
    while (segments.size() < count) {
        SegmentInfo segment;
        if (!segment.loadBinary(records, version) || segment.index != segments.size()) return kResultFailed;
        segments.push_back(std::move(segment));
    }
    if (!records.empty()) return kResultFailed;  // there are more records than the header declares
    segments_.clear();
    titles_.clear();
    for (SegmentInfo& segment : segments) addSegment(std::move(segment));
    fromBurstIndex_ = true;
    return kResultOk;
}

int NtyReader::createNettyBurstIndex(util::VariableBuffer& out) const {
    if (identifier_.size() != NTY_IDENTIFIER_LENGTH) return kResultFailed;
    util::VariableBuffer records;
    for (const SegmentInfo& segment : segments_)
        if (segment.createBinary(records) != kResultOk) return kResultFailed;
    const auto length = static_cast<std::uint32_t>(records.size());

    out.clear();
    append(out, kCurrentVersion);
    out.append(identifier_.data(), NTY_IDENTIFIER_LENGTH);
    append(out, length);
    append(out, QV_adler32(0, records.data(), length));
    append(out, getSegmentCount());
    const QV159::TamselKey key(identifier_.data(), kKeyLength, QV_MD159_KIND_BYTE_STREAM);
    QV_MD40_round_bytes(key.context, records.data(), records.data(), length);
    out.append(records.data(), length);
    return kResultOk;
}

}  // namespace tamselBase::Data
