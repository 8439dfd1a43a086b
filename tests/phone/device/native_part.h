// A stand-in for the game's native part: it notes every callback, and tests can hook in.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

struct NativePart {
    std::mutex mutex;
    std::vector<std::string> calls;  // guarded by mutex while other threads call

    std::function<bool(const std::string& url)> shouldRefuse;  // a page
    void add(std::string call) {
        const std::lock_guard lock(mutex);
        calls.push_back(std::move(call));
    }
    std::vector<std::string> take() {
        const std::lock_guard lock(mutex);
        return std::exchange(calls, {});
    }
};
extern NativePart native;
