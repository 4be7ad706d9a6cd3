// One program of the graphics card, with the properties that materials can set on it. Internal to the window.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Matrix4.h"
#include "engine/window/GlObject.h"

namespace engine {

class Program {
public:
    // Compiles the program. `settings` and the text that all programs share are put before both texts. Throws with the
    // driver's message when it refuses them.
    Program(std::string name, std::string_view vertex, std::string_view fragment, std::string_view settings = {});
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    // A uniform whose name begins with "_", which materials can set.
    struct Property {
        std::string name;
        GLint location;
        GLenum type;
        Vec4 defaultValue;  // what it is when nobody sets it
        int unit;           // of a texture
    };
    const std::vector<Property>& Properties() const { return properties_; }
    void Set(const Property& property, const Vec4& value) const;

    const std::string& Name() const { return name_; }
    void Use() const { glUseProgram(program_); }
    // Returns the location of a uniform; -1 when the program does not use it, and setting that does nothing.
    GLint Find(const char* uniform) const { return glGetUniformLocation(program_, uniform); }

    // Locations of uniforms, found once, as every draw needs them.
    GLint firstInstance, cutsOut, lightsEachPixel, toPicture, toTorches;
    int mainTexture = -1;   // the unit of "_MainTex"
    int depthTexture = -1;  // of "_CameraDepthTexture"

    // Texture units that are the same for all programs.
    enum Unit : int { posesUnit, instancesUnit, shadowsUnit, torchesUnit, firstFreeUnit };

private:
    std::string name_;
    GLuint program_;
    std::vector<Property> properties_;
};

}  // namespace engine
