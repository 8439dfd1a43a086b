// One port of the sound device with the file that is bound to it. The sound manager has seventeen.
// GL thread, but for `began` and `ended`, which the device tells from threads of its own.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

#include "framework/media/sound/media.h"

class SoundMedia {
public:
    using StreamType = tamselBase::Sound::tagQV_SOUND_STREAM_TYPE;
    // Milliseconds of the engine's clock.
    static std::int64_t now();

    explicit SoundMedia(int port) : port_(port) {}
    ~SoundMedia();

    // A file that is not found leaves the port as it was; one that can't be played leaves it unbound.
    bool bind(const std::string& name, float gain, bool loop,
              StreamType type = tamselBase::Sound::SOUND_STREAM_STREAMED);
    void unbind();
    // False when nothing is bound.
    bool play();
    // False when it has not begun yet: then it is stopped as soon as it does.
    bool stop();
    void setGain(float gain);  // cut to 0 to 1
    void setLoop(bool loop);

    int getPort() const { return port_; }
    bool isBound() const { return media_ != nullptr; }
    const std::string& getFileName() const { return fileName_; }
    float getGain() const { return gain_; }
    std::int64_t getLastPlayTime() const { return lastPlayTime_; }
    bool isStreamPlaying() const { return streamPlaying_; }

    // What the device tells of a stream.
    void began();
    void ended() { streamPlaying_ = false; }

private:
    const int port_;
    std::int64_t lastPlayTime_ = 0;
    std::atomic<bool> started_ = false, stopPending_ = false, streamPlaying_ = false;
    float gain_ = 0;
    std::string fileName_;
    std::unique_ptr<tamselBase::Sound::Media> media_;
};
