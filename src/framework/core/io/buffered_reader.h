// Reads a text line by line from any stream.
// Offered by the library; this game does not call it.
#pragma once

#include <array>
#include <cstddef>

#include "framework/core/io/stream.h"

namespace tamselBase::IO {

class BufferedReader {
public:
    // The stream stays the caller's. 0, or 0x80000000 for null.
    int attach(Stream* stream);

    // Bytes copied, 0 at the end, -1 for a null buffer or n < 1.
    int read(char* buffer, int n);
    // One line with its "\n" and a closing zero; gives the number of characters. A line that needs more
    // than n - 1 characters comes in several calls: complete is false until its last piece.
    int readLine(char* buffer, int n, bool* complete);

private:
    bool fill();

    Stream* stream_ = nullptr;
    std::array<char, 4096> buffer_;
    std::size_t offset_ = 0;
    std::size_t left_ = 0;
};

}  // namespace tamselBase::IO
