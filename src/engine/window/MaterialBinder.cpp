#include "engine/window/MaterialBinder.h"

#include "engine/object/Runtime.h"
#include "engine/render/WorldQuality.h"
#include "engine/window/ProgramTexts.h"

namespace engine {

MaterialBinder::MaterialBinder(GpuTextures& textures) : textures_(textures) {
    auto add = [&](const programs::ProgramSource& text, std::string_view vertex, std::string_view before) {
        programs_.push_back(std::make_unique<Program>(std::string(text.name), vertex,
                                                      std::string(before) + std::string(text.fragment), text.settings));
    };
    for (const auto& text : programs::meshPrograms) add(text, programs::vertex, programs::fragment);
    for (const auto& text : programs::picturePrograms) add(text, programs::fullScreenVertex, programs::pictureFragment);
}

const Program& MaterialBinder::FindProgram(std::string_view name) const {
    for (const auto& program : programs_) {
        if (program->Name() == name) return *program;
    }
    return *programs_.front();
}

const MaterialBinder::ProgramValues& MaterialBinder::Resolve(const Material& material, const Program& program) {
    MaterialEntry& looks = materials_[&material];
    if (!looks.material.Stored()) looks.material = Ptr<const Material>(&material);
    ProgramValues& resolved = looks.resolved[&program];
    const Material& everywhere = Shader::Everywhere();
    if (resolved.version == material.Version() && resolved.globalVersion == everywhere.Version()) return resolved;
    if (last_ == &resolved) last_ = nullptr;
    resolved.program = &program;
    resolved.version = material.Version();
    resolved.globalVersion = everywhere.Version();
    resolved.values.clear();
    resolved.textures.clear();
    const Shader* shader = material.GetShader().Get();
    for (const auto& property : program.Properties()) {
        // "_MainTexPlace" is how "_MainTex" lies on the surface.
        std::string_view name = property.name;
        bool isPlace = name.ends_with("Place");
        if (isPlace) name.remove_suffix(5);
        const Shader::Property* known = shader ? shader->FindProperty(name) : nullptr;
        const Material::Value* value = known || !shader ? material.Find(name) : nullptr;
        if (!value) value = everywhere.Find(name);
        Vec4 numbers = known && !isPlace && property.type != GL_SAMPLER_2D ? known->value : property.defaultValue;
        Ptr<Texture> texture;
        if (value && isPlace) {
            numbers = {value->scale.x, value->scale.y, value->offset.x, value->offset.y};
        } else if (value) {
            if (auto* set = std::get_if<Vec4>(&value->value)) numbers = *set;
            if (auto* set = std::get_if<Ptr<Texture>>(&value->value)) texture = *set;
        }
        resolved.values.push_back(numbers);
        resolved.textures.push_back(std::move(texture));
    }
    return resolved;
}

void MaterialBinder::Apply(const ProgramValues& resolved, const DrawMode& how) {
    const Program& program = *resolved.program;
    const auto& properties = program.Properties();
    for (size_t i = 0; i < properties.size(); ++i) {
        if (properties[i].type != GL_SAMPLER_2D) {
            program.Set(properties[i], resolved.values[i]);
        } else if (!how.onCanvas || properties[i].unit != program.mainTexture) {
            textures_.Bind(properties[i].unit, resolved.textures[i].Get(), how.onCanvas);
        }
    }
}

void MaterialBinder::Set(const State& state) {
    if (state_ == state) return;
    state_ = state;
    bool blends = state.blend == Shader::Blend::Alpha || state.blend == Shader::Blend::Additive;
    (blends ? glEnable : glDisable)(GL_BLEND);
    if (state.blend == Shader::Blend::Alpha)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (state.blend == Shader::Blend::Additive) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    glDepthMask(state.writesDepth);
    (state.testsDepth ? glEnable : glDisable)(GL_DEPTH_TEST);
    (state.bothSides ? glDisable : glEnable)(GL_CULL_FACE);
    glFrontFace(state.mirrored ? GL_CCW : GL_CW);
}

const Program& MaterialBinder::Use(const Material& material, const DrawMode& how) {
    const Shader* shader = material.GetShader().Get();
    std::string_view program = shader ? std::string_view(shader->program) : "unlit";
    const bool whole = !shader || shader->blend != Shader::Blend::Cutout;
    if (program == "lit") {
        const bool shadows = Shared<WorldQuality>().shadows, soft = Shared<WorldQuality>().softShadows;
        if (Shader::Everywhere().HasKeyword("_TORCHLIGHT_ON"))
            program = !shadows ? "lit by torches"
                      : soft   ? "lit by torches with soft shadows"
                               : "lit by torches with shadows";
        else if (shadows)
            program = soft ? "lit with soft shadows" : "lit with shadows";
        else if (whole)
            program = "lit whole";
    }
    if (program == "unlit" && whole && !foggy) program = "plain";
    return UseWith(program, material, how);
}

const Program& MaterialBinder::UseWith(std::string_view name, const Material& material, const DrawMode& how) {
    const Program& program = FindProgram(name);
    const ProgramValues& resolved = Resolve(material, program);
    static const Shader plain;
    const Shader& shader = material.GetShader() ? *material.GetShader() : plain;
    if (used_ != &program) {
        used_ = &program;
        last_ = nullptr;
        program.Use();
        glUniform1i(program.lightsEachPixel, Shader::DrawsFinely());
        if (program.toTorches >= 0) BindTorches(program);
    }
    if (last_ != &resolved || lastOnCanvas_ != how.onCanvas) {
        last_ = &resolved;
        lastOnCanvas_ = how.onCanvas;
        Apply(resolved, how);
        glUniform1i(program.cutsOut, shader.blend == Shader::Blend::Cutout);
    }
    if (how.onCanvas && program.mainTexture >= 0) {
        if (how.glyphs)
            textures_.BindGlyphs(program.mainTexture);
        else
            textures_.Bind(program.mainTexture, how.texture, true);
    }
    Set({.blend = shader.blend,
         .writesDepth = shader.writesDepth,
         .testsDepth = shader.testsDepth && how.testsDepth,
         .bothSides = shader.bothSides || how.flat,
         .mirrored = how.mirrored});
    return program;
}

void MaterialBinder::BindTorches(const Program& program) {
    const Material::Value* place = Shader::Everywhere().Find("TopCameraVP");
    const auto* matrix = place ? std::get_if<Matrix4>(&place->value) : nullptr;
    if (matrix) glUniformMatrix4fv(program.toTorches, 1, GL_FALSE, &matrix->x.x);
    textures_.Bind(Program::torchesUnit, Shader::Everywhere().GetTexture("projTex").Get(), true);
}

void MaterialBinder::InvalidateState() {
    last_ = nullptr;
    used_ = nullptr;
    state_.reset();
}

void MaterialBinder::Tidy() {
    last_ = nullptr;
    const uint32_t everywhere = Shader::Everywhere().Version();
    std::erase_if(materials_, [&](const auto& entry) {
        const auto& [material, resolved] = entry.second;
        if (!material || material->OwnerCount() == 1) return true;
        // Values from before a change may hold textures that are no longer shown.
        return std::ranges::any_of(resolved, [&](const auto& look) {
            return look.second.version != material->Version() || look.second.globalVersion != everywhere;
        });
    });
}

}  // namespace engine
