// Makes a blurred picture of the world or of the UI, for the background of a dialog, when scripts ask for it. Materials
// find it as "_blurTexture".
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class MobileBlur : public engine::Component {
public:
    static void Describe(engine::Type<MobileBlur>& type);

    enum class BlurType : int32_t { Standard, Sgx };  // which passes of the shader are used

    int32_t downsample = 4;  // how often the picture's size is halved
    float blurSize = 0;
    int32_t blurIterations = 3;
    BlurType blurType = BlurType::Standard;
    engine::Ptr<engine::Shader> blurShader;
    bool IsFirstPage = false;  // true: what the main camera sees; false: the UI

    void BlurImp(bool open) { isOpenBlur = open; }
    void OnDo();
    const engine::Ptr<engine::Material>& blurMaterial() { return GetOrMakeMaterial(m_blurMaterial, blurShader); }

    void OnFirstFrame() override;
    void OnDisabled() override;

private:
    void DrawBlurPass(int32_t pass);

    bool isOpenBlur = false;
    engine::Ptr<engine::Material> m_blurMaterial;
    engine::Ptr<engine::RenderTexture> cameraRenderTexture;
    engine::Ref<engine::SceneObject> shaderCamera;
};

// The two classes below only keep settings for scripts.
class BackGroundBlur : public engine::Component {
public:
    static void Describe(engine::Type<BackGroundBlur>& type);

    enum class BlurType : int32_t { Standard, Sgx };

    int32_t downsample = 4;
    float blurSize = 0;
    int32_t blurIterations = 6;
    BlurType blurType = BlurType::Standard;
    engine::Color m_GrayColor{0.7f, 0.7f, 0.7f, 1};
    engine::Ptr<engine::Texture> m_CutImage;
    engine::Ptr<engine::RenderTexture> rtTempA, m_Rt;
    engine::Ptr<engine::Material> m_BlurMaterial;
};

class FastBloom_Fixed : public engine::Component {
public:
    static void Describe(engine::Type<FastBloom_Fixed>& type);

    enum class Resolution : int32_t { Low, High };
    enum class BlurType : int32_t { Standard, Sgx };

    float threshhold = 0.25f, intensity = 0.75f, blurSize = 1;
    Resolution resolution = Resolution::Low;
    int32_t blurIterations = 1;
    BlurType blurType = BlurType::Standard;
    engine::Ptr<engine::Shader> fastBloomShader;

    const engine::Ptr<engine::Material>& fastBloomMaterial() {
        return GetOrMakeMaterial(m_fastBloomMaterial, fastBloomShader);
    }

    void OnFirstFrame() override;
    void OnDisabled() override { DestroyMaterial(m_fastBloomMaterial); }

private:
    engine::Ptr<engine::Material> m_fastBloomMaterial;
};

}  // namespace QEND
