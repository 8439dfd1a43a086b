// A stream may give fewer bytes than it was asked for before its end. These ask again, for whoever needs a
// whole block or a whole file.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/core/io/stream.h"
#include "framework/core/util/variable_buffer.h"

namespace tamselBase::IO {

// Until the buffer is full or nothing more comes: the number of bytes, -1 when a failure left none.
std::int64_t readFully(Stream& stream, void* buffer, std::uint32_t length);

// Of a stream that stands at its start and knows its length. Nothing when it gives less than that, and for
// 2 GiB or more.
std::optional<std::vector<std::uint8_t>> readAll(Stream& stream);

// From where any stream stands to its end. False when a read failed.
bool appendRest(Stream& stream, util::VariableBuffer& out);

}  // namespace tamselBase::IO
