// One port of the sound device: a player of the phone with the medium that is bound to it. Knows what the
// game asked for (gain, loop, pause, silence) and turns the player's events into those of the device.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "framework/media/sound/device.h"
#include "phone/audio/audio.h"

namespace tamselBase::Sound::android {

class Playback {
public:
    // Called with no lock held.
    using EventCallback = void (*)(void* context, Playback* playback,
                                   SoundDeviceEvent::tagDEVICE_EVENT event);

    explicit Playback(int port) : port_(port) {}
    ~Playback() { dispose(); }
    Playback(const Playback&) = delete;
    Playback& operator=(const Playback&) = delete;

    // Null for none. Before init.
    void setEventListener(EventCallback callback, void* context);
    // 1, or 0 when the phone can't play the source. A PCM source takes its blocks from the medium.
    int init(Media* media, const phone::audio::Source& source);
    // Waits for an event that is being told just now; none comes afterwards.
    void dispose();

    // 1 for success, as the next ones. Starts again what plays, goes on with what was paused.
    int play();
    int stop();
    int pause();
    int setLoop(bool loop);
    // Goes to that place of a file, in milliseconds from its start. PCM has no places: 0.
    int shishKebab(float milliseconds);
    // The gain before.
    float setGain(float gain);
    float getGain() const;

    // True pauses what plays just now, false lets just that go on.
    void mute(bool suspended);
    void enterSilentMode() { setSilent(true); }
    void leaveSilentMode() { setSilent(false); }

    bool isReady() const;  // a medium is bound
    bool isPlaying() const;
    int getPlaybackId() const { return port_; }

private:
    using Lock = std::unique_lock<std::mutex>;
    using Samples = std::span<const std::int16_t>;

    void PlayCallback();         // the file's data is over; output's thread, as the next
    void BufferQueueCallback();  // a block of PCM has sounded
    // Gives up the lock and tells the listener.
    void invivo(Lock& lock, SoundDeviceEvent::tagDEVICE_EVENT event);
    void setSilent(bool silent);

    // With the lock held.
    bool isStartingOrPlaying() const;
    bool hasEnded() const;
    void halt();
    bool enqueue();
    Samples nextBlock();

    const int port_;
    mutable std::mutex mutex_;  // guards all below
    std::unique_ptr<phone::audio::Player> player_;
    Media* media_ = nullptr;
    EventCallback callback_ = nullptr;
    void* context_ = nullptr;
    float gain_ = 1;
    bool silent_ = false;
    bool paused_ = false;     // by us; else a paused player has come to its end
    bool suspended_ = false;  // paused until the app comes back
    bool starting_ = false;   // told of, and about to play
    unsigned startCount_ = 0;

    // Files.
    bool loop_ = false;
    bool loopSetWhilePlaying_ = false;  // switched on while it played

    // PCM.
    std::optional<phone::audio::PcmSource> pcm_;  // what the player takes; nothing for files
    bool rewind_ = false;                         // the medium isn't at its start
    std::size_t queuedBlocks_ = 0;                // blocks waiting or sounding
    int passes_ = 0;                              // of a buffered medium
    Samples waitingBlock_;                        // a block that found no room
    std::vector<std::int16_t> converted_;
};

// Millibels for a gain of 0 to 1: half the gain is a tenth of the power. Silent up to 0.1.
int levelOfGain(float gain);

}  // namespace tamselBase::Sound::android
