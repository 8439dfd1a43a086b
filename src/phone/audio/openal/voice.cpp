#include "phone/audio/openal/voice.h"

#include <AL/alext.h>
#include <algorithm>
#include <utility>

namespace phone::audio {

namespace {

constexpr int kBuffersAhead = 4;
constexpr int kBuffersPerSecond = 20;

}  // namespace

Voice::Voice(std::unique_ptr<Decoder> decoder, Events events)
    : decoder_(std::move(decoder)), rate_(decoder_->rate()), channels_(2), events_(std::move(events)) {}

Voice::Voice(PcmSource format, Events events)
    : rate_(format.rate), channels_(format.channels), events_(std::move(events)) {}

void Voice::setState(PlayState state) {
    const std::lock_guard lock(mutex_);
    if (state == PlayState::stopped) {
        wanted_.position = 0;
        if (!decoder_) {
            wanted_.blocks.clear();
            wanted_.clear = true;
            outstanding_ = 0;
        }
    }
    wanted_.state = state;
}

PlayState Voice::state() const {
    const std::lock_guard lock(mutex_);
    return wanted_.state;
}

void Voice::setPosition(std::chrono::milliseconds fromStart) {
    const std::lock_guard lock(mutex_);
    wanted_.position = std::max<std::int64_t>(fromStart.count(), 0) * rate_ / 1000;
}

void Voice::setLoop(bool loop) {
    const std::lock_guard lock(mutex_);
    wanted_.loop = loop;
}

void Voice::setLevel(int millibels) {
    const std::lock_guard lock(mutex_);
    wanted_.gain = amplitude(millibels);
}

void Voice::setMuted(bool muted) {
    const std::lock_guard lock(mutex_);
    wanted_.muted = muted;
}

bool Voice::muted() const {
    const std::lock_guard lock(mutex_);
    return wanted_.muted;
}

bool Voice::enqueue(std::span<const std::int16_t> block) {
    const std::lock_guard lock(mutex_);
    if (decoder_ || outstanding_ >= kMaxPcmBlocks) return false;
    ++outstanding_;
    Block& stereo = wanted_.blocks.emplace_back();
    if (channels_ == 2) {
        stereo.assign(block.begin(), block.end());
    } else {
        for (const std::int16_t sample : block) stereo.insert(stereo.end(), 2, sample);
    }
    return true;
}

void Voice::clearQueue() {
    const std::lock_guard lock(mutex_);
    wanted_.blocks.clear();
    wanted_.clear = true;
    outstanding_ = 0;
}

void Voice::close() {
    std::unique_lock lock(mutex_);
    wanted_.closed = true;
    told_.wait(lock, [&] { return telling_ == std::thread::id() || telling_ == std::this_thread::get_id(); });
}

void Voice::tell(const std::function<void()>& event) {
    if (!event) return;
    {
        const std::lock_guard lock(mutex_);
        if (wanted_.closed) return;
        telling_ = std::this_thread::get_id();
    }
    event();
    {
        const std::lock_guard lock(mutex_);
        telling_ = {};
    }
    told_.notify_all();
}

bool Voice::step() {
    if (!source_) {
        alGenSources(1, &source_);
        free_.resize(kBuffersAhead);
        alGenBuffers(kBuffersAhead, free_.data());
        // At the listener, and each channel to its own loudspeaker: levels come out as they went in.
        alSourcei(source_, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcei(source_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    }

    PlayState state;
    bool loop;
    float gain;
    std::optional<std::int64_t> position;
    bool clear;
    {
        const std::lock_guard lock(mutex_);
        if (wanted_.closed) return false;
        state = wanted_.state;
        loop = wanted_.loop;
        gain = wanted_.muted ? 0 : wanted_.gain;
        position = std::exchange(wanted_.position, std::nullopt);
        clear = std::exchange(wanted_.clear, false);
    }

    if (clear || (position && decoder_)) empty();
    if (position && decoder_) {
        decoder_->seek(*position);
        dataOver_ = atSeam_ = false;
    }
    if (gain != gain_) alSourcef(source_, AL_GAIN, gain_ = gain);

    // Read before the finished buffers are taken away: a source that stops later still holds some.
    ALint sounding = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &sounding);
    collectFinished();

    // The data went on behind the seam before the loop was switched off.
    if (!queued_.empty() && queued_.front().afterSeam) {
        if (loop) {
            queued_.front().afterSeam = false;
        } else {
            empty();
            dataOver_ = true;
        }
    }
    if (decoder_)
        fillFromFile(loop);
    else
        fillFromBlocks();

    if (state != PlayState::playing) {
        if (sounding == AL_PLAYING) alSourcePause(source_);
        // Buffers that wait at a stopped source count as played.
        if (sounding == AL_STOPPED) alSourceRewind(source_);
    } else if (!queued_.empty()) {
        if (sounding != AL_PLAYING) alSourcePlay(source_);
    } else if (dataOver_) {
        bool ended = false;
        {
            const std::lock_guard lock(mutex_);
            // Someone may have stopped it or sent it elsewhere in this moment.
            ended = wanted_.state == PlayState::playing && !wanted_.position;
            if (ended) wanted_.state = PlayState::paused;
        }
        if (ended) tell(events_.ended);
    }
    return true;
}

void Voice::empty() {
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);
    for (const Queued& entry : queued_) free_.push_back(entry.buffer);
    queued_.clear();
}

void Voice::collectFinished() {
    ALint finished = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &finished);
    for (; finished > 0 && !queued_.empty(); --finished) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(source_, 1, &buffer);
        queued_.pop_front();
        free_.push_back(buffer);
        if (!decoder_) {
            {
                const std::lock_guard lock(mutex_);
                if (wanted_.clear) continue;
                --outstanding_;
            }
            tell(events_.blockFinished);
        }
    }
}

void Voice::fillFromFile(bool loop) {
    if (free_.empty() || (dataOver_ && !loop)) return;
    Block block(static_cast<std::size_t>(rate_ / kBuffersPerSecond) * 2);
    while (!free_.empty()) {
        if (dataOver_) {
            if (!loop) return;
            decoder_->seek(0);
            dataOver_ = false;
            atSeam_ = true;
        }
        const std::size_t frames = decoder_->read(block);
        if (frames == 0) {
            dataOver_ = true;
            if (atSeam_)  // a whole pass without sound: it would never end
                return;
            continue;
        }
        queue({block.begin(), block.begin() + static_cast<std::ptrdiff_t>(frames * 2)},
              std::exchange(atSeam_, false));
    }
}

void Voice::fillFromBlocks() {
    while (!free_.empty()) {
        Block block;
        {
            const std::lock_guard lock(mutex_);
            if (wanted_.clear || wanted_.blocks.empty()) return;
            block = std::move(wanted_.blocks.front());
            wanted_.blocks.pop_front();
        }
        queue(block, false);
    }
}

void Voice::queue(const Block& block, bool afterSeam) {
    const ALuint buffer = free_.back();
    free_.pop_back();
    alBufferData(buffer, AL_FORMAT_STEREO16, block.data(),
                 static_cast<ALsizei>(block.size() * sizeof(std::int16_t)), rate_);
    alSourceQueueBuffers(source_, 1, &buffer);
    queued_.push_back({buffer, afterSeam});
}

void Voice::release() {
    if (!source_) return;
    empty();
    alDeleteSources(1, &source_);
    alDeleteBuffers(static_cast<ALsizei>(free_.size()), free_.data());
    source_ = 0;
}

}  // namespace phone::audio
