// A benchmark that moves and draws 3,000 sprites of 32 x 32 pixels, each a node of its own. The baseline
// draws the same quads in a single draw call.
#include "bare_quads.h"
#include "compare.h"

namespace {

using namespace engine;

constexpr int kSprites = 3000;

void movingSprites(benchmark::State& state) {
    support::GlWindow::open();
    Texture* const picture = bench::softPicture(32, "sprite");
    const Ref<Node> root = Node::create();
    std::vector<Sprite*> sprites;
    for (int i = 0; i < kSprites; ++i) {
        sprites.push_back(Sprite::create(picture));
        root->addChild(sprites.back());
    }
    int frame = 0;
    const auto moveAndDraw = [&] {
        for (int i = 0; i < kSprites; ++i)
            sprites[std::size_t(i)]->setPosition(float((i * 37 + frame) % 304 + 8),
                                                 float((i * 91 + frame * 2) % 552 + 8));
        root->visit();
        Renderer::shared().flush();
        glFinish();
    };
    moveAndDraw();

    bench::BareQuads quads(picture);
    bench::Comparison comparison(state, 1.2);
    for (auto _ : state) {
        quads.collect(*root);
        ++frame;
        comparison.turn(moveAndDraw, [&] { quads.draw(); });
    }
    bench::require(quads.count() == kSprites, "collecting the sprites");
    ReleasePool::shared().drain();
}
BENCHMARK(movingSprites)->Iterations(500)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
