// An error that describes why a database operation failed. The caller has to delete it.
#pragma once

#include <string>

namespace hmdb {

class HMError {
public:
    HMError(int code, std::string message) : code_(code), message_(std::move(message)) {}

    // Returns SQLite's result code, or -1 if the statement failed before it ran.
    int getCode() const { return code_; }
    const std::string& getMessage() const { return message_; }

private:
    int code_;
    std::string message_;
};

}  // namespace hmdb
