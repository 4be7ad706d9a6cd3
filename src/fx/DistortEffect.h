// Bends the picture behind things on the layer "Distort": the air over a fire, a wave of pressure. It does so only
// while CoreEntry.m_bUseDistort is on.
//
// A single camera needs a DistortEffectPreview. With two cameras, the one that sees the world has a DistortEffect and
// draws into a texture, and a later one has a DistortEffectFinal, which shows that texture.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

// The base of the two effects that draw the layer.
class DistortCamera : public engine::ImageEffect {
public:
    engine::Ptr<engine::Shader> compositeShader;

    const engine::Ptr<engine::Material>& compositeMaterial() {
        return GetOrMakeMaterial(m_CompositeMaterial, compositeShader);
    }

    void OnFirstFrame() override;
    void OnDisabled() override;

protected:
    template <class T>
    static void DescribeCommonFields(engine::Type<T>& type);
    // Draws the layer alone, as `viewCamera` sees it, and gives the picture to the material.
    void DrawDistortLayer(const engine::Camera& viewCamera, const engine::Ptr<engine::RenderTexture>& target);

    engine::Ptr<engine::RenderTexture> cameraRenderTexture;
    engine::Ref<engine::SceneObject> shaderCamera;
    engine::Ptr<engine::Material> m_CompositeMaterial;
};

class DistortEffect : public DistortCamera {
public:
    static void Describe(engine::Type<DistortEffect>& type);

    // The texture into which the camera draws the world while the distortion is on. Null until it has been on once.
    const engine::Ptr<engine::RenderTexture>& WorldTexture() const { return cameraRenderTexture; }

    void OnFrame() override;
    void OnBeforeDrawing() override;
    void OnDisabled() override;

private:
    void FitTexturesToScreen();
    void SetDrawsIntoTexture(bool on);

    engine::Ptr<engine::RenderTexture> distortRenderTexture;
};

class DistortEffectFinal : public engine::ImageEffect {
public:
    static void Describe(engine::Type<DistortEffectFinal>& type);

    void OnFirstFrame() override;
    void OnBeforeDrawing() override;

private:
    engine::Ref<DistortEffect> distortEffect;
};

class DistortEffectPreview : public DistortCamera {
public:
    static void Describe(engine::Type<DistortEffectPreview>& type);

    void OnBeforeDrawing() override;
    // Returns false while nothing in sight bends the picture.
    bool ChangesPicture() const override { return bool(cameraRenderTexture); }
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;
    void OnDisabled() override;
};

}  // namespace QEND
