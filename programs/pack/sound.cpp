#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "pack/sound.h"

namespace pack {

namespace {

constexpr int kRate = 44100;
constexpr float kQuality = 0.4f;
constexpr double kLongest = 60;  // seconds

// A soft bell: the tone with a little of its octave, fading out over its length.
void addNote(std::vector<float>& sound, double start, double length, double pitch, double loudness) {
    const auto first = std::size_t(start * kRate), count = std::size_t(length * kRate);
    sound.resize(std::max(sound.size(), first + count));
    for (std::size_t i = 0; i < count; ++i) {
        const double time = double(i) / kRate, turn = 2 * std::numbers::pi * pitch * time;
        const double envelope = std::min(time / 0.004, 1.0) * std::pow(1 - time / length, 2);
        sound[first + i] += float(loudness * envelope * (std::sin(turn) + 0.25 * std::sin(2 * turn)));
    }
}

std::string encode(const std::vector<float>& sound) {
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, 1, kRate, kQuality) != 0) throw std::runtime_error("no sound encoder");
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    std::string file;
    const auto write = [&](auto nextPage) {
        ogg_page page;
        while (nextPage(&stream, &page)) {
            file.append(reinterpret_cast<const char*>(page.header), std::size_t(page.header_len));
            file.append(reinterpret_cast<const char*>(page.body), std::size_t(page.body_len));
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
    write(ogg_stream_flush);

    for (std::size_t at = 0; at <= sound.size();) {
        const std::size_t count = std::min<std::size_t>(sound.size() - at, 4096);
        if (count) std::copy_n(sound.data() + at, count, vorbis_analysis_buffer(&state, int(count))[0]);
        vorbis_analysis_wrote(&state, int(count));  // 0 ends the sound
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state, &packet)) {
                ogg_stream_packetin(&stream, &packet);
                write(ogg_stream_pageout);
            }
        }
        if (!count) break;
        at += count;
    }
    write(ogg_stream_flush);
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

}  // namespace

std::string playNotes(const std::string& notes, const std::string& name) {
    std::vector<float> sound;
    std::istringstream lines(notes);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        if (line.empty() || line[0] == '#') continue;
        double start = 0, length = 0, pitch = 0, loudness = 0;
        std::istringstream values(line);
        const bool read = bool(values >> start >> length >> pitch >> loudness);
        if (!read || start < 0 || length <= 0 || start + length > kLongest || pitch <= 0)
            throw std::runtime_error(name + ":" + std::to_string(number) +
                                     ": expected start, length, pitch and loudness");
        addNote(sound, start, length, pitch, loudness);
    }
    for (float& sample : sound) sample = std::clamp(sample, -1.0f, 1.0f);
    return encode(sound);
}

}  // namespace pack
