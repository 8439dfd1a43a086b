#include "framework/core/io/buffered_reader.h"

#include <algorithm>
#include <cstring>

#include "framework/core/platform/result.h"

namespace tamselBase::IO {

int BufferedReader::attach(Stream* stream) {
    if (!stream) return kResultFailed;
    stream_ = stream;
    offset_ = left_ = 0;
    return kResultOk;
}

bool BufferedReader::fill() {
    if (left_ > 0) return true;
    const std::int64_t count =
        stream_ ? stream_->read(buffer_.data(), static_cast<std::uint32_t>(buffer_.size())) : 0;
    offset_ = 0;
    left_ = count > 0 ? static_cast<std::size_t>(count) : 0;
    return left_ > 0;
}

int BufferedReader::read(char* buffer, int n) {
    if (!buffer || n < 1) return -1;
    int copied = 0;
    while (copied < n && fill()) {
        const auto piece = std::min<std::size_t>(left_, static_cast<std::size_t>(n - copied));
        std::memcpy(buffer + copied, buffer_.data() + offset_, piece);
        offset_ += piece;
        left_ -= piece;
        copied += static_cast<int>(piece);
    }
    return copied;
}

int BufferedReader::readLine(char* buffer, int n, bool* complete) {
    if (!buffer || n < 1) return -1;
    int stored = 0;
    bool ended = false;
    while (!ended && fill()) {
        if (stored == n - 1) break;
        const char c = buffer_[offset_++];
        --left_;
        buffer[stored++] = c;
        ended = c == '\n';
    }
    buffer[stored] = '\0';
    if (complete) *complete = ended || left_ == 0;
    return stored;
}

}  // namespace tamselBase::IO
