// The base of effects that change the picture of a camera with one material of their own. The material's shader comes
// with the template or is loaded by a path.
#pragma once

#include "engine/render/Camera.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/Material.h"

namespace QEND {

// Returns the material in `material`, which is made from `shader` at the first call; null without a shader.
const engine::Ptr<engine::Material>& GetOrMakeMaterial(engine::Ptr<engine::Material>& material,
                                                       const engine::Ptr<engine::Shader>& shader);
// Releases the material, also for others who still hold it, and sets `material` to null.
void DestroyMaterial(engine::Ptr<engine::Material>& material);
// Returns whether an effect with this shader works on this device.
bool IsImageEffectSupported(const engine::Ptr<engine::Shader>& shader);

// Returns a camera that draws only when it is told to. `cameraObject` keeps it after the first call. It has the place
// and all settings of `original`, and draws into `target`.
engine::Camera& GetOrAddShaderCamera(engine::Ref<engine::SceneObject>& cameraObject, const engine::Camera& original,
                                     const engine::Ptr<engine::RenderTexture>& target);
// Returns a borrowed texture, and sets `texture` to null.
void ReturnTextureToPool(engine::Ptr<engine::RenderTexture>& texture);
// Borrows a texture of the size of the screen.
engine::Ptr<engine::RenderTexture> BorrowScreenSizedTexture();

class ImageEffectBase : public engine::ImageEffect {
public:
    static void Describe(engine::Type<ImageEffectBase>& type);

    const std::string& ShaderPath() const { return shaderPath; }
    void SetShaderPath(std::string path);
    // The path of a material. The effect works with a copy of it.
    const std::string& MaterialPath() const { return materialPath; }
    void SetMaterialPath(std::string path);
    const engine::Ptr<engine::Material>& material() { return GetOrMakeMaterial(m_Material, shader); }

    engine::Ptr<engine::Shader> shader;

    // Switches the effect off if it has no shader or the device can't show it.
    void OnFirstFrame() override;
    void OnDisabled() override;

protected:
    std::string shaderPath, materialPath;
    engine::Ptr<engine::Material> m_Material;
};

}  // namespace QEND
