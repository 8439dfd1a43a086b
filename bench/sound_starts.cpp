// A benchmark for playing a sound that is already cached, as is usual during a battle. The baseline uses the
// phone's audio player directly, which opens and decodes the file each time.
#include "compare.h"
#include "framework/media/sound/device.h"
#include "framework/media/sound/media.h"
#include "framework/media/sound/sound_preloader.h"
#include "phone/audio/rendered_output.h"
#include "phone/audio/tone.h"
#include "support/temporary_folder.h"

namespace {

using namespace tamselBase::Sound;

void startSound(benchmark::State& state, tagQV_SOUND_STREAM_TYPE type) {
    phone::audio::useOutput(phone::audio::openRenderedOutput());
    auto* const output = static_cast<phone::audio::RenderedOutput*>(phone::audio::output());
    Device::initialize();
    Device* const device = Device::getDevice();
    const TemporaryFolder folder;
    const std::string path = folder.write("sound.ogg", phone::audio::vorbis({}));
    const auto play = [&] {
        Media* media = Media::fromFile(path.c_str(), type, 0);
        device->bind(media, 0);
        device->play(0);
        device->unbind(0);
        Media::dispose(&media);
    };
    play();
    SoundPreloader::instance().wait();

    {
        bench::Comparison comparison(state, 1);
        for (auto _ : state) {
            comparison.turn(play, [&] {
                const auto player = output->create(phone::audio::FileSource{path});
                player->setState(phone::audio::PlayState::playing);
            });
            output->render(std::chrono::milliseconds(10));
        }
    }
    Device::terminate();
    phone::audio::useOutput(nullptr);
}
BENCHMARK_CAPTURE(startSound, effect, SOUND_STREAM_BUFFERED)
    ->Iterations(2000)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(startSound, music, SOUND_STREAM_STREAMED)
    ->Iterations(2000)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

}  // namespace
