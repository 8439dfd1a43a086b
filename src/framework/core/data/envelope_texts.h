// Helper functions that put a string into a QEF envelope and read it back.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct tagQV_MD159_CTX_T;

namespace tamselBase::Data {

// Both functions are thread-safe and return nullopt if `key` is null.
std::optional<std::string> sealEnvelope(const tagQV_MD159_CTX_T* key, std::string_view payload);
// Also returns nullopt if the envelope is invalid or was encrypted with another key.
std::optional<std::string> openEnvelope(const tagQV_MD159_CTX_T* key, std::string_view envelope);

}  // namespace tamselBase::Data
