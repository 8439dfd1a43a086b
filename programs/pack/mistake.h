// The exception that pack throws if a source file contains an error.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace pack {

// The message has the form "file:line: reason" once the location is known.
struct Mistake : std::runtime_error {
    using std::runtime_error::runtime_error;
};

inline std::string inQuotes(std::string_view word) {
    return std::string(1, '"').append(word).append(1, '"');
}

}  // namespace pack
