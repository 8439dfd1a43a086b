// A cache of the four shader programs that blend a colour into an animated part. It rebuilds them after the
// GL context has been lost. Use on the GL thread only.
#pragma once

#include <array>

#include "engine/draw/program.h"

namespace spritestudio {

class ShaderCache {
public:
    enum BLEND_FUNC { BLEND_MIX = 0, BLEND_MULTIPLY = 1, BLEND_ADD = 2, BLEND_MINUS = 3 };
    static ShaderCache* instance();

    bool initialize() { return true; }
    // Releases the cached programs. Sprites retain the programs that they use.
    void finalize();
    // Returns the program for a BLEND_FUNC, building it on first use. `location` receives the location of the
    // "u_alpha" uniform, the opacity of the part. If `type` is invalid or the program can't be built, returns
    // null and sets `location` to 0.
    engine::Program* getShaderProgram(int type, unsigned* location);
    // Rebuilds all existing programs in place, so that sprites can continue to use them.
    void reloadShader();

private:
    static bool setupShader(engine::Program& program, const char* fragmentSource, unsigned* location);

    std::array<engine::Ref<engine::Program>, 4> programs_;
    std::array<unsigned, 4> alphaLocations_{};
};

class Context : public engine::Object {
public:
    static Context* instance();
    ~Context() override;
    // Subscribes to the app's background and foreground notifications. Only the first call has an effect.
    bool initialize();

private:
    void listenToBackground(engine::Object*) {}
    void listenToForeground(engine::Object*) { ShaderCache::instance()->reloadShader(); }

    bool initialized_ = false;
};

}  // namespace spritestudio
