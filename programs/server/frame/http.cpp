#include "server/frame/http.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <utility>

namespace server {

namespace {

// Splits the text at the first separator. The second part is empty if there is no separator.
std::pair<std::string_view, std::string_view> splitAt(std::string_view text, char separator) {
    const std::size_t place = text.find(separator);
    return {text.substr(0, place), place == std::string_view::npos ? "" : text.substr(place + 1)};
}

std::string unescaped(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char* const digits = text.data() + i + 1;
        unsigned char byte = 0;
        const bool isEscape = text[i] == '%' && i + 2 < text.size() &&
                              std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        plain += isEscape ? char(byte) : text[i] == '+' ? ' ' : text[i];
        if (isEscape) i += 2;
    }
    return plain;
}

}  // namespace

void Request::setTarget(std::string_view pathAndQuery) {
    std::tie(path, query) = splitAt(pathAndQuery, '?');
}

std::string Request::header(std::string_view name) const {
    const auto lower = [](unsigned char character) { return std::tolower(character); };
    for (const auto& [key, value] : headers)
        if (std::ranges::equal(key, name, {}, lower, lower)) return value;
    return {};
}

std::map<std::string, std::string, std::less<>> fieldsOfQuery(std::string_view query) {
    std::map<std::string, std::string, std::less<>> fields;
    while (!query.empty()) {
        const auto [field, rest] = splitAt(query, '&');
        const auto [name, value] = splitAt(field, '=');
        fields[unescaped(name)] = unescaped(value);
        query = rest;
    }
    return fields;
}

HostAndPort::HostAndPort(std::string_view address, int defaultPort) : port(defaultPort) {
    constexpr std::string_view kSchemeEnd = "://";
    if (const std::size_t scheme = address.find(kSchemeEnd); scheme != std::string_view::npos)
        address.remove_prefix(scheme + kSchemeEnd.size());
    const auto [name, digits] = splitAt(splitAt(address, '/').first, ':');
    host = name;
    std::from_chars(digits.data(), digits.data() + digits.size(), port);
}

}  // namespace server
