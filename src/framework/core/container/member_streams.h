// Streams over the stored bytes of one container member: a window (ClipStream) over a file of its own, or
// over a view of the one file that all members share while many of them are read in a row.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>

#include "framework/core/io/stream.h"
#include "framework/core/io/stream_pool.h"

namespace tamselBase::IO::Private {

class ClipStream : public Stream {
public:
    // Shows the bytes from start to end of the base, and closes the base with itself. The tail is stored
    // bytes at the end that do not count in the length. From the pool; close with QVCloseStream.
    static ClipStream* create(Stream* base, std::int64_t start, std::int64_t end, std::int64_t tail);

    using Stream::read;
    using Stream::write;
    // The tail can be read.
    std::int64_t read(void* buffer, std::uint32_t size, std::uint32_t count) override;
    // From the end, the tail counts. No bounds: reading outside gives nothing.
    std::int64_t seek(std::int64_t offset, tagSEEK_ORIGIN origin) override;
    std::int64_t getPosition() override { return position_; }
    std::int64_t getLength() override { return end_ - start_ - tail_; }
    int close() override;
    void dispose() override;

    // A shared base stays open when this stream closes.
    virtual void setSharedMode(bool shared) { shared_ = shared; }
    virtual bool isShared() { return shared_; }

    static StreamPool& pool();

private:
    ClipStream() : Stream(CAN_READ | CAN_SEEK) {}

    Stream* base_ = nullptr;
    std::int64_t start_ = 0;  // places in the base
    std::int64_t end_ = 0;
    std::int64_t position_ = 0;       // from start_
    std::int64_t basePosition_ = -1;  // -1: not known
    std::int64_t tail_ = 0;
    bool shared_ = false;
};

}  // namespace tamselBase::IO::Private

namespace tamselBase::Data {

// One open container file for any number of views on any threads.
class NtyObservFDS {
public:
    explicit NtyObservFDS(IO::StreamPointer file) : file_(std::move(file)) {}

    // Bytes read, 0 at the end, -1 on a failure.
    std::int64_t readAt(std::int64_t position, void* buffer, std::uint32_t length);
    std::int64_t getLength();

private:
    std::mutex lock_;  // guards the file and its position
    IO::StreamPointer file_;
    std::int64_t position_ = -1;  // -1: not known
};

// A view with a position of its own. It keeps the file open until it is closed.
class NtyInnnerFDS : public IO::Stream {
public:
    explicit NtyInnnerFDS(std::shared_ptr<NtyObservFDS> file)
        : Stream(CAN_READ | CAN_SEEK), file_(std::move(file)) {}

    using Stream::read;
    using Stream::write;
    std::int64_t read(void* buffer, std::uint32_t size, std::uint32_t count) override;
    std::int64_t seek(std::int64_t offset, IO::tagSEEK_ORIGIN origin) override;
    std::int64_t getPosition() override { return position_; }
    std::int64_t getLength() override { return file_ ? file_->getLength() : -1; }
    int close() override;

private:
    std::shared_ptr<NtyObservFDS> file_;
    std::int64_t position_ = 0;
};

}  // namespace tamselBase::Data
