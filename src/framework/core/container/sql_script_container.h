// Splits an SQL script into statements that the database layer can run one by one: a blank line ends a
// statement, a line that begins with "--" is a comment.
// Offered by the library; this game does not call it.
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

    // In the order of the script, as they stand there without the comment lines.
    const std::vector<std::string>& statements() const { return statements_; }

    bool parse(const char* text, std::int64_t length);

private:
    std::vector<std::string> statements_;
};

}  // namespace tamselBase::Database
