// One text into or out of a QEF envelope, for all who need nothing else of it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct tagQV_MD159_CTX_T;

namespace tamselBase::Data {

// Both give nothing without a key. Any thread.
std::optional<std::string> sealEnvelope(const tagQV_MD159_CTX_T* key, std::string_view payload);
// Nothing for bytes that are no envelope, or one under another key.
std::optional<std::string> openEnvelope(const tagQV_MD159_CTX_T* key, std::string_view envelope);

}  // namespace tamselBase::Data
