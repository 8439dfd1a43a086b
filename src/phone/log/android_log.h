// The phone's log: a line for each call. Everything above writes through it; warnings and errors come to the
// error stream, and tests read the last lines back.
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

// Any thread. Gives the number of characters that came to the error stream; a null tag or text counts as
// empty.
extern "C" int __android_log_write(int priority, const char* tag, const char* text);

namespace phone::log {

struct Line {
    int priority;
    std::string tag;
    std::string text;
};

constexpr std::size_t kMaxLines = 1000;

// Lines of this priority and above come to the error stream from now on.
void showFrom(int priority);

// The last lines, oldest first.
std::vector<Line> recentLines();
void forget();
bool contains(const std::string& part);

// Shorthands of the phone's own rooms.
void info(const char* tag, const std::string& text);
void warn(const char* tag, const std::string& text);
void error(const char* tag, const std::string& text);

}  // namespace phone::log
