// Benchmarks for labels: creating a label of about 20 characters whose glyphs are cached, and changing a
// number in every frame. The baseline shapes the text and uploads an image that has already been drawn.
#include <hb.h>

#include <string>

#include "compare.h"
#include "engine/text/face.h"
#include "engine/text/text_label.h"
#include "support/gl_window.h"

namespace {

using namespace engine;

const std::string kFont = "NotoSansThai-Bold";

class BareLabel {
public:
    explicit BareLabel(const std::string& text) : text_(text) {
        const TextStyle style{kFont, 24};
        picture_ = drawText(layOutText(text, style), style);
        face_ = FaceChain::get(kFont).getFaces()[toUtf32(text)[0] < 0x80 ? 1 : 0].get();
    }
    ~BareLabel() { hb_buffer_destroy(buffer_); }
    BareLabel(const BareLabel&) = delete;
    BareLabel& operator=(const BareLabel&) = delete;

    void make() {
        hb_buffer_clear_contents(buffer_);
        hb_buffer_add_utf8(buffer_, text_.data(), int(text_.size()), 0, int(text_.size()));
        hb_buffer_guess_segment_properties(buffer_);
        hb_shape(face_->getShaper(), buffer_, nullptr, 0);
        GLuint name = 0;
        glGenTextures(1, &name);
        gl::bindTexture(name);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, picture_.width, picture_.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     picture_.pixels.data());
        gl::deleteTexture(name);
    }

private:
    const std::string text_;
    Image picture_;
    Face* face_;
    hb_buffer_t* const buffer_ = hb_buffer_create();
};

void makeLabel(benchmark::State& state, const char* text) {
    support::GlWindow::open();
    TextLabel::create(text, kFont, 12)->visit();
    BareLabel bare(text);
    bench::Comparison comparison(state);
    for (auto _ : state)
        comparison.turn(
            [&] {
                TextLabel::create(text, kFont, 12);
                ReleasePool::shared().drain();
            },
            [&] { bare.make(); });
}
BENCHMARK_CAPTURE(makeLabel, latin, "Level 99 ATK 1234567")->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(makeLabel, thai, "การตั้งค่าผู้เล่นที่นี่")->UseManualTime()->Unit(benchmark::kMicrosecond);

void changeNumber(benchmark::State& state) {
    support::GlWindow::open();
    const Ref<TextLabel> label = TextLabel::create("0", kFont, 12);
    BareLabel bare("1234");
    int number = 1000;
    bench::Comparison comparison(state);
    for (auto _ : state)
        comparison.turn([&] { label->setString(std::to_string(++number).c_str()); }, [&] { bare.make(); });
}
BENCHMARK(changeNumber)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
