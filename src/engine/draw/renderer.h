// Gathers quads and sends them to GL. Those with the same texture, blending and program go out in one draw
// call without anyone asking for it, also past others that they do not touch: each pixel gets its colours in
// the order of the calls. A node with drawing of its own brackets it with `beginCustomDrawing`, which first
// sends what has been gathered.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/draw/gl_state.h"
#include "engine/draw/program.h"
#include "engine/draw/texture.h"

namespace engine {

// 24 bytes, in the order in which GL reads them.
struct Vertex {
    float x = 0, y = 0, z = 0;
    ColorA color;
    float u = 0, v = 0;
};
static_assert(sizeof(Vertex) == 24);

// Corners in the order of a triangle strip.
struct Quad {
    Vertex topLeft, bottomLeft, topRight, bottomRight;
};

// What tints a picture: colours already multiplied by alpha want the tint multiplied by the opacity, too.
inline ColorA vertexColor(Color color, std::uint8_t opacity, bool premultiplied) {
    if (!premultiplied) return {color.r, color.g, color.b, opacity};
    const auto times = [opacity](int channel) { return std::uint8_t(channel * opacity / 255); };
    return {times(color.r), times(color.g), times(color.b), opacity};
}

class Renderer {
public:
    static Renderer& shared();

    // The present transform: from the space of the node that is being drawn to the world.
    const Affine& getTransform() const { return transform_; }
    void setTransform(const Affine& transform) { transform_ = transform; }
    void pushTransform() { stack_.push_back(transform_); }
    void popTransform();
    void multiplyTransform(const Affine& local) { transform_ = local.then(transform_); }

    // Quads in the space of the present transform. A null texture draws nothing; a null program is the
    // standard one.
    void draw(std::span<const Quad> quads, Texture* texture, BlendFunction blend, Program* program = nullptr);
    void draw(const Quad& quad, Texture* texture, BlendFunction blend, Program* program = nullptr) {
        draw(std::span(&quad, 1), texture, blend, program);
    }
    // Flat colour, no texture.
    void drawFlat(std::span<const Quad> quads, BlendFunction blend);

    // Sends what is gathered, then sets the program with its matrix uniform and the blending. The caller
    // binds its vertices, draws, and counts its draw calls.
    void beginCustomDrawing(Program* program, BlendFunction blend);
    void flush();

    // Projection of the design resolution (or of the present render target), times the present transform: 16
    // floats, column by column.
    void getMatrix(float out[16]) const;
    // A rectangle in design points as pixels from the lower left of what is drawn into now.
    Rect toTargetPixels(const Rect& points) const;
    // Back to the window's projection, view port, clipping and GL defaults, after foreign GL code.
    void restoreProjection();

    // Redirects drawing into a texture. `points` is the size of its area, origin lower left. Targets nest.
    void beginTarget(GLuint frameBuffer, Size points, int pixelsWide, int pixelsHigh);
    void endTarget();

    // After a lost context: buffers anew.
    void reload();

private:
    Renderer();
    struct Target {
        GLuint frameBuffer;
        Size points;
        int pixelsWide, pixelsHigh;
        Affine transform;  // to go back to
        std::optional<Rect> scissorBefore;
    };
    // What all quads of a draw call share.
    struct Look {
        Ref<Texture> texture;  // null: flat colour
        Ref<Program> program;
        BlendFunction blend;
        friend bool operator==(const Look&, const Look&) = default;
    };
    // Two that only share an edge do not touch: no pixel belongs to both.
    struct Bounds {
        float left = kFar, bottom = kFar, right = -kFar, top = -kFar;
        static constexpr float kFar = std::numeric_limits<float>::infinity();

        void add(const Bounds& more) {
            left = std::min(left, more.left);
            bottom = std::min(bottom, more.bottom);
            right = std::max(right, more.right);
            top = std::max(top, more.top);
        }
        bool touches(const Bounds& other) const {
            return left < other.right && other.left < right && bottom < other.top && other.bottom < top;
        }
    };
    // Quads that were drawn one after the other and look alike.
    struct Run {
        Look look;
        Bounds bounds;
        std::size_t firstQuad, quads;
        // Lower levels go out first. What a run covers lies below it, or in the same batch.
        unsigned level = 0;
        std::size_t batch = 0;  // the index of its first run
    };
    void queueQuads(std::span<const Quad> quads, const Look& look);
    bool isOnScreen(const Bounds& bounds) const;
    void formBatches();
    void upload();
    void sendBatch(const Look& look);
    void getMatrix(float out[16], const Affine& transform) const;
    void applyTarget();

    Affine transform_;
    std::vector<Affine> stack_;
    std::vector<Target> targets_;
    // Corners in the world's space; the first `queuedQuads_` quads of it are not yet sent.
    std::vector<Vertex> vertices_;
    std::size_t queuedQuads_ = 0;
    std::vector<Run> runs_;
    std::vector<GLushort> indices_;
    Program *textured_ = nullptr, *flat_ = nullptr;
    GLuint buffer_ = 0;
};

}  // namespace engine
