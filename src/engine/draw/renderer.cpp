#include "engine/draw/renderer.h"

#include "engine/draw/view.h"

namespace engine {
namespace {

// 16-bit indices reach 65,536 corners.
constexpr std::size_t kQuadsPerDraw = 65536 / 4;
constexpr float kDepth = 1024;

// Asked for once: standard programs keep their identity. Building one flushes.
Program* standard(Program*& known, const char* name) {
    if (!known) known = ProgramCache::shared().get(name);
    return known;
}

const void* offset(std::size_t bytes) {
    return reinterpret_cast<const void*>(bytes);
}

// Whether all of them lie beyond one edge of what the window shows.
bool areOutOfSight(std::span<const Quad> quads, const Affine& transform) {
    const View& view = View::shared();
    const Rect sight = view.getScissor().value_or(Rect({}, view.getDesignSize()));
    unsigned edges = 0b1111;
    for (const Quad& quad : quads)
        for (const Vertex* corner : {&quad.topLeft, &quad.bottomLeft, &quad.topRight, &quad.bottomRight}) {
            const Point at = transform.apply(Point{corner->x, corner->y});
            edges &= (at.x < sight.getMinX()) | (at.x > sight.getMaxX()) << 1 |
                     (at.y < sight.getMinY()) << 2 | (at.y > sight.getMaxY()) << 3;
            if (edges == 0) return false;
        }
    return true;
}

}  // namespace

Renderer& Renderer::shared() {
    static Renderer& renderer = *new Renderer;
    return renderer;
}

Renderer::Renderer() = default;

void Renderer::popTransform() {
    if (stack_.empty()) return;
    transform_ = stack_.back();
    stack_.pop_back();
}

void Renderer::draw(std::span<const Quad> quads, Texture* texture, BlendFunction blend, Program* program) {
    if (!gl::isAvailable() || !texture || !texture->getName() || quads.empty()) return;
    if (texture_.get() != texture || askedProgram_ != program || !(blend_ == blend)) {
        // Most rows of a long list are not worth a draw call. Another program may move the corners.
        if (!program && targets_.empty() && areOutOfSight(quads, transform_)) return;
        Program* usual = standard(textured_, kProgramTextureColor);
        flush();
        texture_ = texture;
        askedProgram_ = program;
        program_ = program ? program : usual;
        blend_ = blend;
    }
    gather(quads);
}

void Renderer::drawFlat(std::span<const Quad> quads, BlendFunction blend) {
    if (!gl::isAvailable() || quads.empty()) return;
    if (texture_ || !program_ || askedProgram_ || !(blend_ == blend)) {
        Program* usual = standard(flat_, kProgramColor);
        flush();
        program_ = usual;
        blend_ = blend;
    }
    gather(quads);
}

void Renderer::gather(std::span<const Quad> quads) {
    const Affine t = transform_;
    const auto place = [&t](const Vertex& corner) {
        Vertex placed = corner;
        placed.x = t.a * corner.x + t.c * corner.y + t.tx;
        placed.y = t.b * corner.x + t.d * corner.y + t.ty;
        return placed;
    };
    for (const Quad& quad : quads) {
        if (waiting_ == kQuadsPerDraw) send();
        if (vertices_.size() < (waiting_ + 1) * 4) vertices_.resize(std::max<std::size_t>(256, waiting_ * 8));
        Vertex* out = vertices_.data() + waiting_++ * 4;
        out[0] = place(quad.topLeft);
        out[1] = place(quad.bottomLeft);
        out[2] = place(quad.topRight);
        out[3] = place(quad.bottomRight);
    }
}

void Renderer::send() {
    const std::size_t quads = std::exchange(waiting_, 0);
    if (!quads || !program_ || !program_->getName() || !gl::isAvailable()) return;
    if (targets_.empty() && View::shared().isUnseen()) return gl::countDraw();
    if (!buffer_) {
        std::vector<GLushort> indices;
        indices.reserve(kQuadsPerDraw * 6);
        for (std::size_t quad = 0; quad < kQuadsPerDraw; ++quad)
            for (const int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(GLushort(quad * 4 + corner));
        glGenBuffers(1, &buffer_);
        glGenBuffers(1, &indices_);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(GLushort)), indices.data(),
                     GL_STATIC_DRAW);
    }
    gl::useProgram(program_->getName());
    float matrix[16];
    getMatrix(matrix, Affine());
    program_->setMatrixUniform(matrix);
    gl::setBlend(blend_);
    if (texture_) gl::bindTexture(texture_->getName());
    gl::enableAttributes(true, true, texture_ != nullptr);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(quads * sizeof(Quad)), vertices_.data(), GL_STREAM_DRAW);
    glVertexAttribPointer(kAttributePosition, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex),
                          offset(offsetof(Vertex, x)));
    glVertexAttribPointer(kAttributeColor, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex),
                          offset(offsetof(Vertex, color)));
    if (texture_)
        glVertexAttribPointer(kAttributeTexture, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex),
                              offset(offsetof(Vertex, u)));
    glDrawElements(GL_TRIANGLES, GLsizei(quads * 6), GL_UNSIGNED_SHORT, nullptr);
    gl::countDraw();
    // Own drawing may hand over plain arrays.
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
}

