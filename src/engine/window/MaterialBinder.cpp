/*
 * Turns a material into the state of the card in three steps, each of which is skipped while its
 * result still holds: the current program, the uniforms and textures of a material for that
 * program, and the fixed state for blending, depth and culling. `Use` picks a program name from
 * the shader, the quality settings and the fog, and hands over to `UseProgram`, which looks the
 * program up, resolves the values and sends what has changed. The skipping rests on what was sent
 * last, so whoever changes the card's state directly has to call `InvalidateState` before the next
 * use.
 */
#include "engine/window/MaterialBinder.h"

#include "engine/object/Runtime.h"
#include "engine/render/WorldQuality.h"
#include "engine/window/ProgramTexts.h"

namespace engine {

MaterialBinder::MaterialBinder(GpuTextures& textures) : textures_(textures) {
    auto add = [&](const programs::ProgramSource& source, std::string_view vertex, std::string_view sharedText) {
        programs_.push_back(std::make_unique<Program>(
            std::string(source.name), vertex, std::string(sharedText) + std::string(source.fragment), source.settings));
    };
    // The mesh programs go in first, since the front of the list is what `FindProgramOrFirst`
    // falls back to.
    for (const auto& source : programs::meshPrograms) add(source, programs::vertex, programs::fragment);
    for (const auto& source : programs::picturePrograms)
        add(source, programs::fullScreenVertex, programs::pictureFragment);
}

// An unknown name is no error: it yields the first program, so the thing is still drawn, though
// with another look. The list must not be empty.
const Program& MaterialBinder::FindProgramOrFirst(std::string_view name) const {
    for (const auto& program : programs_) {
        if (program->Name() == name) return *program;
    }
    return *programs_.front();
}

// Looks for a value in the material, then in the global material, then in the shader's default,
// then in the program's. The result stays in a node of a map, whose address outlives later
// insertions, so `lastValues_` may point to it.
const MaterialBinder::ProgramValues& MaterialBinder::Resolve(const Material& material, const Program& program) {
    MaterialEntry& entry = materials_[&material];
    if (!entry.material.Stored()) entry.material = Ptr<const Material>(&material);
    ProgramValues& programValues = entry.valuesByProgram[&program];
    const Material& globalMaterial = Shader::GlobalMaterial();
    // Both versions have to match, because any of the values may have come from the global
    // material.
    if (programValues.version == material.Version() && programValues.globalVersion == globalMaterial.Version())
        return programValues;
    // The values are rewritten at the same address. Without forgetting them here, `UseProgram`
    // would compare equal pointers and never send the new ones.
    if (lastValues_ == &programValues) lastValues_ = nullptr;
    programValues.program = &program;
    programValues.version = material.Version();
    programValues.globalVersion = globalMaterial.Version();
    programValues.values.clear();
    programValues.textures.clear();
    const Shader* shader = material.GetShader().Get();
    for (const auto& property : program.Properties()) {
        // "_MainTexPlace" is how "_MainTex" lies on the surface.
        std::string_view name = property.name;
        // A texture and its place are read from the same stored value: "_MainTexPlace" loses its
        // last five letters and is looked up as "_MainTex".
        bool isPlace = name.ends_with("Place");
        if (isPlace) name.remove_suffix(5);
        const Shader::Property* shaderProperty = shader ? shader->FindProperty(name) : nullptr;
        // A shader that doesn't declare the property hides what the material holds under that
        // name. Without a shader, the material's own values count.
        const Material::Value* value = shaderProperty || !shader ? material.Find(name) : nullptr;
        if (!value) value = globalMaterial.Find(name);
        // The shader's default is numbers, so it doesn't serve for a texture or its place. Those
        // start from the program's default.
        Vec4 numbers = shaderProperty && !isPlace && property.type != GL_SAMPLER_2D ? shaderProperty->value
                                                                                    : property.defaultValue;
        Ptr<Texture> texture;
        if (value && isPlace) {
            // Scale comes first, then offset: a scale of (2, 2) with an offset of (0.5, 0) becomes
            // {2, 2, 0.5, 0}.
            numbers = {value->scale.x, value->scale.y, value->offset.x, value->offset.y};
        } else if (value) {
            // A value of another type, such as a matrix, changes neither, so the default numbers
            // stay.
            if (auto* set = std::get_if<Vec4>(&value->value)) numbers = *set;
            if (auto* set = std::get_if<Ptr<Texture>>(&value->value)) texture = *set;
        }
        // Both lists grow by one for each property, used or not, since `Apply` finds them by the
        // property's index.
        programValues.values.push_back(numbers);
        programValues.textures.push_back(std::move(texture));
    }
    return programValues;
}

// Expects the program of these values to be current already.
void MaterialBinder::Apply(const ProgramValues& values, const DrawMode& mode) {
    const Program& program = *values.program;
    const auto& properties = program.Properties();
    for (size_t i = 0; i < properties.size(); ++i) {
        // On a canvas the main texture is left out here: `UseProgram` binds the one of the graphic
        // afterwards.
        if (properties[i].type != GL_SAMPLER_2D) {
            program.Set(properties[i], values.values[i]);
        } else if (!mode.onCanvas || properties[i].unit != program.mainTexture) {
            textures_.Bind(properties[i].unit, values.textures[i].Get(), mode.onCanvas);
        }
    }
}

void MaterialBinder::SetState(const State& state) {
    // After `InvalidateState` there is no state to compare with, so nothing is equal and all of it
    // is set.
    if (state_ == state) return;
    state_ = state;
    bool blends = state.blend == Shader::Blend::Alpha || state.blend == Shader::Blend::Additive;
    (blends ? glEnable : glDisable)(GL_BLEND);
    // Alpha has its own factors, so that coverage adds up: 0.5 drawn over 0.5 gives 0.5 + 0.5 *
    // 0.5 = 0.75.
    if (state.blend == Shader::Blend::Alpha)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // Light is added to the colour, while the alpha of the picture stays as it was.
    if (state.blend == Shader::Blend::Additive) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    glDepthMask(state.writesDepth);
    (state.testsDepth ? glEnable : glDisable)(GL_DEPTH_TEST);
    (state.bothSides ? glDisable : glEnable)(GL_CULL_FACE);
    // Front faces run clockwise. Mirroring turns them round, and without the switch culling would
    // remove the outer sides.
    glFrontFace(state.mirrored ? GL_CCW : GL_CW);
}

const Program& MaterialBinder::Use(const Material& material, const DrawMode& mode) {
    const Shader* shader = material.GetShader().Get();
    std::string_view program = shader ? std::string_view(shader->program) : "unlit";
    const bool whole = !shader || shader->blend != Shader::Blend::Cutout;
    // Soft shadows count only while shadows are on. A cutout material without torches and shadows
    // keeps plain "lit", as "lit whole" is for surfaces without holes.
    if (program == "lit") {
        const bool shadows = Shared<WorldQuality>().shadows, soft = Shared<WorldQuality>().softShadows;
        if (Shader::GlobalMaterial().HasKeyword("_TORCHLIGHT_ON"))
            program = !shadows ? "lit by torches"
                      : soft   ? "lit by torches with soft shadows"
                               : "lit by torches with shadows";
        else if (shadows)
            program = soft ? "lit with soft shadows" : "lit with shadows";
        else if (whole)
            program = "lit whole";
    }
    // "plain" is for surfaces that need neither holes nor fog, so `foggy` has to be set before the
    // draws it concerns.
    if (program == "unlit" && whole && !foggy) program = "plain";
    return UseProgram(program, material, mode);
}

const Program& MaterialBinder::UseProgram(std::string_view programName, const Material& material,
                                          const DrawMode& mode) {
    const Program& program = FindProgramOrFirst(programName);
    const ProgramValues& programValues = Resolve(material, program);
    static const Shader plain;
    const Shader& shader = material.GetShader() ? *material.GetShader() : plain;
    if (currentProgram_ != &program) {
        currentProgram_ = &program;
        lastValues_ = nullptr;
        program.Use();
        // Sent only when the program changes or after `InvalidateState`, as is the torch light. A
        // setting changed in between shows from then on.
        glUniform1i(program.lightsEachPixel, Shader::IsHighDetailAllowed());
        if (program.toTorches >= 0) BindTorchLightTexture(program);
    }
    // The canvas flag counts as well, since `Apply` leaves out the main texture there and binds
    // the others differently.
    if (lastValues_ != &programValues || lastOnCanvas_ != mode.onCanvas) {
        lastValues_ = &programValues;
        lastOnCanvas_ = mode.onCanvas;
        Apply(programValues, mode);
        glUniform1i(program.cutsOut, shader.blend == Shader::Blend::Cutout);
    }
    // Stands outside the check above, because graphics that share one material may each have
    // another texture.
    if (mode.onCanvas && program.mainTexture >= 0) {
        if (mode.usesGlyphAtlas)
            textures_.BindGlyphs(program.mainTexture);
        else
            textures_.Bind(program.mainTexture, mode.texture, true);
    }
    SetState({.blend = shader.blend,
              .writesDepth = shader.writesDepth,
              .testsDepth = shader.testsDepth && mode.testsDepth,
              .bothSides = shader.bothSides || mode.showsBothSides,
              .mirrored = mode.mirrored});
    return program;
}

void MaterialBinder::BindTorchLightTexture(const Program& program) {
    const Material::Value* value = Shader::GlobalMaterial().Find("TopCameraVP");
    const auto* matrix = value ? std::get_if<Matrix4>(&value->value) : nullptr;
    // If the global value is missing or isn't a matrix, the uniform keeps what it had.
    if (matrix) glUniformMatrix4fv(program.toTorches, 1, GL_FALSE, &matrix->x.x);
    textures_.Bind(Program::torchesUnit, Shader::GlobalMaterial().GetTexture("projTex").Get(), true);
}

void MaterialBinder::InvalidateState() {
    lastValues_ = nullptr;
    currentProgram_ = nullptr;
    state_.reset();
}

void MaterialBinder::DropOutdatedValues() {
    // The entry it points to may be erased below.
    lastValues_ = nullptr;
    const uint32_t globalVersion = Shader::GlobalMaterial().Version();
    std::erase_if(materials_, [&](const auto& entry) {
        const auto& [material, valuesByProgram] = entry.second;
        // A count of one means that only this cache still holds the material.
        if (!material || material->OwnerCount() == 1) return true;
        // Values from before a change may hold textures that are no longer shown.
        return std::ranges::any_of(valuesByProgram, [&](const auto& values) {
            // One outdated program is enough to drop the whole entry. If the material is still in
            // use, `Resolve` builds it again.
            return values.second.version != material->Version() || values.second.globalVersion != globalVersion;
        });
    });
}

}  // namespace engine
