// The four programs with which animated parts blend a colour into their picture, and the context that builds
// them again after the phone has taken the GL context away. GL thread only.
#pragma once

#include <array>

#include "engine/draw/program.h"

namespace spritestudio {

class ShaderCache {
public:
    enum BLEND_FUNC { BLEND_MIX = 0, BLEND_MULTIPLY = 1, BLEND_ADD = 2, BLEND_MINUS = 3 };
    static ShaderCache* instance();

    bool initialize() { return true; }
    // Gives the programs up; sprites that hold one keep it.
    void finalize();
    // Built when first asked for. Null, with a location of 0, for any other type or when it can't be built.
    // `location` is that of "u_alpha", the part's opacity.
    engine::Program* getShaderProgram(int type, unsigned* location);
    // Every program that exists, in place.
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
    // Listens to the application's coming and going, once.
    bool initialize();

private:
    void listenToBackground(engine::Object*) {}
    void listenToForeground(engine::Object*) { ShaderCache::instance()->reloadShader(); }

    bool initialized_ = false;
};

}  // namespace spritestudio
