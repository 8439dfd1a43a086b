// An encoder for Ogg Vorbis files, used by the content packer and by tests. The game only plays such files.
#pragma once

#include <span>
#include <string>
#include <vector>

namespace phone::audio {

// Returns the sound as an Ogg Vorbis file. All channels must have the same length. Their samples are between
// -1 and 1. `rate` is in Hz. Throws std::runtime_error if the encoder doesn't support the rate or the number
// of channels.
std::string encodeVorbis(std::span<const std::vector<float>> channels, int rate);

}  // namespace phone::audio
