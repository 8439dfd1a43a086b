// Functions that keep reading until the requested data is complete. A single read from a stream may return
// fewer bytes than requested, even before the end.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/core/io/stream.h"
#include "framework/core/util/variable_buffer.h"

namespace tamselBase::IO {

// Reads until the buffer is full or the stream ends. Returns the number of bytes read, or -1 if the first
// read fails.
std::int64_t readFully(Stream& stream, void* buffer, std::uint32_t length);

// Reads a complete stream, which must be at its start and support getLength(). Returns nullopt if the stream
// is truncated, or if it is 2 GiB or larger.
std::optional<std::vector<std::uint8_t>> readAll(Stream& stream);

// Appends the rest of a stream to `out`. Returns false if reading fails.
bool appendRest(Stream& stream, util::VariableBuffer& out);

}  // namespace tamselBase::IO
