// The base of effects that rework the picture of a camera through one material of their own. Its shader comes with the
// template, or it is loaded by a path.
#pragma once

#include "engine/render/Camera.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/Material.h"

namespace QEND {

// The material that `shader` gives when first asked for; none without a shader. `own` keeps it.
const engine::Ptr<engine::Material>& MakeOwn(engine::Ptr<engine::Material>& own,
                                             const engine::Ptr<engine::Shader>& shader);
// Releases the material, also for whoever still holds it, and leaves none in `own`.
void Drop(engine::Ptr<engine::Material>& own);
// Whether an effect with this shader can do anything on this device.
bool CanShow(const engine::Ptr<engine::Shader>& shader);

// A camera that draws only when it is told to, made when first asked for. `object` keeps it. It stands where the other
// one does, with all its settings, and draws into this texture.
engine::Camera& ShaderCamera(engine::Ref<engine::SceneObject>& object, const engine::Camera& like,
                             const engine::Ptr<engine::RenderTexture>& target);
// Returns a borrowed texture, and leaves none in `texture`.
void GiveBack(engine::Ptr<engine::RenderTexture>& texture);
// Borrows a texture of the size of the screen.
engine::Ptr<engine::RenderTexture> BorrowScreen();

class ImageEffectBase : public engine::ImageEffect {
public:
    static void Describe(engine::Type<ImageEffectBase>& type);

    const std::string& ShaderPath() const { return shaderPath; }
    void SetShaderPath(std::string path);
    // The effect works with a copy of what lies there.
    const std::string& MaterialPath() const { return materialPath; }
    void SetMaterialPath(std::string path);
    const engine::Ptr<engine::Material>& material() { return MakeOwn(m_Material, shader); }

    engine::Ptr<engine::Shader> shader;

    // Switches itself off where it cannot work.
    void OnFirstFrame() override;
    void OnDisabled() override;

protected:
    std::string shaderPath, materialPath;
    engine::Ptr<engine::Material> m_Material;
};

}  // namespace QEND
