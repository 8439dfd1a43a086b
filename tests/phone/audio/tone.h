// Writes Ogg Vorbis files that contain a known sine wave, and measures the amplitude of sine waves in
// rendered sound.
#pragma once

#include <vorbis/vorbisenc.h>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <span>
#include <string>
#include <vector>

namespace phone::audio {

struct Tone {
    double frequency = 441;  // Hz
    double seconds = 1;
    double amplitude = 0.5;
    int rate = 44100;
    int channels = 2;
};

inline std::string vorbis(const Tone& tone) {
    std::string file;
    vorbis_info info;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, tone.channels, tone.rate, 0.8f);
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    const auto write = [&](bool flush) {
        ogg_page page;
        while (flush ? ogg_stream_flush(&stream, &page) : ogg_stream_pageout(&stream, &page)) {
            file.append(reinterpret_cast<char*>(page.header), page.header_len);
            file.append(reinterpret_cast<char*>(page.body), page.body_len);
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
    write(true);

    const int frames = static_cast<int>(std::lround(tone.seconds * tone.rate));
    for (int done = 0; done <= frames;) {
        const int count = std::min(1024, frames - done);
        float** const buffer = vorbis_analysis_buffer(&state, std::max(count, 1));
        for (int i = 0; i < count; ++i) {
            for (int channel = 0; channel < tone.channels; ++channel)
                buffer[channel][i] =
                    static_cast<float>(tone.amplitude * std::sin(2 * std::numbers::pi * tone.frequency *
                                                                 (done + i) / tone.rate));
        }
        vorbis_analysis_wrote(&state, count);  // a count of 0 ends the stream
        done += count ? count : 1;
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state, &packet)) {
                ogg_stream_packetin(&stream, &packet);
                write(false);
            }
        }
    }
    write(true);
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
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
