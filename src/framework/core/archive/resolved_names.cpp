#include "framework/core/archive/resolved_names.h"

namespace tamselBase::util::GNP {

ResolvedNames& ResolvedNames::instance() {
    static auto* const names = new ResolvedNames;
    return *names;
}

std::optional<std::string> ResolvedNames::find(std::string_view name) const {
    std::lock_guard guard(m_lock);
    const auto found = m_paths.find(name.substr(0, longestText));
    if (found == m_paths.end()) return std::nullopt;
    return found->second;
}

std::uint64_t ResolvedNames::forgettings() const {
    std::lock_guard guard(m_lock);
    return m_forgettings;
}

void ResolvedNames::remember(std::string_view name, std::string_view path, std::uint64_t forgettingsBefore) {
    std::lock_guard guard(m_lock);
    if (forgettingsBefore == m_forgettings) {
        m_paths.try_emplace(std::string(name.substr(0, longestText)), path.substr(0, longestText));
    }
}

void ResolvedNames::forget(std::string_view name) {
    forget(std::vector{std::string(name)});
}

void ResolvedNames::forget(const std::vector<std::string>& names) {
    std::lock_guard guard(m_lock);
    ++m_forgettings;
    if (m_paths.empty()) return;
    for (const std::string& name : names) m_paths.erase(name.substr(0, longestText));
}

void ResolvedNames::forgetAll() {
    std::lock_guard guard(m_lock);
    ++m_forgettings;
    m_paths.clear();
}

}  // namespace tamselBase::util::GNP
