// A sound output that nobody hears: it renders into memory, and its time goes on only when asked to. Tests
// measure what would have sounded. Events come from inside render(), on its caller's thread.
#pragma once

#include <vector>

#include "phone/audio/audio.h"

namespace phone::audio {

class RenderedOutput : public Output {
public:
    // Left and right interleaved, 1.0 = full scale.
    virtual std::vector<float> render(std::chrono::milliseconds time) = 0;
    // Time rendered so far.
    virtual std::chrono::milliseconds now() const = 0;
};

// Null, with a log line, when the sound library cannot render into memory.
std::unique_ptr<RenderedOutput> openRenderedOutput(int rate = 44100);

}  // namespace phone::audio
