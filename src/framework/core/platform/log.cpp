#include "framework/core/platform/log.h"

#include <atomic>
#include <cstdio>

#include "phone/log/android_log.h"

namespace {

constexpr std::uint32_t kLibraryMark = 0x80000000;

std::atomic<std::uint32_t> logLevel{4};
std::atomic<std::uint32_t> libraryLogLevel{8 | kLibraryMark};
std::atomic<qv_independence_hook_t> g_zIndependenceHookProc{nullptr};

bool passes(int level) {
    return level >= 0 && level <= 7 && static_cast<std::uint32_t>(level) >= logLevel.load();
}

int priorityOf(int level) {
    constexpr int kPriorities[] = {ANDROID_LOG_DEFAULT, ANDROID_LOG_VERBOSE, ANDROID_LOG_VERBOSE,
                                   ANDROID_LOG_DEBUG,   ANDROID_LOG_INFO,    ANDROID_LOG_WARN,
                                   ANDROID_LOG_ERROR,   ANDROID_LOG_FATAL};
    return kPriorities[level];
}

}  // namespace

std::uint32_t QV_independence_get_log_level() {
    return logLevel;
}
std::uint32_t QV_independence_set_log_level(std::uint32_t level) {
    return logLevel = level;
}
std::uint32_t QV_independence_get_library_log_level() {
    return libraryLogLevel;
}
std::uint32_t QV_independence_set_library_log_level(std::uint32_t level) {
    return libraryLogLevel = level | kLibraryMark;
}

qv_independence_hook_t QV_independence_set_hook(qv_independence_hook_t hook) {
    return g_zIndependenceHookProc = hook;
}

int QV_independence_call_hook(int level, const char* tag, const char* text) {
    const auto hook = g_zIndependenceHookProc.load();
    return hook ? hook(level, tag, text) : 0;
}

namespace tamselBase {

void writeLogV(int level, const char* tag, const char* format, va_list arguments) {
    if (!passes(level)) return;
    char text[1024];
    if (std::vsnprintf(text, sizeof text, format, arguments) < 0) return;
    QV_independence_call_hook(level, tag, text);
    if (passes(level))
        __android_log_write(priorityOf(level), tag, text);  // the hook may have changed the level
}

void writeLog(int level, const char* tag, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    writeLogV(level, tag, format, arguments);
    va_end(arguments);
}

void ModuleLog::operator()(const char* format, ...) const {
    va_list arguments;
    va_start(arguments, format);
    writeLogV(level, tag, format, arguments);
    va_end(arguments);
}

}  // namespace tamselBase
