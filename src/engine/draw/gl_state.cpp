#include "engine/draw/gl_state.h"

#include <array>
#include <optional>

namespace engine::gl {
namespace {

// The GL state last set by the functions below. Unknown values are nullopt.
struct CachedState {
    std::optional<GLuint> program, texture;
    std::optional<BlendFunction> blend;
    std::array<std::optional<bool>, 3> attributes;
};
CachedState s_state;
bool s_available = false;
int s_draws = 0;

}  // namespace

void setAvailable(bool available) {
    s_available = available;
    forget();
}

bool isAvailable() {
    return s_available;
}

void useProgram(GLuint program) {
    if (!s_available || s_state.program == program) return;
    glUseProgram(program);
    s_state.program = program;
}

void bindTexture(GLuint texture) {
    if (!s_available || s_state.texture == texture) return;
    if (!s_state.texture) glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    s_state.texture = texture;
}

void deleteTexture(GLuint texture) {
    if (!s_available || !texture) return;
    // Clear the cached ID, because GL may reuse it for the next texture.
    if (s_state.texture == texture) s_state.texture.reset();
    glDeleteTextures(1, &texture);
}

void setBlend(BlendFunction blend) {
    if (!s_available || s_state.blend == blend) return;
    // Alpha needs its own blend factors, so that render textures end up with the right opacity. Normal
    // blending increases their alpha; additive and multiplicative blending leave it unchanged.
    GLenum source = GL_ZERO, destination = GL_ONE;
    if (blend.destination == GL_ZERO && blend.source == GL_ONE) {
        source = GL_ONE;
        destination = GL_ZERO;
    } else if (blend.destination == GL_ONE_MINUS_SRC_ALPHA && blend.source != GL_DST_COLOR) {
        source = blend.source == GL_ZERO ? GL_ZERO : GL_ONE;
        destination = GL_ONE_MINUS_SRC_ALPHA;
    }
    glBlendFuncSeparate(blend.source, blend.destination, source, destination);
    s_state.blend = blend;
}

void enableAttributes(bool position, bool color, bool texture) {
    if (!s_available) return;
    const std::array<bool, 3> wanted{position, color, texture};
    for (GLuint place = 0; place < wanted.size(); ++place) {
        if (s_state.attributes[place] == wanted[place]) continue;
        if (wanted[place])
            glEnableVertexAttribArray(place);
        else
            glDisableVertexAttribArray(place);
        s_state.attributes[place] = wanted[place];
    }
}

void forget() {
    s_state = {};
}

void setDefaults() {
    if (!s_available) return;
    glEnable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
}

void countDraw(int calls) {
    s_draws += calls;
}
int drawCalls() {
    return s_draws;
}
void resetDrawCalls() {
    s_draws = 0;
}

}  // namespace engine::gl
