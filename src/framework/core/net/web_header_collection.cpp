#include "framework/core/net/web_header_collection.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string_view>

namespace tamselBase::Net {

namespace {

constexpr std::size_t kMaxHeaderLineLength = 8191;

bool isBlank(char c) {
    return static_cast<unsigned char>(c) <= 0x20;
}

}  // namespace

void WebHeaderCollection::dispose() {
    entries_._clear();
}

int WebHeaderCollection::set(const char* key, const char* value) {
    entries_._add(key ? key : "", value ? value : "");
    return 1;
}

WebHeaderCollection::iterator WebHeaderCollection::get(const char* key) const {
    return std::find_if(elementsBegin(), elementsEnd(),
                        [key](const auto& entry) { return entry.first == key; });
}

bool WebHeaderCollection::containsKey(const char* key) const {
    return entries_.containsKey(key);
}

std::string WebHeaderCollection::getString(const char* key, const char* fallback) const {
    if (const auto* entry = entries_._find(key)) return entry->second;
    return fallback ? fallback : "";
}

int WebHeaderCollection::getInt(const char* key, int fallback) const {
    constexpr std::int64_t kLowest = std::numeric_limits<int>::min();
    constexpr std::int64_t kHighest = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp(getInt64(key, fallback), kLowest, kHighest));
}

std::int64_t WebHeaderCollection::getInt64(const char* key, std::int64_t fallback) const {
    const auto* entry = entries_._find(key);
    return entry ? std::strtoll(entry->second.c_str(), nullptr, 10) : fallback;
}

void WebHeaderCollection::getCombinedString(std::string& out) const {
    const char* separator = "";
    for (const auto& [name, value] : entries_) {
        out.append(separator).append(name).append("=").append(value);
        separator = "&";
    }
}

void WebHeaderCollection::storeCombinedHttpHeader(const char* line) {
    std::string_view text = std::string_view(line).substr(0, kMaxHeaderLineLength);
    while (text.size() > 1 && isBlank(text.back())) text.remove_suffix(1);
    const auto colon = text.find(':');
    if (colon == std::string_view::npos) return;

    std::string_view value = text.substr(colon + 1);
    while (!value.empty() && isBlank(value.front())) value.remove_prefix(1);
    set(std::string(text.substr(0, colon)).c_str(), std::string(value).c_str());
}

unsigned WebHeaderCollection::count() const {
    return static_cast<unsigned>(entries_.getCount());
}

WebHeaderCollection::iterator WebHeaderCollection::elementsBegin() const {
    return entries_.begin();
}

WebHeaderCollection::iterator WebHeaderCollection::elementsEnd() const {
    return entries_.end();
}

}  // namespace tamselBase::Net
