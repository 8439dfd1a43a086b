// Writes Ogg Opus files that contain a known sine wave.
#pragma once

#include <ogg/ogg.h>
#include <opus.h>

#include <array>
#include <string>
#include <vector>

#include "phone/audio/tone.h"

namespace sound_test {

// `tone.rate` is only stored in the header as the original sample rate. Opus itself always uses 48 kHz.
inline std::string opus(const phone::audio::Tone& tone) {
    constexpr int kRate = 48000, kFrame = 960;
    int error = 0;
    OpusEncoder* const encoder = opus_encoder_create(kRate, tone.channels, OPUS_APPLICATION_AUDIO, &error);
    opus_encoder_ctl(encoder, OPUS_SET_BITRATE(192000));
    opus_int32 skipped = 0;
    opus_encoder_ctl(encoder, OPUS_GET_LOOKAHEAD(&skipped));

    std::string file;
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);
    const auto add = [&](std::string bytes, std::int64_t position, bool last, bool flush) {
        static std::int64_t number = 0;
        ogg_packet packet{reinterpret_cast<unsigned char*>(bytes.data()),
                          static_cast<long>(bytes.size()),
                          position == 0 && bytes.starts_with("OpusHead"),
                          last,
                          position,
                          number++};
        ogg_stream_packetin(&stream, &packet);
        ogg_page page;
        while (flush ? ogg_stream_flush(&stream, &page) : ogg_stream_pageout(&stream, &page)) {
            file.append(reinterpret_cast<char*>(page.header), static_cast<std::size_t>(page.header_len));
            file.append(reinterpret_cast<char*>(page.body), static_cast<std::size_t>(page.body_len));
        }
    };
    const auto number = [](std::uint32_t value, int bytes) {
        std::string text;
        for (; bytes > 0; --bytes, value >>= 8) text += static_cast<char>(value);
        return text;
    };
    add("OpusHead" + number(1, 1) + number(static_cast<std::uint32_t>(tone.channels), 1) +
            number(static_cast<std::uint32_t>(skipped), 2) +
            number(static_cast<std::uint32_t>(tone.rate), 4) + number(0, 3),
        0, false, true);
    add("OpusTags" + number(4, 4) + "test" + number(0, 4), 0, false, true);

    const auto frames = std::lround(tone.seconds * kRate);
    std::vector<float> pcm(static_cast<std::size_t>(kFrame * tone.channels));
    for (long done = 0; done < frames + skipped; done += kFrame) {
        for (std::size_t i = 0; i < pcm.size(); ++i)
            pcm[i] = static_cast<float>(
                tone.amplitude *
                std::sin(2 * std::numbers::pi * tone.frequency *
                         static_cast<double>(done + static_cast<long>(i) / tone.channels) / kRate));
        std::array<unsigned char, 4000> packet;
        const int size = opus_encode_float(encoder, pcm.data(), kFrame, packet.data(), packet.size());
        const bool last = done + kFrame >= frames + skipped;
        add({packet.begin(), packet.begin() + size}, last ? frames + skipped : done + kFrame, last, last);
    }
    opus_encoder_destroy(encoder);
    ogg_stream_clear(&stream);
    return file;
}

}  // namespace sound_test