void Renderer::flush() {
    send();
    // Nothing is kept alive between two batches.
    texture_.reset();
    program_.reset();
    askedProgram_ = nullptr;
}

void Renderer::beginOwnDrawing(Program* program, BlendFunction blend) {
    flush();
    if (!gl::isAvailable()) return;
    if (program) {
        program->use();
        program->setMatrixUniform();
    }
    gl::setBlend(blend);
}

void Renderer::getMatrix(float out[16]) const {
    getMatrix(out, transform_);
}

void Renderer::getMatrix(float out[16], const Affine& transform) const {
    // Textures are drawn with the top row first, like loaded pictures.
    const Size area = targets_.empty() ? View::shared().getDesignSize() : targets_.back().points;
    const float side = targets_.empty() ? 1.0f : -1.0f;
    const float sx = 2 / area.width, sy = side * 2 / area.height;
    const Affine m = transform.then({sx, 0, 0, sy, -1, -side});
    const float columns[16] = {m.a, m.b, 0, 0, m.c, m.d, 0, 0, 0, 0, -1 / kDepth, 0, m.tx, m.ty, 0, 1};
    std::copy(std::begin(columns), std::end(columns), out);
}

Rect Renderer::toTargetPixels(const Rect& points) const {
    if (targets_.empty()) {
        const View& view = View::shared();
        const float scale = view.getScale();
        const Point corner = view.getViewPort().origin;
        return {points.origin.x * scale + corner.x, points.origin.y * scale + corner.y,
                points.size.width * scale, points.size.height * scale};
    }
    const Target& target = targets_.back();
    const float x = float(target.pixelsWide) / target.points.width;
    const float y = float(target.pixelsHigh) / target.points.height;
    return {points.origin.x * x, (target.points.height - points.getMaxY()) * y, points.size.width * x,
            points.size.height * y};
}

void Renderer::restoreProjection() {
    flush();
    gl::forget();
    gl::setDefaults();
    applyTarget();
    View& view = View::shared();
    if (const auto scissor = view.getScissor())
        view.enableScissor(*scissor);
    else
        view.disableScissor();
}

void Renderer::applyTarget() {
    if (!gl::isAvailable()) return;
    if (targets_.empty()) {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        View::shared().applyViewPort();
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, targets_.back().frameBuffer);
        glViewport(0, 0, targets_.back().pixelsWide, targets_.back().pixelsHigh);
    }
}

void Renderer::beginTarget(GLuint frameBuffer, Size points, int pixelsWide, int pixelsHigh) {
    flush();
    targets_.push_back(
        {frameBuffer, points, pixelsWide, pixelsHigh, transform_, View::shared().getScissor()});
    transform_ = {};
    applyTarget();
    View::shared().disableScissor();
}

void Renderer::endTarget() {
    flush();
    if (targets_.empty()) return;
    const Target ended = targets_.back();
    targets_.pop_back();
    transform_ = ended.transform;
    applyTarget();
    if (ended.scissorBefore)
        View::shared().enableScissor(*ended.scissorBefore);
    else
        View::shared().disableScissor();
}

void Renderer::reload() {
    // The old context's buffers are gone with it; their numbers may already belong to others.
    buffer_ = indices_ = 0;
    waiting_ = 0;
    flush();
}

}  // namespace engine
