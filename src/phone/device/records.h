// A log of everything that the game asks the phone to do, such as reporting a screen to the analytics
// service, opening an address or showing a toast. Tests also use it to find out which screen the player is
// on.
#pragma once

#include <cstddef>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace phone::device {

// The kinds of records, each followed by its values:
//   screen name | event category action label value | user id
//   url address | store-page | review-page | update-check | toast text anchor time | clipboard text
//   vibrate a b | sleep allowed
//   touch enabled number | store request ... | web what id ... | push what | achievement id
//   game-service what | facebook what | movie what ... | twitter what | location what
struct Record {
    std::string kind;
    std::vector<std::string> values;

    bool operator==(const Record&) const = default;
};

class Records {
public:
    static constexpr std::size_t kMaxRecords = 10'000;

    void add(std::string kind, std::vector<std::string> values = {});
    std::vector<Record> all() const;
    std::vector<Record> of(const std::string& kind) const;
    // Returns the newest record of this kind, or nullopt.
    std::optional<Record> last(const std::string& kind) const;
    void clear();

private:
    mutable std::mutex mutex_;
    std::deque<Record> records_;  // guarded by mutex_
};

}  // namespace phone::device
