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
    std::int64_t getPosition() override { return m_position; }
    std::int64_t getLength() override { return m_end - m_start - m_tail; }
    int close() override;
    void dispose() override;

    // A shared base stays open when this stream closes.
    virtual void setSharedMode(bool shared) { m_shared = shared; }
    virtual bool isShared() { return m_shared; }

    static StreamPool& pool();

private:
    ClipStream() : Stream(CAN_READ | CAN_SEEK) {}

    Stream* m_base = nullptr;
    std::int64_t m_start = 0;  // places in the base
    std::int64_t m_end = 0;
    std::int64_t m_position = 0;   // from m_start
    std::int64_t m_baseIsAt = -1;  // -1: not known
    std::int64_t m_tail = 0;
    bool m_shared = false;
};

}  // namespace tamselBase::IO::Private

namespace tamselBase::Data {

// One open container file for any number of views on any threads.
class NtyObservFDS {
public:
    explicit NtyObservFDS(IO::StreamPointer file) : m_file(std::move(file)) {}

    // Bytes read, 0 at the end, -1 on a failure.
    std::int64_t readAt(std::int64_t position, void* buffer, std::uint32_t length);
    std::int64_t getLength();

private:
    std::mutex m_lock;  // guards the file and its position
    IO::StreamPointer m_file;
    std::int64_t m_position = -1;  // -1: not known
};

// A view with a position of its own. It keeps the file open until it is closed.
class NtyInnnerFDS : public IO::Stream {
public:
    explicit NtyInnnerFDS(std::shared_ptr<NtyObservFDS> file)
        : Stream(CAN_READ | CAN_SEEK), m_file(std::move(file)) {}

    using Stream::read;
    using Stream::write;
    std::int64_t read(void* buffer, std::uint32_t size, std::uint32_t count) override;
    std::int64_t seek(std::int64_t offset, IO::tagSEEK_ORIGIN origin) override;
    std::int64_t getPosition() override { return m_position; }
    std::int64_t getLength() override { return m_file ? m_file->getLength() : -1; }
    int close() override;

private:
    std::shared_ptr<NtyObservFDS> m_file;
    std::int64_t m_position = 0;
};

}  // namespace tamselBase::Data
