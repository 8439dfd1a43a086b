// Why a database operation failed. Operations hand a new one to the caller, who deletes it.
#pragma once

#include <string>

namespace hmdb {

class HMError {
public:
    HMError(int code, std::string message) : m_code(code), m_message(std::move(message)) {}

    // SQLite's result code, or -1 for what the layer itself refused.
    int getCode() const { return m_code; }
    const std::string& getMessage() const { return m_message; }

private:
    int m_code;
    std::string m_message;
};

}  // namespace hmdb
