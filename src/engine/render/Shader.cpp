/*
 * Keeps shaders by name in one shared list, which holds the built-in ones as soon as it is
 * constructed and takes further ones through Register. Find, the global material and the detail
 * setting go through the same list.
 */
#include "engine/render/Shader.h"

#include <unordered_map>

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/render/Material.h"

namespace engine {
namespace {

// The shaders that need no content file.
struct BuiltInShader {
    const char* name;
    const char* reportedName;
    const char* program;
    Shader::Blend blend;
    bool writesDepth;
    int32_t queue;
};
// Opaque and cutout rows write depth and stay below queue 2501. The blended rows don't write
// depth, so that they can't hide what is drawn after them, and use 3000 to be sorted from back to
// front.
constexpr BuiltInShader builtIn[] = {
    {"Diffuse", "", "lit", Shader::Blend::Opaque, true, 2000},
    {"Transparent/Diffuse", "Legacy Shaders/Transparent/Diffuse", "lit", Shader::Blend::Alpha, false, 3000},
    {"Transparent/Cutout/Diffuse", "Legacy Shaders/Transparent/Cutout/Diffuse", "lit", Shader::Blend::Cutout, true,
     2450},
    {"Unlit", "", "unlit", Shader::Blend::Opaque, true, 2000},
    {"Unlit/Transparent", "", "unlit", Shader::Blend::Alpha, false, 3000},
    {"Unlit/Additive", "", "unlit", Shader::Blend::Additive, false, 3000},
    {"VertexColor", "", "unlit", Shader::Blend::Alpha, false, 3000},
};

class ShaderList {
public:
    ShaderList() {
        for (const BuiltInShader& row : builtIn) {
            auto shader = New<Shader>();
            shader->SetName(row.name);
            shader->reportedName = row.reportedName;
            shader->program = row.program;
            shader->blend = row.blend;
            shader->writesDepth = row.writesDepth;
            shader->queue = row.queue;
            // Materials read from files have their values checked against this list, so the
            // built-in shaders have to declare these two as well.
            shader->properties = {{"_Color", Shader::Property::Kind::Vector, {1, 1, 1, 1}},
                                  {"_MainTex", Shader::Property::Kind::Texture, {1, 1, 1, 1}}};
            Add(shader);
        }
    }

    // A later shader replaces an earlier one of the same name, but a reported name never displaces
    // an entry. "Transparent/Diffuse" gets a second entry under its reported name; for "Diffuse"
    // both names are equal, so the second step does nothing.
    void Add(const Ptr<Shader>& shader) {
        byName_[shader->Name()] = shader;
        byName_.try_emplace(shader->ReportedName(), shader);
    }
    Ptr<Shader> Find(std::string_view name) const {
        auto found = byName_.find(std::string(name));
        return found != byName_.end() && found->second ? found->second : nullptr;
    }

    const Ptr<Material> everywhere = New<Material>();
    // Starts above the limit of 500, so high detail is allowed until somebody lowers it.
    int32_t greatestDetail = 1000;

private:
    std::unordered_map<std::string, Ptr<Shader>> byName_;
};

}  // namespace

void Shader::Describe(Type<Shader>& type) {
    type.Base<Asset>()
        .Fields<&Shader::reportedName, &Shader::program, &Shader::passes, &Shader::blend, &Shader::writesDepth,
                &Shader::testsDepth, &Shader::bothSides, &Shader::queue>()
        .Property("supported", &Shader::IsSupported)
        .StaticProperty("everywhere", &Shader::GlobalMaterial)
        .StaticProperty("greatestDetail", &Shader::GreatestDetail, &Shader::SetGreatestDetail)
        .Statics<&Shader::Find>();
}

Ptr<Shader> Shader::Find(std::string_view name) { return Shared<ShaderList>().Find(name); }

void Shader::Register(const Ptr<Shader>& shader) { Shared<ShaderList>().Add(shader); }

Material& Shader::GlobalMaterial() { return *Shared<ShaderList>().everywhere; }

int32_t Shader::GreatestDetail() { return Shared<ShaderList>().greatestDetail; }

void Shader::SetGreatestDetail(int32_t detail) { Shared<ShaderList>().greatestDetail = detail; }

const Shader::Property* Shader::FindProperty(std::string_view name) const {
    // The qualified name is needed, since Shader::Find would hide the helper here.
    return engine::Find(properties, name, &Property::name);
}

}  // namespace engine
