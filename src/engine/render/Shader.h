// How surfaces are drawn: with which of the window's programs, how they blend with what is behind them, and which
// properties materials can set. Shaders are small text files; the programs belong to the window.
#pragma once

#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/render/Texture.h"

namespace engine {

class AssetReaders;
class Material;

class Shader : public Asset {
public:
    static void Describe(Type<Shader>& type);
    static void AddReaders(AssetReaders& readers);

    enum class Blend : uint8_t { Opaque, Cutout, Alpha, Additive };
    // A property that materials can set: a colour or vector, a number (in `value.x`), or a texture, which is white
    // until one is set.
    struct Property {
        enum class Kind : uint8_t { Number, Vector, Texture };
        std::string name;
        Kind kind = Kind::Vector;
        Vec4 value;
    };

    // Returns the shader with this name, which may also be the name that it reports; none if there is none.
    static Ptr<Shader> Find(std::string_view name);
    // Makes a shader known, so that Find returns it.
    static void Register(const Ptr<Shader>& shader);

    // A material without a shader. Its keywords and values count for all materials that don't set their own.
    static Material& GlobalMaterial();
    // How finely the window may draw. Above 500, bodies are rounder, and the light is worked out for each pixel, not
    // just for each corner.
    static int32_t GreatestDetail();
    static void SetGreatestDetail(int32_t detail);
    static bool IsHighDetailAllowed() { return GreatestDetail() > 500; }

    // The name that materials report as their shader's; it may differ from `Name`.
    const std::string& ReportedName() const { return reportedName.empty() ? Name() : reportedName; }
    // Always true: the window can draw all shaders.
    bool IsSupported() const { return true; }
    const Property* FindProperty(std::string_view name) const;
    const std::string& ProgramForPass(int32_t pass) const {
        return pass >= 0 && size_t(pass) < passes.size() ? passes[size_t(pass)] : program;
    }

    std::string reportedName;
    std::string program = "unlit";  // the name of one of the window's programs
    // further programs by the number of the pass, for shaders that change a picture in several passes
    std::vector<std::string> passes;
    Blend blend = Blend::Opaque;
    bool writesDepth = true;
    bool testsDepth = true;
    bool bothSides = false;
    int32_t queue = 2000;  // lower ones are drawn first; from 2501 on sorted from back to front
    std::vector<Property> properties;
};

}  // namespace engine
