// One port of the sound player: a port of the device with the sound that it holds, its gain and loop, and a
// lock that keeps others from taking it.
// Offered by the library; this game does not call it.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "framework/media/sound/device.h"
#include "framework/media/sound/qx_media.h"

namespace tamselApp::sound {

// GL thread, but for notifySoundDeviceEvent and getStatus. Results: 1, or 0 for a failure.
class QXPort {
public:
    enum Status { EMPTY = 0, BOUND = 1, BEGAN = 2, ENDED = 3 };

    explicit QXPort(int number) : number_(number) {}
    ~QXPort();
    QXPort(const QXPort&) = delete;
    QXPort& operator=(const QXPort&) = delete;

    // As new; not while it is locked.
    int initialize();

    // Lets go of what it held, also when it then can't play the new one. Not while it is locked.
    int bind(QXMedia* media);
    int unbind();
    // Goes on after a pause; start again with stop and play.
    int play();
    int stop();
    int setGain(float gain);  // clamped to 0 to 1
    float getGain() const { return gain_; }
    int setLoop(bool loop);
    bool getLoop() const { return loop_; }

    // Only a port that holds a sound can be locked.
    int lock();
    int lockOnTime(long long milliseconds);
    int unlock();
    bool isLocked();
    void updateLockStatus();

    QXMedia* getBindMedia() const { return media_.get(); }
    bool hasSound(const std::string& name) const { return media_ && media_->equalsFileName(name); }
    int getPortNo() const { return number_; }
    std::int64_t playTime() const { return playTime_; }  // milliseconds
    std::uint64_t lastPlayNumber() const {
        return lastPlayNumber_;
    }  // grows with every play of any port; 0 = never
    Status getStatus() const { return status_; }

    void notifySoundDeviceEvent(tamselBase::Sound::SoundDeviceEvent::tagDEVICE_EVENT event);

private:
    struct TimedLock {
        std::int64_t start, duration;  // milliseconds
    };

    const int number_;
    MediaRef media_;
    bool locked_ = false;
    std::optional<TimedLock> timedLock_;
    std::int64_t playTime_ = 0;
    std::uint64_t lastPlayNumber_ = 0;
    float gain_ = 1;
    bool loop_ = false;
    std::atomic<Status> status_ = EMPTY;
};

}  // namespace tamselApp::sound
