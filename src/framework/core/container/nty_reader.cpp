#include "framework/core/container/nty_reader.h"

#include <algorithm>
#include <cstring>

#include "framework/core/container/nty_directories.h"
#include "framework/core/data/byte_order.h"
#include "framework/core/io/file_stream.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Data {
namespace {

constexpr std::size_t kMaxPathLength = 1021;
constexpr std::size_t kMaxSearchedTitleLength = 512;

}  // namespace

int NtyReader::fromFile(const char* path, NtyReader** out, const tagNTY_BURST_INDEX_IN* index) {
    *out = nullptr;
    auto reader = std::make_unique<NtyReader>();
    if (!reader->open(path, index)) return kResultFailed;
    *out = reader.release();
    return kResultOk;
}

int NtyReader::checkNtyFileHeader(const char* path) {
    const IO::StreamPointer file(path ? IO::File::open(path, IO::FILE_MODE_READ) : nullptr);
    std::uint8_t header[8];
    if (!file || file->read(header, sizeof header) != sizeof header) return HEADER_UNREADABLE;
    BigEndianReader reader(header);
    if (reader.take<std::uint16_t>() != NTY_BYTE_ORDER) return WRONG_BYTE_ORDER;
    return reader.take<std::uint16_t>() == NTY_MAGIC ? kResultOk : WRONG_MAGIC;
}

bool NtyReader::open(const char* path, const tagNTY_BURST_INDEX_IN* index) {
    dispose();
    const IO::StreamPointer file(path ? IO::File::open(path, IO::FILE_MODE_READ) : nullptr);
    if (!file || !openStream(file.get(), index)) return false;
    stream_ = nullptr;
    path_.assign(path, std::min(std::strlen(path), kMaxPathLength));
    return true;
}

bool NtyReader::openStream(IO::Stream* stream, const tagNTY_BURST_INDEX_IN* index) {
    dispose();
    if (!stream || !readMembers(*stream, index)) {
        dispose();
        return false;
    }
    stream_ = stream;
    return true;
}

bool NtyReader::readMembers(IO::Stream& stream, const tagNTY_BURST_INDEX_IN* index) {
    NtyDirectories directories(stream);
    const auto first = directories.readHeader();
    if (!first) return false;
    for (std::uint32_t offset = *first;;) {
        NtyDirectories::Member member;
        if (!directories.readMember(offset, member)) return false;
        if (identifier_.empty()) identifier_ = member.identifier;
        member.segment.index = getSegmentCount();
        addSegment(std::move(member.segment));
        offset = member.nextDirectory;
        if (!offset) return true;
        // The first directory contains the container's identifier. If the burst index has the same
        // identifier, the other directories don't have to be read.
        if (index && segments_.size() == 1 && loadNettyBurstIndex(*index) == kResultOk) return true;
    }
}

void NtyReader::addSegment(SegmentInfo segment) {
    if (!segment.title.empty()) titles_[segment.title] = segment.index;
    segments_.push_back(std::move(segment));
}

void NtyReader::dispose() {
    stream_ = nullptr;
    path_.clear();
    identifier_.clear();
    fromBurstIndex_ = false;
    segments_.clear();
    titles_.clear();
    closeSharedDescriptor();
}

int NtyReader::findSegmentByTitle(const char* title, unsigned* index) const {
    *index = static_cast<unsigned>(-1);
    if (!title || std::strlen(title) > kMaxSearchedTitleLength) return kResultFailed;
    // Find the longest title that is a prefix of `text`. The best candidate is the last title that isn't
    // greater than `text`. If the candidate isn't a prefix, truncate `text` to the part that it shares with
    // the candidate and search again, because no match can be longer than that.
    for (std::string_view text(title); !text.empty();) {
        auto found = titles_.upper_bound(text);
        if (found == titles_.begin()) return kResultFailed;
        --found;
        if (text.starts_with(found->first)) {
            *index = found->second;
            return kResultOk;
        }
        const auto shared = std::mismatch(text.begin(), text.end(), found->first.begin(), found->first.end());
        text = text.substr(0, static_cast<std::size_t>(shared.first - text.begin()));
    }
    return kResultFailed;
}

int NtyReader::getStream(IO::Stream** out, unsigned index, unsigned flags) const {
    *out = nullptr;
    const SegmentInfo* const segment = getSegment(index);
    if (!segment) return NO_SUCH_MEMBER;

    IO::Stream* base = nullptr;
    const bool usesReaderStream = path_.empty();  // true if the reader was opened with openStream
    if (usesReaderStream) {
        base = stream_;
    } else if ((flags & OWN_FILE) || ((flags & SHARED_FILE_IF_OPEN) && !shared_)) {
        base = IO::File::open(path_.c_str(), IO::FILE_MODE_READ);
    } else if (shared_) {
        base = new NtyInnnerFDS(shared_);
    }
    if (!base) return NO_FILE;

    const std::int64_t start = segment->dataOffset;
    auto* const clip = IO::Private::ClipStream::create(base, start, start + segment->storedSize,
                                                       flags & LENGTH_WITH_PADS ? 0 : segment->padCount);
    clip->setSharedMode(usesReaderStream);
    *out = clip;
    return kResultOk;
}

int NtyReader::openSharedDescriptor() {
    if (shared_) return kResultOk;
    IO::StreamPointer file(path_.empty() ? nullptr : IO::File::open(path_.c_str(), IO::FILE_MODE_READ));
    if (!file) return NO_FILE;
    shared_ = std::make_shared<NtyObservFDS>(std::move(file));
    return kResultOk;
}

int NtyReader::closeSharedDescriptor() {
    shared_.reset();
    return kResultOk;
}

}  // namespace tamselBase::Data
