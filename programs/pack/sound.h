// Turns a score into an Ogg Vorbis file. The text is a template (README.md); this is what has to come out of
// it.
//
// clang-format off
//     tempo 108                        # beats a minute
//     beats 4                          # in a bar; 4 unless said otherwise
//     key D major                      # or minor, dorian, lydian, mixolydian
//     chords 1 6 4 5                   # the step of the scale on which each bar stands; further lines add bars
//     loop                             # what still rings at the end is heard at the beginning; or `loop SECONDS`
//     room 0.2                         # how much of it the room gives back; none unless said otherwise
//     level -3                         # decibels above the level that all loops, or all other sounds, share
//
//     part flute  octave 5  volume 0.8  pan -0.3
//       3 - 5 6 5 - 3 2 | 1 - - 6, 1 - . . |
//     part pluck  octave 3  steps 4  bars 3-4  follow
//       1+3+5 . 5 8
//     at 0.25 bell E6>E7 0.4 0.5       # one tone: second, voice, pitch (a name or Hz; > glides), seconds, volume
//
// A part plays its pattern over and over through its bars (all, unless said otherwise), `steps` signs to a beat (2).
// A number is a step of the scale, counted from the key or, with `follow`, from the bar's chord; behind it ' is an
// octave up, a comma one down, # and b half a tone. + joins tones, - holds, . rests, x is a stroke and o a soft one.
// A | has to stand where a bar ends. The voices: sound_voices.cpp.
// clang-format on
#pragma once

#include <string>
#include <string_view>

namespace pack {

// A mistake is reported as ":LINE: reason".
std::string playScore(std::string_view score);

}  // namespace pack
