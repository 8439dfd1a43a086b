#include "framework/core/container/sql_script_container.h"

#include <algorithm>
#include <string_view>

#include "framework/core/io/file_stream.h"
#include "framework/core/io/path.h"
#include "framework/core/io/stream_reading.h"

namespace tamselBase::Database {

bool QVDatabaseContainer::addString(const char* text) {
    return text && parse(text, static_cast<std::int64_t>(std::string_view(text).size()));
}

bool QVDatabaseContainer::addFile(const char* path) {
    std::string file;
    if (!path || !IO::Path::lookupPathName(file, path)) return false;
    const IO::StreamPointer stream(IO::File::open(file.c_str(), IO::FILE_MODE_READ));
    const auto script = stream ? IO::readAll(*stream) : std::nullopt;
    return script && !script->empty() &&
           parse(reinterpret_cast<const char*>(script->data()), std::ssize(*script));
}

bool QVDatabaseContainer::parse(const char* text, std::int64_t length) {
    std::string_view script(text, static_cast<std::size_t>(std::max<std::int64_t>(0, length)));
    script = script.substr(0, script.find('\0'));

    std::string statement;
    const auto finish = [&] {
        if (!statement.empty()) statements_.push_back(std::move(statement));
        statement.clear();
    };
    while (!script.empty()) {
        const std::size_t lineEnd = script.find('\n');
        const std::string_view line = script.substr(0, lineEnd == script.npos ? lineEnd : lineEnd + 1);
        script.remove_prefix(line.size());
        if (line.starts_with("--")) continue;
        const bool isBlank = line == "\n" || line == "\r\n";
        if (isBlank && statement.empty()) continue;
        statement += line;
        if (isBlank) finish();
    }
    finish();
    return true;
}

}  // namespace tamselBase::Database
