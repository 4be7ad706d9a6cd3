// What lies on the layer "Distort" bends the picture behind it: the air over a fire, a wave of pressure. Only while
// CoreEntry.m_bUseDistort is on.
//
// One camera does it with a DistortEffectPreview. With two, the one that sees the world has a DistortEffect and draws
// into a texture, and a later one has a DistortEffectFinal, which shows that texture.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class DistortEffect : public engine::ImageEffect {
public:
    static void Describe(engine::Type<DistortEffect>& type);

    engine::Ptr<engine::Shader> compositeShader;

    const engine::Ptr<engine::Material>& compositeMaterial();
    // The camera's whole picture.
    const engine::Ptr<engine::RenderTexture>& Picture() const { return cameraRenderTexture; }

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnBeforeDrawing() override;
    void OnDisabled() override;

private:
    void MakeTextures();
    void Redirect(bool on);

    engine::Ptr<engine::RenderTexture> cameraRenderTexture, distortRenderTexture;
    engine::Ref<engine::SceneObject> shaderCamera;
    engine::Ptr<engine::Material> m_CompositeMaterial;
};

class DistortEffectFinal : public engine::ImageEffect {
public:
    static void Describe(engine::Type<DistortEffectFinal>& type);

    void OnFirstFrame() override;
    void OnBeforeDrawing() override;

private:
    engine::Ref<DistortEffect> distortEffect;
};

class DistortEffectPreview : public engine::ImageEffect {
public:
    static void Describe(engine::Type<DistortEffectPreview>& type);

    engine::Ptr<engine::Shader> compositeShader;

    const engine::Ptr<engine::Material>& compositeMaterial() { return MakeOwn(m_CompositeMaterial, compositeShader); }

    void OnFirstFrame() override;
    void OnBeforeDrawing() override;
    // Not while nothing in sight bends it.
    bool WorksOnPicture() const override { return bool(cameraRenderTexture); }
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;
    void OnDisabled() override;

private:
    engine::Ptr<engine::RenderTexture> cameraRenderTexture;
    engine::Ref<engine::SceneObject> shaderCamera;
    engine::Ptr<engine::Material> m_CompositeMaterial;
};

}  // namespace QEND
