// A sound between its score and its file.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace pack {

constexpr int kSampleRate = 44100;

using Samples = std::vector<float>;
using Stereo = std::array<Samples, 2>;

struct Voice;
const Voice& findVoice(std::string_view name);

struct Tone {
    const Voice* voice;
    double pitch, lastPitch;  // Hz
    double length;            // seconds; its release follows
    auto operator<=>(const Tone&) const = default;

    Samples play() const;
};

struct Score {
    struct Note {
        Tone tone;
        double start, volume, pan;  // seconds; up to 1; -1 is left and 1 right
    };
    std::vector<Note> notes;
    double loopLength = 0;  // seconds; 0: it plays once
    double room = 0, level = 0;

    static Score read(std::string_view text);
    Stereo mix() const;
};

std::string toVorbis(const Stereo& sound);

}  // namespace pack
