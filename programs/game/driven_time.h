// The time of a driven game. It stands still between frames and goes one step with each: for the engine and
// all that is measured, for the phone's wall clock, and for the sound, which is rendered into memory. Made
// before the phone.
#pragma once

#include <chrono>
#include <functional>
#include <optional>

#include "engine/base/services.h"
#include "phone/audio/rendered_output.h"

namespace game {

class DrivenTime {
public:
    DrivenTime();
    ~DrivenTime();
    DrivenTime(const DrivenTime&) = delete;
    DrivenTime& operator=(const DrivenTime&) = delete;

    // Gives the game's other threads the time to finish, so that their results come in the same frame on a
    // quick and on a loaded machine. Work that lasts holds a game with such frames to the real pace and gives
    // false.
    bool awaitThreads(std::chrono::milliseconds frame = std::chrono::milliseconds(17));
    enum class Waiting {
        briefly,
        // For a run that must repeat itself frame by frame:
        toTheEnd,        // however loaded the machine is
        notForTheServer  // which holds its answers back meanwhile
    };
    void setWaiting(Waiting waiting) { waiting_ = waiting; }
    // One frame's time: of the clocks before the frame, of the sound after it.
    void moveClocks(double seconds);
    void renderSound(double seconds);
    // For who measures the frames: right around each, without the waiting and the sound.
    std::function<void()> beforeEachFrame, afterEachFrame;

    // Seconds since the epoch. No time passes by that.
    void setWallClock(double seconds);
    // The loudest moment of what sounded since the last call; 1 is full scale.
    float readPeakLevel();

private:
    void awaitBroker(std::chrono::milliseconds frame);

    engine::ManualClock clock_;
    double wallClock_;
    Waiting waiting_ = Waiting::briefly;
    bool threadsWereIdle_ = true, brokerWasIdle_ = true;
    phone::audio::RenderedOutput* sound_ = nullptr;  // the phone's; null on a machine that can't render it
    std::chrono::duration<double> renderedTime_{};
    float peakLevel_ = 0;
};

}  // namespace game
