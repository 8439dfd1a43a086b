#include "framework/core/io/buffered_reader.h"

#include <algorithm>
#include <cstring>

#include "framework/core/platform/result.h"

namespace tamselBase::IO {

int BufferedReader::attach(Stream* stream) {
    if (!stream) return resultFailed;
    m_stream = stream;
    m_offset = m_left = 0;
    return resultOk;
}

bool BufferedReader::fill() {
    if (m_left > 0) return true;
    const std::int64_t count =
        m_stream ? m_stream->read(m_buffer.data(), static_cast<std::uint32_t>(m_buffer.size())) : 0;
    m_offset = 0;
    m_left = count > 0 ? static_cast<std::size_t>(count) : 0;
    return m_left > 0;
}

int BufferedReader::read(char* buffer, int n) {
    if (!buffer || n < 1) return -1;
    int copied = 0;
    while (copied < n && fill()) {
        const auto piece = std::min<std::size_t>(m_left, static_cast<std::size_t>(n - copied));
        std::memcpy(buffer + copied, m_buffer.data() + m_offset, piece);
        m_offset += piece;
        m_left -= piece;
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
        const char c = m_buffer[m_offset++];
        --m_left;
        buffer[stored++] = c;
        ended = c == '\n';
    }
    buffer[stored] = '\0';
    if (complete) *complete = ended || m_left == 0;
    return stored;
}

}  // namespace tamselBase::IO
