/*
 * Builds a program from two shader texts and then reads from the driver which uniforms it has.
 * Fixed texture units and the block `View` are bound once here, while uniforms beginning with "_"
 * become properties with a type, default and, for textures, a unit. A failure at any step throws,
 * so a finished object holds a linked program.
 */
#include "engine/window/Program.h"

#include <stdexcept>

#include "engine/window/ProgramTexts.h"

namespace engine {
namespace {

// Serves shaders and programs alike, as the caller passes the matching pair of GL functions. The
// length counts the closing zero.
template <class GetLength, class GetText>
std::string ReadMessage(GLuint object, GetLength getLength, GetText getText) {
    GLint length = 0;
    getLength(object, GL_INFO_LOG_LENGTH, &length);
    std::string message(static_cast<size_t>(length), '\0');
    getText(object, length, nullptr, message.data());
    return message;
}

void Compile(GLuint program, const std::string& name, GLenum stage, std::string_view settings, std::string_view text) {
    GLuint shader = glCreateShader(stage);
    std::string source = "#version 330 core\n";
    for (std::string_view part : {settings, programs::common, text}) source += part;
    const char* start = source.data();
    auto length = static_cast<GLint>(source.size());
    glShaderSource(shader, 1, &start, &length);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    std::string message = isCompiled ? std::string() : ReadMessage(shader, glGetShaderiv, glGetShaderInfoLog);
    glAttachShader(program, shader);
    // The shader is only marked for deletion while it is attached, so it goes away with the
    // program, also after the throw below.
    glDeleteShader(shader);
    if (!isCompiled) throw std::runtime_error("the graphics card does not take the program " + name + ": " + message);
}

}  // namespace

Program::Program(std::string name, std::string_view vertex, std::string_view fragment, std::string_view settings)
    : name_(std::move(name)), program_(glCreateProgram()) {
    try {
        Compile(program_, name_, GL_VERTEX_SHADER, settings, vertex);
        Compile(program_, name_, GL_FRAGMENT_SHADER, settings, fragment);
        glLinkProgram(program_);
        GLint isLinked = 0;
        glGetProgramiv(program_, GL_LINK_STATUS, &isLinked);
        if (!isLinked)
            throw std::runtime_error(name_ + ": " + ReadMessage(program_, glGetProgramiv, glGetProgramInfoLog));
    } catch (...) {
        // The destructor does not run when a constructor throws, so the program has to be deleted
        // here.
        glDeleteProgram(program_);
        throw;
    }
    // glUniform calls act on the program in use, so this comes before all of them.
    Use();
    firstInstance = Find("firstInstance");
    cutsOut = Find("cutsOut");
    lightsEachPixel = Find("lightsEachPixel");
    toPicture = Find("toPicture");
    toTorches = Find("TopCameraVP");
    glUniform1i(Find("poses"), posesUnit);
    glUniform1i(Find("instances"), instancesUnit);
    glUniform1i(Find("shadows"), shadowsUnit);
    glUniform1i(Find("projTex"), torchesUnit);
    if (GLuint view = glGetUniformBlockIndex(program_, "View"); view != GL_INVALID_INDEX)
        glUniformBlockBinding(program_, view, 0);

    GLint count = 0;
    glGetProgramiv(program_, GL_ACTIVE_UNIFORMS, &count);
    // The first "_" texture gets unit 4, the next 5, clear of the four shared units.
    int unit = firstFreeUnit;
    for (GLint i = 0; i < count; ++i) {
        char text[64];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(program_, static_cast<GLuint>(i), sizeof text, nullptr, &size, &type, text);
        if (text[0] != '_') continue;
        Property property{text, Find(text), type, {}, -1};
        if (type == GL_SAMPLER_2D) {
            property.unit = unit++;
            glUniform1i(property.location, property.unit);
            if (property.name == "_MainTex") mainTexture = property.unit;
            if (property.name == "_CameraDepthTexture") depthTexture = property.unit;
        } else {
            // Reads back the initial value in the shader text: `_Cutoff = 0.5` gives x = 0.5.
            // There is room for four floats, so such a uniform must not be larger than a vec4.
            glGetUniformfv(program_, property.location, &property.defaultValue.x);
        }
        properties_.push_back(std::move(property));
    }
}

Program::~Program() { glDeleteProgram(program_); }

// The program must be in use. A float takes only x; other types are set as a vec4.
void Program::Set(const Property& property, const Vec4& value) const {
    if (property.type == GL_FLOAT)
        glUniform1f(property.location, value.x);
    else
        glUniform4fv(property.location, 1, &value.x);
}

}  // namespace engine
