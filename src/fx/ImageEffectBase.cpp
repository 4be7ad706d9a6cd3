/*
 * Holds what the effects on a camera's picture share: making and releasing a material, checking
 * the device, a camera that draws on demand, and borrowed textures. The free functions work on a
 * reference to the caller's own field, so that classes which don't derive from ImageEffectBase can
 * use them too. ImageEffectBase itself loads its shader or material by path and gives up the
 * material when it is disabled.
 */
#include "fx/ImageEffectBase.h"

#include "core/CoreEntry.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {

const engine::Ptr<engine::Material>& GetOrMakeMaterial(engine::Ptr<engine::Material>& material,
                                                       const engine::Ptr<engine::Shader>& shader) {
    // A material that is there already is kept, even if the shader has changed since; only after
    // DestroyMaterial is one made from the new shader.
    if (!material && shader) {
        material = engine::New<engine::Material>(shader);
        material->hidden = true;
    }
    return material;
}

void DestroyMaterial(engine::Ptr<engine::Material>& material) {
    if (material) material->Release();
    material = nullptr;
}

bool IsImageEffectSupported(const engine::Ptr<engine::Shader>& shader) {
    return engine::ImageEffect::AreSupported() && shader && shader->IsSupported();
}

engine::Camera& GetOrAddShaderCamera(engine::Ref<engine::SceneObject>& cameraObject, const engine::Camera& original,
                                     const engine::Ptr<engine::RenderTexture>& target) {
    if (!cameraObject) {
        cameraObject = engine::Runtime::Current().Create("ShaderCamera");
        cameraObject->SetHiddenFromTools(true);
    }
    auto& camera = *cameraObject->GetOrAddComponent<engine::Camera>();
    camera.SetEnabled(false);
    camera.GetTransform().SetPosition(original.GetTransform().Position());
    camera.GetTransform().SetRotation(original.GetTransform().Rotation());
    // The settings are copied at each call, so what a caller changed on the camera after the last
    // call has to be set again. The target follows the copy, so that it is the one that counts.
    camera.CopySettings(original);
    camera.target = target;
    return camera;
}

void ReturnTextureToPool(engine::Ptr<engine::RenderTexture>& texture) {
    engine::RenderTexture::GiveBack(texture);
    texture = nullptr;
}

engine::Ptr<engine::RenderTexture> BorrowScreenSizedTexture() {
    const auto& device = engine::Shared<engine::Device>();
    return engine::RenderTexture::Borrow(device.screenWidth, device.screenHeight, 16);
}

void ImageEffectBase::Describe(engine::Type<ImageEffectBase>& type) {
    using Self = ImageEffectBase;
    type.Base<engine::ImageEffect>()
        .Fields<&Self::shader>()
        .Property<&Self::ShaderPath, &Self::SetShaderPath>()
        .Property<&Self::MaterialPath, &Self::SetMaterialPath>()
        .Properties<&Self::material>()
        .ScriptOnlyFields<&Self::shaderPath, &Self::materialPath, &Self::m_Material>();
}

void ImageEffectBase::SetShaderPath(std::string path) {
    shaderPath = std::move(path);
    // An empty path leaves the present shader in place.
    if (!shaderPath.empty()) shader = CoreEntry::gResLoader()->LoadShader(shaderPath);
}

void ImageEffectBase::SetMaterialPath(std::string path) {
    materialPath = std::move(path);
    if (materialPath.empty()) return;
    if (auto loaded = CoreEntry::gResLoader()->LoadMaterial(materialPath)) {
        // The effect sets values on its material, and the copy keeps them out of the loaded one.
        // If loading fails, the earlier material stays.
        m_Material = loaded->Copy();
        m_Material->hidden = true;
    }
}

void ImageEffectBase::OnFirstFrame() {
    if (!IsImageEffectSupported(shader)) SetEnabled(false);
}

void ImageEffectBase::OnDisabled() { DestroyMaterial(m_Material); }

}  // namespace QEND
