// Starting an effect that was played before, as it happens in the middle of a battle's physics: load, bind,
// play, and let go of it again; beside the same with a bare player of the phone, which opens the file each
// time.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <vector>

#include "framework/core/temporary_folder.h"
#include "framework/media/sound/device.h"
#include "framework/media/sound/known_sounds.h"
#include "framework/media/sound/media.h"
#include "phone/audio/rendered_output.h"
#include "phone/audio/tone.h"

namespace {

using namespace tamselBase::Sound;

template <class Work>
double microseconds(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

double median(std::vector<double>& times) {
    std::ranges::nth_element(times, times.begin() + static_cast<std::ptrdiff_t>(times.size() / 2));
    return times[times.size() / 2];
}

void startSound(benchmark::State& state, tagQV_SOUND_STREAM_TYPE type) {
    phone::audio::useOutput(phone::audio::openRenderedOutput());
    auto* const output = static_cast<phone::audio::RenderedOutput*>(phone::audio::output());
    Device::initialize();
    Device* const device = Device::getDevice();
    const TemporaryFolder folder;
    const std::string path = folder.write("effect.ogg", phone::audio::vorbis({}));
    const auto play = [&] {
        Media* media = Media::fromFile(path.c_str(), type, 0);
        device->bind(media, 0);
        device->play(0);
        device->unbind(0);
        Media::dispose(&media);
    };
    play();
    KnownSounds::instance().wait();

    std::vector<double> ours, bare;
    for (auto _ : state) {
        ours.push_back(microseconds(play));
        bare.push_back(microseconds([&] {
            const auto player = output->create(phone::audio::FileSource{path});
            player->setState(phone::audio::PlayState::playing);
        }));
        output->render(std::chrono::milliseconds(10));
    }
    state.counters["us"] = median(ours);
    state.counters["ratio"] = median(ours) / median(bare);
    Device::terminate();
    phone::audio::useOutput(nullptr);
}

BENCHMARK_CAPTURE(startSound, effect, SOUND_STREAM_BUFFERED);
BENCHMARK_CAPTURE(startSound, stream, SOUND_STREAM_STREAMED);

}  // namespace
