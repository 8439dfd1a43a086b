// What pack throws when a source is wrong.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace pack {

// What is wrong, as "file:line: reason" once somebody knows the place.
struct Mistake : std::runtime_error {
    using std::runtime_error::runtime_error;
};

inline std::string inQuotes(std::string_view word) {
    return std::string(1, '"').append(word).append(1, '"');
}

}  // namespace pack
