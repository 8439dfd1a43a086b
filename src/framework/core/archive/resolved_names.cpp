#include "framework/core/archive/resolved_names.h"

namespace tamselBase::util::GNP {

ResolvedNames& ResolvedNames::instance() {
    static auto* const names = new ResolvedNames;
    return *names;
}

std::optional<std::string> ResolvedNames::find(std::string_view name) const {
    std::lock_guard guard(lock_);
    const auto found = paths_.find(name.substr(0, kLongestText));
    if (found == paths_.end()) return std::nullopt;
    return found->second;
}

std::uint64_t ResolvedNames::forgettings() const {
    std::lock_guard guard(lock_);
    return forgettings_;
}

void ResolvedNames::remember(std::string_view name, std::string_view path, std::uint64_t forgettingsBefore) {
    std::lock_guard guard(lock_);
    if (forgettingsBefore == forgettings_) {
        paths_.try_emplace(std::string(name.substr(0, kLongestText)), path.substr(0, kLongestText));
    }
}

void ResolvedNames::forget(std::string_view name) {
    forget(std::vector{std::string(name)});
}

void ResolvedNames::forget(const std::vector<std::string>& names) {
    std::lock_guard guard(lock_);
    ++forgettings_;
    if (paths_.empty()) return;
    for (const std::string& name : names) paths_.erase(name.substr(0, kLongestText));
}

void ResolvedNames::forgetAll() {
    std::lock_guard guard(lock_);
    ++forgettings_;
    paths_.clear();
}

}  // namespace tamselBase::util::GNP
