// Turns a sound file into 16-bit stereo. Used by the outputs on their own threads.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "phone/audio/audio.h"

namespace phone::audio {

class Decoder {
public:
    virtual ~Decoder() = default;
    virtual int rate() const = 0;  // Hz
    // Frames written (left and right each); 0 at the end or when the data is broken.
    virtual std::size_t read(std::span<std::int16_t> interleaved) = 0;
    virtual void seek(std::int64_t frame) = 0;
};

// Reads only the headers. Null with the reason when the bytes are no sound that we know.
std::unique_ptr<Decoder> openDecoder(const FileSource& source, std::string& reason);
std::unique_ptr<Decoder> openDecoder(const DescriptorSource& source, std::string& reason);
// Opens nothing before the first read or seek.
std::unique_ptr<Decoder> openDecoder(const DecodedSource& source, std::string& reason);

}  // namespace phone::audio
