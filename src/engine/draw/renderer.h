// Gathers quads and sends them to GL. Neighbours with the same texture, blending and program go out in one draw call
// without anyone asking for it. A node with drawing of its own brackets it with `beginOwnDrawing`, which first sends
// what has been gathered, so the order on the screen is the order of the calls.
#pragma once

#include <cstdint>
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

class Renderer {
public:
    static Renderer& shared();

    // The present transform: from the space of the node that is being drawn to the world.
    const Affine& getTransform() const { return transform_; }
    void setTransform(const Affine& transform) { transform_ = transform; }
    void pushTransform() { stack_.push_back(transform_); }
    void popTransform();
    void multiplyTransform(const Affine& local) { transform_ = local.then(transform_); }

    // Quads in the space of the present transform. A null texture draws nothing; a null program is the standard one.
    void draw(std::span<const Quad> quads, Texture* texture, BlendFunction blend, Program* program = nullptr);
    void draw(const Quad& quad, Texture* texture, BlendFunction blend, Program* program = nullptr) {
        draw(std::span(&quad, 1), texture, blend, program);
    }
    // Flat colour, no texture.
    void drawFlat(std::span<const Quad> quads, BlendFunction blend);

    // Sends what is gathered, then sets the program with its matrix uniform and the blending. The caller binds its
    // vertices, draws, and counts its draw calls.
    void beginOwnDrawing(Program* program, BlendFunction blend);
    void flush();

    // Projection of the design resolution (or of the present render target), times the present transform: 16 floats,
    // column by column.
    void getMatrix(float out[16]) const;
    // Back to the window's projection and view port, after foreign GL code.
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
        Affine transform;
    };
    void gather(std::span<const Quad> quads);
    void applyTarget();

    Affine transform_;
    std::vector<Affine> stack_;
    std::vector<Target> targets_;
    std::vector<Vertex> vertices_;
    Ref<Texture> texture_;
    Ref<Program> program_;
    BlendFunction blend_;
    GLuint indices_ = 0, buffer_ = 0;
};

}  // namespace engine
