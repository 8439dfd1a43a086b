// Making a label of some 20 signs that were shown before, beside the shaper and the upload of the same
// picture alone. Goal: well below 200 us. And a number that changes every frame.
#include <benchmark/benchmark.h>
#include <hb.h>

#include <chrono>

#include "engine/text/face.h"
#include "engine/text/text_label.h"
#include "support/gl_window.h"

using namespace engine;

namespace {

const std::string kFont = "NotoSansThai-Bold";

template <class Work>
double secondsOf(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void makeLabel(benchmark::State& state, const std::string& text) {
    support::GlWindow::open();
    TextLabel::create(text, kFont, 12)->visit();

    const TextStyle style{kFont, 24};
    Image picture = drawText(layOutText(text, style), style);
    const std::u32string signs = toSigns(text);
    Face& face = *FaceChain::get(kFont).getFaces()[signs[0] < 0x80 ? 1 : 0];
    hb_buffer_t* buffer = hb_buffer_create();
    double bare = 0, labels = 0;
    for (auto _ : state) {
        bare += secondsOf([&] {
            hb_buffer_clear_contents(buffer);
            hb_buffer_add_utf8(buffer, text.data(), int(text.size()), 0, int(text.size()));
            hb_buffer_guess_segment_properties(buffer);
            hb_shape(face.getShaper(), buffer, nullptr, 0);
            GLuint name = 0;
            glGenTextures(1, &name);
            gl::bindTexture(name);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, picture.width, picture.height, 0, GL_RGBA,
                         GL_UNSIGNED_BYTE, picture.pixels.data());
            gl::deleteTexture(name);
        });
        const double seconds = secondsOf([&] {
            TextLabel::create(text, kFont, 12);
            ReleasePool::shared().drain();
        });
        labels += seconds;
        state.SetIterationTime(seconds);
    }
    hb_buffer_destroy(buffer);
    state.counters["ratio"] = labels / bare;
}

void changingNumber(benchmark::State& state) {
    auto& window = support::GlWindow::open();
    const Ref<TextLabel> label = TextLabel::create("0", kFont, 20);
    label->setPosition(160, 200);
    int number = 0;
    for (auto _ : state) {
        label->setString(std::to_string(++number).c_str());
        label->visit();
        Renderer::shared().flush();
    }
    window.clear();
}

BENCHMARK_CAPTURE(makeLabel, latin, std::string("Level 99 ATK 1234567"))
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(makeLabel, thai, std::string("การตั้งค่าผู้เล่นที่นี่"))
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(changingNumber)->Unit(benchmark::kMicrosecond);

}  // namespace
