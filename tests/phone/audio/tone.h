// Writes Ogg Vorbis files that contain a known sine wave, and measures the amplitude of sine waves in
// rendered sound.
#pragma once

#include <cmath>
#include <numbers>
#include <span>
#include <string>
#include <vector>

#include "phone/audio/encoder.h"

namespace phone::audio {

struct Tone {
    double frequency = 441;  // Hz
    double seconds = 1;
    double amplitude = 0.5;
    int rate = 44100;
    int channels = 2;
};

inline std::string vorbis(const Tone& tone) {
    std::vector<float> samples(static_cast<std::size_t>(std::lround(tone.seconds * tone.rate)));
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<float>(tone.amplitude * std::sin(2 * std::numbers::pi * tone.frequency *
                                                                  static_cast<double>(i) / tone.rate));
    const std::vector channels(static_cast<std::size_t>(tone.channels), samples);
    return encodeVorbis(channels, tone.rate);
}

// Returns the amplitude of `frequency` in one channel of interleaved stereo sound.
inline double strength(std::span<const float> samples, double frequency, int rate, int channel = 0) {
    double sine = 0;
    double cosine = 0;
    const std::size_t frames = samples.size() / 2;
    for (std::size_t i = 0; i < frames; ++i) {
        const double phase = 2 * std::numbers::pi * frequency * static_cast<double>(i) / rate;
        sine += samples[i * 2 + channel] * std::sin(phase);
        cosine += samples[i * 2 + channel] * std::cos(phase);
    }
    return 2 * std::hypot(sine, cosine) / static_cast<double>(frames);
}

}  // namespace phone::audio
