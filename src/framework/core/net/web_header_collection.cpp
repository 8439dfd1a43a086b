#include "framework/core/net/web_header_collection.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string_view>

namespace tamselBase::Net {

namespace {

constexpr std::size_t longestHeaderLine = 8191;

bool isBlank(char c) {
    return static_cast<unsigned char>(c) <= 0x20;
}

}  // namespace

void WebHeaderCollection::dispose() {
    m_entries._clear();
}

int WebHeaderCollection::set(const char* key, const char* value) {
    m_entries._add(key ? key : "", value ? value : "");
    return 1;
}

WebHeaderCollection::iterator WebHeaderCollection::get(const char* key) const {
    return std::find_if(elementsBegin(), elementsEnd(),
                        [key](const auto& entry) { return entry.first == key; });
}

bool WebHeaderCollection::containsKey(const char* key) const {
    return m_entries.containsKey(key);
}

std::string WebHeaderCollection::getString(const char* key, const char* fallback) const {
    if (const auto* entry = m_entries._find(key)) return entry->second;
    return fallback ? fallback : "";
}

int WebHeaderCollection::getInt(const char* key, int fallback) const {
    constexpr std::int64_t lowest = std::numeric_limits<int>::min();
    constexpr std::int64_t highest = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp(getInt64(key, fallback), lowest, highest));
}

std::int64_t WebHeaderCollection::getInt64(const char* key, std::int64_t fallback) const {
    const auto* entry = m_entries._find(key);
    return entry ? std::strtoll(entry->second.c_str(), nullptr, 10) : fallback;
}

void WebHeaderCollection::getCombinedString(std::string& out) const {
    const char* separator = "";
    for (const auto& [name, value] : m_entries) {
        out.append(separator).append(name).append("=").append(value);
        separator = "&";
    }
}

void WebHeaderCollection::storeCombinedHttpHeader(const char* line) {
    std::string_view text = std::string_view(line).substr(0, longestHeaderLine);
    while (text.size() > 1 && isBlank(text.back())) text.remove_suffix(1);
    const auto colon = text.find(':');
    if (colon == std::string_view::npos) return;

    std::string_view value = text.substr(colon + 1);
    while (!value.empty() && isBlank(value.front())) value.remove_prefix(1);
    set(std::string(text.substr(0, colon)).c_str(), std::string(value).c_str());
}

unsigned WebHeaderCollection::count() const {
    return static_cast<unsigned>(m_entries.getCount());
}

WebHeaderCollection::iterator WebHeaderCollection::elementsBegin() const {
    return m_entries.begin();
}

WebHeaderCollection::iterator WebHeaderCollection::elementsEnd() const {
    return m_entries.end();
}

}  // namespace tamselBase::Net
