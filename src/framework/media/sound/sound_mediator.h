// Music over time: fades it in and out, and plays an opening once before the music that loops. A new fade
// takes over from the one before, at the gain reached so far; fades and openings leave each other alone. GL
// thread.
// Offered by the library; this game does not call it.
#pragma once

#include <string>

#include "framework/media/worker/scheduler.h"

namespace tamselApp::sound {

class QXSoundMediator : public util::IQXScheduleEventListener {
public:
    static QXSoundMediator& instance();

    // The sequence that does it.
    util::QXScheduler* fadeOutBGM(float targetGain, float seconds, bool unbindAtEnd);
    // Null when the music can't be played.
    util::QXScheduler* fadeInBGM(const std::string& name, float targetGain, float seconds, bool unbindAtEnd);
    util::QXScheduler* sequentialPlayBGM(const std::string& first, float firstGain, const std::string& second,
                                         float secondGain);

    void endedScheduler(util::QXScheduler* scheduler) override;

private:
    QXSoundMediator() = default;

    util::QXScheduler* sequence_ = nullptr;  // both as long as they run
    util::QXScheduler* fade_ = nullptr;
};

}  // namespace tamselApp::sound
