// 3,000 moving sprites of 32 x 32 pixels, each a node of its own, beside one bare draw call with the same
// quads and the same upload. Both take turns, and the medians are compared, so that a busy machine slows both
// alike.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/nodes/sprite.h"
#include "support/gl_window.h"

namespace {

using namespace engine;

constexpr int kSprites = 3000;

struct Field {
    Field() : window(support::GlWindow::open()), root(Node::create()) {
        Image soft = support::paint(32, 32, [](int x, int y) {
            return ColorA{std::uint8_t(8 * x), std::uint8_t(8 * y), 200, std::uint8_t(4 * (x + y))};
        });
        soft.premultiply();
        texture = TextureCache::shared().addImage(std::move(soft), "");
        for (int i = 0; i < kSprites; ++i) {
            Sprite* sprite = Sprite::create(texture.get());
            root->addChild(sprite);
            sprites.push_back(sprite);
        }
        for (int i = 0; i < kSprites; ++i)
            for (const int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(GLushort(i * 4 + corner));
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), GL_STATIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    }

    static Point place(int sprite, int frame) {
        return {float((sprite * 37 + frame) % 304 + 8), float((sprite * 91 + frame * 2) % 552 + 8)};
    }

    void drawNodes(int frame) {
        for (int i = 0; i < kSprites; ++i) sprites[std::size_t(i)]->setPosition(place(i, frame));
        root->visit();
        Renderer::shared().flush();
        glFinish();
    }

    // What the nodes of this frame send, made beforehand.
    void prepare(int frame) {
        quads.resize(kSprites);
        for (int i = 0; i < kSprites; ++i) {
            quads[std::size_t(i)] = sprites[std::size_t(i)]->getQuad();
            const Point at = place(i, frame) - Point{8, 8};
            Quad& quad = quads[std::size_t(i)];
            for (Vertex* corner : {&quad.topLeft, &quad.bottomLeft, &quad.topRight, &quad.bottomRight}) {
                corner->x += at.x;
                corner->y += at.y;
            }
        }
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
        glDrawElements(GL_TRIANGLES, GLsizei(indices.size()), GL_UNSIGNED_SHORT, nullptr);
        glBindBuffer(GL_ARRAY_BUFFER, 0);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
        glFinish();
    }

    support::GlWindow& window;
    Ref<Node> root;
    Ref<Texture> texture;
    std::vector<Sprite*> sprites;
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

void movingSprites(benchmark::State& state) {
    Field field;
    std::vector<double> nodes, bare;
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        field.prepare(frame);
        // Who comes first finds other caches: take turns there, too.
        const auto drawNodes = [&] { nodes.push_back(milliseconds([&] { field.drawNodes(frame); })); };
        if (frame % 2) drawNodes();
        bare.push_back(milliseconds([&] { field.drawBare(); }));
        if (frame % 2 == 0) drawNodes();
    }
    state.counters["nodes_ms"] = median(nodes);
    state.counters["bare_ms"] = median(bare);
    state.counters["ratio"] = median(nodes) / median(bare);
    ReleasePool::shared().drain();
}
BENCHMARK(movingSprites)->Iterations(1500)->Unit(benchmark::kMillisecond);

}  // namespace
