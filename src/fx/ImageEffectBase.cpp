#include "fx/ImageEffectBase.h"

#include "core/CoreEntry.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {

const engine::Ptr<engine::Material>& GetOrMakeMaterial(engine::Ptr<engine::Material>& own,
                                                       const engine::Ptr<engine::Shader>& shader) {
    if (!own && shader) {
        own = engine::New<engine::Material>(shader);
        own->hidden = true;
    }
    return own;
}

void ReleaseMaterial(engine::Ptr<engine::Material>& own) {
    if (own) own->Release();
    own = nullptr;
}

bool CanShow(const engine::Ptr<engine::Shader>& shader) {
    return engine::ImageEffect::Supported() && shader && shader->Supported();
}

engine::Camera& ShaderCamera(engine::Ref<engine::SceneObject>& object, const engine::Camera& like,
                             const engine::Ptr<engine::RenderTexture>& target) {
    if (!object) {
        object = engine::Runtime::Current().Create("ShaderCamera");
        object->SetHidden(true);
    }
    auto& camera = *object->GetOrAddComponent<engine::Camera>();
    camera.SetEnabled(false);
    camera.GetTransform().SetPosition(like.GetTransform().Position());
    camera.GetTransform().SetRotation(like.GetTransform().Rotation());
    camera.CopySettings(like);
    camera.target = target;
    return camera;
}

void ReturnTexture(engine::Ptr<engine::RenderTexture>& texture) {
    engine::RenderTexture::GiveBack(texture);
    texture = nullptr;
}

engine::Ptr<engine::RenderTexture> BorrowScreenTexture() {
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
    if (!shaderPath.empty()) shader = CoreEntry::gResLoader()->LoadShader(shaderPath);
}

void ImageEffectBase::SetMaterialPath(std::string path) {
    materialPath = std::move(path);
    if (materialPath.empty()) return;
    if (auto loaded = CoreEntry::gResLoader()->LoadMaterial(materialPath)) {
        m_Material = loaded->Copy();
        m_Material->hidden = true;
    }
}

void ImageEffectBase::OnFirstFrame() {
    if (!CanShow(shader)) SetEnabled(false);
}

void ImageEffectBase::OnDisabled() { ReleaseMaterial(m_Material); }

}  // namespace QEND
