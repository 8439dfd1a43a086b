// The framework's log. Every module has its own log function in one line:
//
//     constexpr tamselBase::ModuleLog log{"Artillery", 7};
//     log("thread_create failed!");
//
// Levels 0 to 7; only those at or above the framework's level appear (default 4, 8 silences everything).
#pragma once

#include <cstdarg>
#include <cstdint>

// Offered every message that passes the level, before it is written. Text: at most 1023 characters.
using qv_independence_hook_t = int (*)(int level, const char* tag, const char* text);

std::uint32_t QV_independence_get_log_level();
std::uint32_t QV_independence_set_log_level(std::uint32_t level);
// The library's own level is kept with bit 31 set.
std::uint32_t QV_independence_get_library_log_level();
std::uint32_t QV_independence_set_library_log_level(std::uint32_t level);
qv_independence_hook_t QV_independence_set_hook(qv_independence_hook_t hook);
// The hook's result, 0 when none is installed.
int QV_independence_call_hook(int level, const char* tag, const char* text);

namespace tamselBase {

void writeLog(int level, const char* tag, const char* format, ...) __attribute__((format(printf, 3, 4)));
void writeLogV(int level, const char* tag, const char* format, va_list arguments)
    __attribute__((format(printf, 3, 0)));

struct ModuleLog {
    const char* tag;
    int level;

    void operator()(const char* format, ...) const __attribute__((format(printf, 2, 3)));
};

}  // namespace tamselBase
