// Why a database operation failed. Operations hand a new one to the caller, who deletes it.
#pragma once

#include <string>

namespace hmdb {

class HMError {
public:
    HMError(int code, std::string message) : code_(code), message_(std::move(message)) {}

    // SQLite's result code, or -1 for what the layer itself refused.
    int getCode() const { return code_; }
    const std::string& getMessage() const { return message_; }

private:
    int code_;
    std::string message_;
};

}  // namespace hmdb
