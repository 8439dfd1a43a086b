#include "phone/log/android_log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <deque>
#include <mutex>

namespace phone::log {

namespace {

struct LineBuffer {
    std::mutex mutex;
    std::deque<Line> lines;  // guarded by mutex
};

std::atomic<int> lowestShown{ANDROID_LOG_WARN};

// Returns the buffer of recent lines. It is never destroyed, because threads may still write to the log
// during shutdown.
LineBuffer& lineBuffer() {
    static LineBuffer& instance = *new LineBuffer;
    return instance;
}

}  // namespace

void showFrom(int priority) {
    lowestShown = priority;
}

std::vector<Line> recentLines() {
    LineBuffer& all = lineBuffer();
    const std::lock_guard lock(all.mutex);
    return {all.lines.begin(), all.lines.end()};
}

void forget() {
    LineBuffer& all = lineBuffer();
    const std::lock_guard lock(all.mutex);
    all.lines.clear();
}

bool contains(const std::string& part) {
    LineBuffer& all = lineBuffer();
    const std::lock_guard lock(all.mutex);
    return std::ranges::any_of(all.lines,
                               [&](const Line& line) { return line.text.find(part) != std::string::npos; });
}

void info(const char* tag, const std::string& text) {
    __android_log_write(ANDROID_LOG_INFO, tag, text.c_str());
}

void warn(const char* tag, const std::string& text) {
    __android_log_write(ANDROID_LOG_WARN, tag, text.c_str());
}

void error(const char* tag, const std::string& text) {
    __android_log_write(ANDROID_LOG_ERROR, tag, text.c_str());
}

}  // namespace phone::log

int __android_log_write(int priority, const char* tag, const char* text) {
    using namespace phone::log;
    static constexpr char kLetters[] = "??VDIWEFS";
    const char letter = priority >= 0 && priority <= ANDROID_LOG_SILENT ? kLetters[priority] : '?';
    Line line{priority, tag ? tag : "", text ? text : ""};

    int written = 0;
    if (priority >= lowestShown)
        written = std::fprintf(stderr, "%c/%s: %s\n", letter, line.tag.c_str(), line.text.c_str());

    LineBuffer& all = lineBuffer();
    const std::lock_guard lock(all.mutex);
    all.lines.push_back(std::move(line));
    if (all.lines.size() > kMaxLines) all.lines.pop_front();
    return written;
}
