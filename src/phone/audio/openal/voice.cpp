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
        requested_.position = 0;
        if (!decoder_) {
            requested_.blocks.clear();
            requested_.clear = true;
            outstanding_ = 0;
        }
    }
    requested_.state = state;
}

PlayState Voice::state() const {
    const std::lock_guard lock(mutex_);
    return requested_.state;
}

void Voice::setPosition(std::chrono::milliseconds fromStart) {
    const std::lock_guard lock(mutex_);
    requested_.position = std::max<std::int64_t>(fromStart.count(), 0) * rate_ / 1000;
}

void Voice::setLoop(bool loop) {
    const std::lock_guard lock(mutex_);
    requested_.loop = loop;
}

void Voice::setLevel(int millibels) {
    const std::lock_guard lock(mutex_);
    requested_.gain = amplitude(millibels);
}

void Voice::setMuted(bool muted) {
    const std::lock_guard lock(mutex_);
    requested_.muted = muted;
}

bool Voice::muted() const {
    const std::lock_guard lock(mutex_);
    return requested_.muted;
}

bool Voice::enqueue(std::span<const std::int16_t> block) {
    const std::lock_guard lock(mutex_);
    if (decoder_ || outstanding_ >= kMaxPcmBlocks) return false;
    ++outstanding_;
    Block& stereo = requested_.blocks.emplace_back();
    if (channels_ == 2) {
        stereo.assign(block.begin(), block.end());
    } else {
        for (const std::int16_t sample : block) stereo.insert(stereo.end(), 2, sample);
    }
    return true;
}

void Voice::clearQueue() {
    const std::lock_guard lock(mutex_);
    requested_.blocks.clear();
    requested_.clear = true;
    outstanding_ = 0;
}

void Voice::close() {
    std::unique_lock lock(mutex_);
    requested_.closed = true;
    callbackDone_.wait(lock, [&] {
        return callbackThread_ == std::thread::id() || callbackThread_ == std::this_thread::get_id();
    });
}

void Voice::runCallback(const std::function<void()>& event) {
    if (!event) return;
    {
        const std::lock_guard lock(mutex_);
        if (requested_.closed) return;
        callbackThread_ = std::this_thread::get_id();
    }
    event();
    {
        const std::lock_guard lock(mutex_);
        callbackThread_ = {};
    }
    callbackDone_.notify_all();
}

bool Voice::step() {
    if (!source_) {
        alGenSources(1, &source_);
        freeBuffers_.resize(kBuffersAhead);
        alGenBuffers(kBuffersAhead, freeBuffers_.data());
        // Turns off 3D positioning: each channel goes straight to its own speaker at its original level.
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
        if (requested_.closed) return false;
        state = requested_.state;
        loop = requested_.loop;
        gain = requested_.muted ? 0 : requested_.gain;
        position = std::exchange(requested_.position, std::nullopt);
        clear = std::exchange(requested_.clear, false);
    }

    if (clear || (position && decoder_)) empty();
    if (position && decoder_) {
        decoder_->seek(*position);
        endOfData_ = atSeam_ = false;
    }
    if (gain != gain_) alSourcef(source_, AL_GAIN, gain_ = gain);

    // Read the state before collecting the finished buffers. In the opposite order, the source could stop in
    // between with played buffers still in its queue, and restarting it would play them again.
    ALint sourceState = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &sourceState);
    collectFinished();

    // Looping may have been switched off after the next repetition was queued. If so, the sound ends here.
    if (!queuedBuffers_.empty() && queuedBuffers_.front().afterSeam) {
        if (loop) {
            queuedBuffers_.front().afterSeam = false;
        } else {
            empty();
            endOfData_ = true;
        }
    }
    if (decoder_)
        fillFromFile(loop);
    else
        fillFromBlocks();

    if (state != PlayState::playing) {
        if (sourceState == AL_PLAYING) alSourcePause(source_);
        // OpenAL marks all queued buffers of a stopped source as played, so rewind the source.
        if (sourceState == AL_STOPPED) alSourceRewind(source_);
    } else if (!queuedBuffers_.empty()) {
        if (sourceState != AL_PLAYING) alSourcePlay(source_);
    } else if (endOfData_) {
        bool ended = false;
        {
            const std::lock_guard lock(mutex_);
            // Another thread may have stopped or repositioned the player in the meantime.
            ended = requested_.state == PlayState::playing && !requested_.position;
            if (ended) requested_.state = PlayState::paused;
        }
        if (ended) runCallback(events_.ended);
    }
    return true;
}

void Voice::empty() {
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);
    for (const QueuedBuffer& entry : queuedBuffers_) freeBuffers_.push_back(entry.buffer);
    queuedBuffers_.clear();
}

void Voice::collectFinished() {
    ALint finished = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &finished);
    for (; finished > 0 && !queuedBuffers_.empty(); --finished) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(source_, 1, &buffer);
        queuedBuffers_.pop_front();
        freeBuffers_.push_back(buffer);
        if (!decoder_) {
            {
                const std::lock_guard lock(mutex_);
                if (requested_.clear) continue;
                --outstanding_;
            }
            runCallback(events_.blockFinished);
        }
    }
}

void Voice::fillFromFile(bool loop) {
    if (freeBuffers_.empty() || (endOfData_ && !loop)) return;
    Block block(static_cast<std::size_t>(rate_ / kBuffersPerSecond) * 2);
    while (!freeBuffers_.empty()) {
        if (endOfData_) {
            if (!loop) return;
            decoder_->seek(0);
            endOfData_ = false;
            atSeam_ = true;
        }
        const std::size_t frames = decoder_->read(block);
        if (frames == 0) {
            endOfData_ = true;
            if (atSeam_)  // there are no samples at all, so this would loop forever
                return;
            continue;
        }
        queue({block.begin(), block.begin() + static_cast<std::ptrdiff_t>(frames * 2)},
              std::exchange(atSeam_, false));
    }
}

void Voice::fillFromBlocks() {
    while (!freeBuffers_.empty()) {
        Block block;
        {
            const std::lock_guard lock(mutex_);
            if (requested_.clear || requested_.blocks.empty()) return;
            block = std::move(requested_.blocks.front());
            requested_.blocks.pop_front();
        }
        queue(block, false);
    }
}

void Voice::queue(const Block& block, bool afterSeam) {
    const ALuint buffer = freeBuffers_.back();
    freeBuffers_.pop_back();
    alBufferData(buffer, AL_FORMAT_STEREO16, block.data(),
                 static_cast<ALsizei>(block.size() * sizeof(std::int16_t)), rate_);
    alSourceQueueBuffers(source_, 1, &buffer);
    queuedBuffers_.push_back({buffer, afterSeam});
}

void Voice::release() {
    if (!source_) return;
    empty();
    alDeleteSources(1, &source_);
    alDeleteBuffers(static_cast<ALsizei>(freeBuffers_.size()), freeBuffers_.data());
    source_ = 0;
}

}  // namespace phone::audio
