// Where named storage has found resources, by name. It stands beside the archive pool because the pool makes
// it forget the members that a purge takes away. Safe on any thread.
#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tamselBase::util::GNP {

class ResolvedNames {
public:
    // Longer names and paths are cut.
    static constexpr std::size_t kMaxTextLength = 1021;

    static ResolvedNames& instance();

    std::optional<std::string> find(std::string_view name) const;

    // Counts what was forgotten. Ask before resolving a name and hand the answer to remember: a path that a
    // purge may have taken away in between is then not remembered.
    std::uint64_t invalidationCount() const;
    // A name that is known keeps its path.
    void remember(std::string_view name, std::string_view path, std::uint64_t invalidationCountBefore);

    void forget(std::string_view name);
    void forget(const std::vector<std::string>& names);
    void forgetAll();

private:
    mutable std::mutex lock_;  // guards both
    std::map<std::string, std::string, std::less<>> paths_;
    std::uint64_t invalidationCount_ = 0;
};

}  // namespace tamselBase::util::GNP
