// Keeps sounds that were opened before ready to start: effects decoded in memory, of music and voices what
// its head tells. Files are read on a thread of its own, so that the GL thread waits for the disk only when
// it plays one too soon. File streams let it read; the device asks it how to play.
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
    // Tells a file from another one that took its place.
    struct Identity {
        std::uint64_t device, node, size;
        std::int64_t changed;  // nanoseconds
        bool operator==(const Identity&) const = default;
    };
    enum class State { unread, head, decoded, unplayable };

    std::string path;
    Identity identity;
    bool whole = false;  // wanted: all of it, not just the head

    std::atomic<State> state = State::unread;
    // Written before the state leaves unread, never changed afterwards.
    int rate = 0;                       // Hz
    std::vector<std::int16_t> samples;  // left and right interleaved
};

class SoundPreloader {
public:
    // What stays after its last medium is gone.
    static constexpr std::size_t kMaxKeptBytes = 32 << 20;
    // Longer ones are played from the file: about 48 seconds.
    static constexpr std::size_t kMaxSamples = 4 << 20;

    static SoundPreloader& instance();

    // Has the file read if it is new or was changed. The sound stays at least as long as the result. Null
    // when there is no such file.
    std::shared_ptr<PreloadedSound> preload(const std::string& path, bool whole);

    // The way to play the file that costs the caller least.
    phone::audio::Source source(const std::string& path);

    // Until everything asked for so far is read. For tests and measurements.
    void wait();

private:
    SoundPreloader() = default;
    void run(const std::stop_token& stop);
    void markUsed(const std::shared_ptr<PreloadedSound>& sound);

    std::mutex mutex_;  // guards all but the thread
    std::condition_variable_any changed_;
    std::map<std::string, std::weak_ptr<PreloadedSound>> sounds_;
    std::list<std::shared_ptr<PreloadedSound>> recentlyUsed_;  // used last first
    std::deque<std::shared_ptr<PreloadedSound>> unread_;
    bool reading_ = false;
    std::jthread thread_;  // made with the first sound; last, because it uses the others
};

}  // namespace tamselBase::Sound
