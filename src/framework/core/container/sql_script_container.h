// A parser that splits an SQL script into single statements. A blank line ends a statement, and lines that
// start with "--" are comments.
// Part of the library, but not used by this game.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tamselBase::Database {

class QVDatabaseContainer {
public:
    bool addString(const char* text);
    bool addFile(const char* path);
    void clear() { statements_.clear(); }

    // Returns the statements in script order. Comment lines are removed.
    const std::vector<std::string>& statements() const { return statements_; }

    bool parse(const char* text, std::int64_t length);

private:
    std::vector<std::string> statements_;
};

}  // namespace tamselBase::Database
