// How surfaces are drawn: which of the window's programs, how it blends, and the properties that materials can set.
// Shaders are small text files; the programs belong to the window.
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
    // A colour or vector, a number (in x), or a texture, which is white while none is set.
    struct Property {
        enum class Kind : uint8_t { Number, Vector, Texture };
        std::string name;
        Kind kind = Kind::Vector;
        Vec4 value;
    };

    // By the name it is asked for; none when there is no such shader.
    static Ptr<Shader> Find(std::string_view name);
    // Makes a shader known under its asset name.
    static void Add(const Ptr<Shader>& shader);

    // Keywords and values that count for all materials unless they set their own; a material without a shader.
    static Material& Everywhere();
    // How fine the window may draw: above 500 bodies are rounder, and each pixel has its own light, not just each
    // corner.
    static int32_t GreatestDetail();
    static void SetGreatestDetail(int32_t detail);
    static bool DrawsFinely() { return GreatestDetail() > 500; }

    // The name it reports, which may differ from the one it is found by.
    const std::string& ReportedName() const { return reportedName.empty() ? Name() : reportedName; }
    bool Supported() const { return supported; }
    const Property* FindProperty(std::string_view name) const;
    const std::string& ProgramOf(int32_t pass) const {
        return pass >= 0 && size_t(pass) < passes.size() ? passes[size_t(pass)] : program;
    }

    std::string reportedName;
    std::string program = "unlit";    // of the window
    std::vector<std::string> passes;  // further ones, by number, of shaders that rework a picture in several steps
    Blend blend = Blend::Opaque;
    bool writesDepth = true;
    bool testsDepth = true;
    bool bothSides = false;
    int32_t queue = 2000;  // lower ones are drawn first; from 2501 on sorted from back to front
    bool supported = true;
    std::vector<Property> properties;
};

}  // namespace engine
