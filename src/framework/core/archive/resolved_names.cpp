#include "framework/core/archive/resolved_names.h"

namespace tamselBase::util::GNP {

ResolvedNames& ResolvedNames::instance() {
    static auto* const names = new ResolvedNames;
    return *names;
}

std::optional<std::string> ResolvedNames::find(std::string_view name) const {
    std::lock_guard guard(lock_);
    const auto found = paths_.find(name.substr(0, kMaxTextLength));
    if (found == paths_.end()) return std::nullopt;
    return found->second;
}

std::uint64_t ResolvedNames::invalidationCount() const {
    std::lock_guard guard(lock_);
    return invalidationCount_;
}

void ResolvedNames::remember(std::string_view name, std::string_view path,
                             std::uint64_t invalidationCountBefore) {
    std::lock_guard guard(lock_);
    if (invalidationCountBefore == invalidationCount_) {
        paths_.try_emplace(std::string(name.substr(0, kMaxTextLength)), path.substr(0, kMaxTextLength));
    }
}

void ResolvedNames::forget(std::string_view name) {
    forget(std::vector{std::string(name)});
}

void ResolvedNames::forget(const std::vector<std::string>& names) {
    std::lock_guard guard(lock_);
    ++invalidationCount_;
    if (paths_.empty()) return;
    for (const std::string& name : names) paths_.erase(name.substr(0, kMaxTextLength));
}

void ResolvedNames::forgetAll() {
    std::lock_guard guard(lock_);
    ++invalidationCount_;
    paths_.clear();
}

}  // namespace tamselBase::util::GNP
