// Forty animations with thirty parts each, updated and drawn, beside one bare draw call with the same quads
// and the same upload. Both take turns, and the medians are compared, so that a busy machine slows both
// alike.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <vector>

#include "framework/media/spritestudio/player.h"
#include "pack/animation.h"
#include "support/gl_window.h"

namespace {

using namespace engine;

constexpr int kPlayers = 40, kParts = 30;

// `tree` puts all parts under one that moves.
std::string text(bool ownBlending, bool tree) {
    std::string lines = "fps 30\nframes 60\npicture soft.png 64x64\npart all at 0 0\n59 at 40 0\n";
    for (int i = 0; i < kParts; ++i) {
        const std::string n = std::to_string(i), x = std::to_string(i % 6 * 40 - 100),
                          y = std::to_string(i / 6 * 40 - 80);
        lines += "part p" + n + (tree ? " parent all" : "") + (ownBlending && i == 0 ? " blend add" : "") +
                 " cell soft.png\n0 at " + x + " " + y + " turn 0 scale 0.8 opacity 255\n59 at " + y + " " +
                 x + " turn 180 scale 1 opacity 60\n";
    }
    return lines;
}

struct Stage {
    Stage(bool ownBlending, bool tree) : window(support::GlWindow::open()), root(Node::create()) {
        Image soft = support::paint(64, 64, [](int x, int y) {
            return ColorA{std::uint8_t(4 * x), std::uint8_t(4 * y), 200, std::uint8_t(2 * (x + y))};
        });
        soft.premultiply();
        texture = TextureCache::shared().addImage(std::move(soft), "soft.png");
        const std::string bytes = pack::compileAnimation(text(ownBlending, tree), "bench");
        const tamselBase::Interoperable::ComponentRef handle(new SSDataHandle({bytes.begin(), bytes.end()}));
        for (int i = 0; i < kPlayers; ++i) {
            SSPlayer* player = SSPlayer::create();
            player->setAnimation(handle.get(), nullptr, 0);
            player->setPosition(60 + 50 * float(i % 5), 60 + 60 * float(i / 5));
            player->play();
            root->addChild(player);
            players.push_back(player);
        }
        for (int i = 0; i < kPlayers * kParts; ++i)
            for (const int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(GLushort(i * 4 + corner));
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), GL_STATIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    }

    void playAndDraw() {
        for (SSPlayer* player : players) player->update(1 / 60.0f);
        root->visit();
        Renderer::shared().flush();
        glFinish();
    }

    void collect(Node* node) {
        if (auto* sprite = dynamic_cast<SSSprite*>(node); sprite && sprite->isVisible()) {
            Quad quad = sprite->getQuad();
            const Affine place = sprite->getNodeToWorldTransform();
            for (Vertex* corner : {&quad.topLeft, &quad.bottomLeft, &quad.topRight, &quad.bottomRight}) {
                const Point at = place.apply({corner->x, corner->y});
                corner->x = at.x;
                corner->y = at.y;
            }
            quads.push_back(quad);
        }
        for (const auto& child : node->getChildren()) collect(child.get());
    }

    void drawBare() {
        Program* program = ProgramCache::shared().get(kProgramTextureColor);
        gl::useProgram(program->getName());
        program->setMatrixUniform();
        gl::setBlend(kBlendPremultiplied);
        gl::bindTexture(texture->getName());
        gl::enableAttributes(true, true, true);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(quads.size() * sizeof(Quad)), quads.data(), GL_STREAM_DRAW);
        const auto offset = [](std::size_t bytes) { return reinterpret_cast<const void*>(bytes); };
        glVertexAttribPointer(kAttributePosition, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(0));
        glVertexAttribPointer(kAttributeColor, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(12));
        glVertexAttribPointer(kAttributeTexture, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(16));
        glDrawElements(GL_TRIANGLES, GLsizei(quads.size() * 6), GL_UNSIGNED_SHORT, nullptr);
        glBindBuffer(GL_ARRAY_BUFFER, 0);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
        glFinish();
    }

    support::GlWindow& window;
    Ref<Node> root;
    Ref<Texture> texture;
    std::vector<SSPlayer*> players;
    std::vector<Quad> quads;
    std::vector<GLushort> indices;
    GLuint buffers[2] = {};
};

template <class Work>
double milliseconds(Work&& work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

double median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + std::ptrdiff_t(values.size() / 2), values.end());
    return values[values.size() / 2];
}

void players(benchmark::State& state) {
    Stage stage(state.range(0) != 0, state.range(1) != 0);
    std::vector<double> played, bare;
    int frame = 0;
    for (auto _ : state) {
        // Who comes first finds other caches: take turns there, too. The bare draw shows the frame before
        // then.
        const auto play = [&] { played.push_back(milliseconds([&] { stage.playAndDraw(); })); };
        const bool first = ++frame % 2;
        if (first) play();
        stage.quads.clear();
        stage.collect(stage.root.get());
        bare.push_back(milliseconds([&] { stage.drawBare(); }));
        if (!first) play();
    }
    state.counters["quads"] = double(stage.quads.size());
    state.counters["players_ms"] = median(played);
    state.counters["bare_ms"] = median(bare);
    state.counters["ratio"] = median(played) / median(bare);
    stage.root.reset();
    ReleasePool::shared().drain();
}
BENCHMARK(players)
    ->ArgNames({"own_blending", "tree"})
    ->Args({0, 0})
    ->Args({1, 0})
    ->Args({0, 1})
    ->Iterations(1000)
    ->Unit(benchmark::kMillisecond);

}  // namespace
