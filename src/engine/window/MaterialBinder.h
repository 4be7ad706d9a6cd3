// Brings the graphics card into the state in which a material is drawn. Internal to the window.
#pragma once

#include <map>
#include <memory>
#include <unordered_map>

#include "engine/render/Material.h"
#include "engine/window/GpuTextures.h"
#include "engine/window/Program.h"

namespace engine {

class MaterialBinder {
public:
    explicit MaterialBinder(GpuTextures& textures);

    struct DrawMode {
        bool mirrored = false;        // triangles run the other way round
        bool showsBothSides = false;  // has no inside: both sides show
        bool onCanvas = false;        // a picture of the UI
        bool testsDepth = true;       // false for things that lie over everything
        // The texture of a UI graphic, in place of the material's.
        const Texture* texture = nullptr;
        bool usesGlyphAtlas = false;
    };
    // Makes the next draws use this material. Returns its program, for the values that belong to a single draw.
    const Program& Use(const Material& material, const DrawMode& mode);
    // Does what `Use` does, with another program in place of the material's: "shadow", "projector", "copy" or one of
    // the further passes of its shader.
    const Program& UseProgram(std::string_view programName, const Material& material, const DrawMode& mode);

    // Whether there is fog between the camera and what is drawn.
    bool foggy = false;

    // Has to be called before each pass: the state of the card may have been changed in the meantime.
    void InvalidateState();
    // Drops the values of materials that are gone or have changed.
    void DropOutdatedValues();

private:
    // A material's values in the order of its program's properties.
    struct ProgramValues {
        const Program* program = nullptr;
        uint32_t version = 0, globalVersion = 0;
        std::vector<Vec4> values;
        std::vector<Ptr<Texture>> textures;
    };
    struct MaterialEntry {
        Ptr<const Material> material;  // kept, so that no other can take its address
        std::map<const Program*, ProgramValues> valuesByProgram;
    };
    struct State {
        Shader::Blend blend = Shader::Blend::Opaque;
        bool writesDepth = true, testsDepth = true, bothSides = false, mirrored = false;
        bool operator==(const State&) const = default;
    };

    const Program& FindProgramOrFirst(std::string_view name) const;
    const ProgramValues& Resolve(const Material& material, const Program& program);
    void Apply(const ProgramValues& values, const DrawMode& mode);
    void SetState(const State& state);
    // Binds the picture of a camera that looks from above, which is light on everything below it.
    void BindTorchLightTexture(const Program& program);

    GpuTextures& textures_;
    std::vector<std::unique_ptr<Program>> programs_;
    std::unordered_map<const Material*, MaterialEntry> materials_;
    const ProgramValues* lastValues_ = nullptr;
    bool lastOnCanvas_ = false;
    const Program* currentProgram_ = nullptr;
    std::optional<State> state_;
};

}  // namespace engine
