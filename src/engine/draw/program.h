// Shader programs and the cache of the standard ones. A program keeps its identity when the GL context is
// lost: it is reset, compiled again, and whoever holds it goes on using it.
#pragma once

#include <map>
#include <string>

#include "engine/base/object.h"
#include "engine/draw/gl_state.h"

namespace engine {

class Program : public Object {
public:
    ~Program() override;

    bool initWithSources(const std::string& vertex, const std::string& fragment);
    void bindAttribute(const std::string& name, GLuint place);
    // False when the program does not link; the reason is logged.
    bool link();
    // Looks up "u_MVPMatrix" and "u_texture" anew, after linking.
    void updateStandardUniforms();
    GLint findUniform(const std::string& name);
    // Holds for what is drawn from now on.
    void setUniform(GLint location, float value);
    void use();
    // The renderer's projection and present transform; the program must be in use.
    void setMatrixUniform();
    void setMatrixUniform(const float matrix[16]);
    // Forgets the GL objects without touching GL; initialise and link again afterwards.
    void reset();
    GLuint getName() const { return name_; }

private:
    GLuint name_ = 0, vertex_ = 0, fragment_ = 0;
    GLint matrix_ = -1, texture_ = -1;
    std::map<std::string, GLint> uniforms_;
    std::map<GLint, float> values_;
};

// Sources of the standard programs: attributes "a_position", "a_color", "a_texCoord", uniforms "u_MVPMatrix",
// "u_texture", varyings "v_fragmentColor", "v_texCoord".
extern const char* const kVertexPositionTextureColor;
extern const char* const kFragmentPositionTextureColor;
extern const char* const kVertexPositionColor;
extern const char* const kFragmentPositionColor;

inline constexpr const char* kProgramTextureColor = "ShaderPositionTextureColor";
inline constexpr const char* kProgramColor = "ShaderPositionColor";

class ProgramCache {
public:
    static ProgramCache& shared();
    // Null for a name that was never stored and is no standard one.
    Program* get(const std::string& name);
    void add(const std::string& name, Program* program) { programs_[name] = program; }
    // After a lost context: the standard programs are built again in place.
    void reload();

private:
    std::map<std::string, Ref<Program>> programs_;
};

}  // namespace engine
