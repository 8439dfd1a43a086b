// A preloader that reads sounds on a separate thread, so that they start without delay. Effects are decoded
// into memory. For music and voices, only the header is read.
//
// File streams (file_sound_stream.h) start the preloading. The sound device then calls `source` to play the
// preloaded data.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "phone/audio/audio.h"

namespace tamselBase::Sound {

struct PreloadedSound {
    // Identifies the version of a file, so that a replaced file is read again.
    struct Identity {
        std::uint64_t device, node, size;
        std::int64_t changed;  // modification time in nanoseconds
        bool operator==(const Identity&) const = default;
    };
    enum class State { unread, head, decoded, unplayable };

    std::string path;
    Identity identity;
    bool whole = false;  // true to decode the entire sound, false to read only its header

    std::atomic<State> state = State::unread;
    // The fields below are set while `state` is `unread`, and never change afterwards.
    int rate = 0;                       // in Hz
    std::vector<std::int16_t> samples;  // interleaved stereo
};

class SoundPreloader {
public:
    // Memory limit in bytes for the cache of recently used sounds.
    static constexpr std::size_t kMaxKeptBytes = 32 << 20;
    // Maximum number of samples of a sound that is kept in memory (about 48 seconds). Longer sounds are
    // played from the file.
    static constexpr std::size_t kMaxSamples = 4 << 20;

    static SoundPreloader& instance();

    // Starts reading the file if it is new or has changed. Returns null if the file doesn't exist. Hold on to
    // the result to keep the sound in memory.
    std::shared_ptr<PreloadedSound> preload(const std::string& path, bool whole);

    // Returns the preloaded sound if it is available, otherwise the file itself.
    phone::audio::Source source(const std::string& path);

    // Waits until all requested files have been read. For tests and benchmarks.
    void wait();

private:
    SoundPreloader() = default;
    void run(const std::stop_token& stop);
    void markUsed(const std::shared_ptr<PreloadedSound>& sound);

    std::mutex mutex_;  // guards all fields except thread_
    std::condition_variable_any changed_;
    std::map<std::string, std::weak_ptr<PreloadedSound>> sounds_;
    std::list<std::shared_ptr<PreloadedSound>> recentlyUsed_;  // most recently used first
    std::deque<std::shared_ptr<PreloadedSound>> unread_;
    bool reading_ = false;
    // Started with the first sound. Declared last, so that it stops before the other fields are destroyed.
    std::jthread thread_;
};

}  // namespace tamselBase::Sound
