// The switches that the developer tools share, and their stopwatch. GL thread.
#pragma once

#include <array>
#include <chrono>
#include <string>

#include "client/base/format_text.h"

class ZQLabelTTF;

struct DebugData {
    enum class Inspiration { Off, New, LevelUp, Improvised, Master };

    std::array<bool, 3> triggers{};  // hold for one frame
    bool timingLog = false;          // an AutoTimeInspection shows its result
    bool easierInspiration = false;
    Inspiration fixedInspiration = Inspiration::Off;
};

DebugData* gGetDebugData();
// All off.
void gInitDebugData();

// A line that slides in from the left with its top at y, stays, and leaves to the right. The caller adds it.
ZQLabelTTF* gSetFlowMessage(const std::string& text, float y, float inSeconds, float holdSeconds,
                            float outSeconds);

// Times its own life:  const AutoTimeInspection timing("load %s", name);
class AutoTimeInspection {
public:
    template <class... Arguments>
    explicit AutoTimeInspection(const std::string& format, const Arguments&... arguments)
        : name_(formatText(format, arguments...)) {}
    ~AutoTimeInspection();
    AutoTimeInspection(const AutoTimeInspection&) = delete;
    AutoTimeInspection& operator=(const AutoTimeInspection&) = delete;

private:
    std::string name_;
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};
