#include "phone/device/records.h"

#include <algorithm>

namespace phone::device {

void Records::add(std::string kind, std::vector<std::string> values) {
    const std::lock_guard lock(mutex_);
    records_.push_back({std::move(kind), std::move(values)});
    if (records_.size() > kMaxRecords) records_.pop_front();
}

std::vector<Record> Records::all() const {
    const std::lock_guard lock(mutex_);
    return {records_.begin(), records_.end()};
}

std::vector<Record> Records::of(const std::string& kind) const {
    const std::lock_guard lock(mutex_);
    std::vector<Record> found;
    std::ranges::copy_if(records_, std::back_inserter(found),
                         [&](const Record& record) { return record.kind == kind; });
    return found;
}

std::optional<Record> Records::last(const std::string& kind) const {
    const std::lock_guard lock(mutex_);
    const auto found = std::find_if(records_.rbegin(), records_.rend(),
                                    [&](const Record& record) { return record.kind == kind; });
    return found == records_.rend() ? std::nullopt : std::optional(*found);
}

void Records::clear() {
    const std::lock_guard lock(mutex_);
    records_.clear();
}

}  // namespace phone::device
