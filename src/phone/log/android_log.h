// The log of the phone and everything that runs on it. By default, warnings and errors are also written to
// stderr. Tests can read the latest lines.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

enum android_LogPriority {
    ANDROID_LOG_UNKNOWN = 0,
    ANDROID_LOG_DEFAULT,
    ANDROID_LOG_VERBOSE,
    ANDROID_LOG_DEBUG,
    ANDROID_LOG_INFO,
    ANDROID_LOG_WARN,
    ANDROID_LOG_ERROR,
    ANDROID_LOG_FATAL,
    ANDROID_LOG_SILENT,
};

// Writes a line to the log. May be called from any thread. Returns the number of characters written to
// stderr. A null tag or text counts as empty.
extern "C" int __android_log_write(int priority, const char* tag, const char* text);

namespace phone::log {

struct Line {
    int priority;
    std::string tag;
    std::string text;
};

constexpr std::size_t kMaxLines = 1000;

// Sets the lowest priority that is written to stderr.
void showFrom(int priority);

// Returns the latest lines, oldest first.
std::vector<Line> recentLines();
void forget();
bool contains(const std::string& part);

// Shorthands for `__android_log_write`, for the phone's own code.
void info(const char* tag, const std::string& text);
void warn(const char* tag, const std::string& text);
void error(const char* tag, const std::string& text);

}  // namespace phone::log
