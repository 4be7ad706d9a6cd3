/*
 * Draws the world or the UI into a small texture, blurs it in several rounds and publishes it to
 * all materials as "_blurTexture". Scripts first open the blur with BlurImp and then call OnDo for
 * each new picture; nothing is drawn by itself from frame to frame. The texture in
 * cameraRenderTexture stays borrowed until the next OnDo or until the component is disabled. The
 * other two classes take no part in this.
 */
#include "fx/MobileBlur.h"

#include <cmath>

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "fx/CameraMgr.h"

namespace QEND {

using engine::RenderTexture;

void MobileBlur::Describe(engine::Type<MobileBlur>& type) {
    using Self = MobileBlur;
    type.Base<engine::Component>()
        .Fields<&Self::downsample, &Self::blurSize, &Self::blurIterations, &Self::blurType, &Self::blurShader,
                &Self::IsFirstPage>()
        .ScriptOnlyFields<&Self::isOpenBlur, &Self::m_blurMaterial, &Self::cameraRenderTexture, &Self::shaderCamera>()
        .Properties<&Self::blurMaterial>()
        .Methods<&Self::BlurImp, &Self::OnDo>();
}

void MobileBlur::OnFirstFrame() {
    if (!IsImageEffectSupported(blurShader)) SetEnabled(false);
}

void MobileBlur::OnDo() {
    const auto* ownCamera = GetComponent<engine::Camera>();
    if (!isOpenBlur || !ownCamera) return;
    ReturnTextureToPool(cameraRenderTexture);
    int32_t halvings = std::clamp(downsample, 0, 16);
    engine::Vec2 pixels = ownCamera->SizeInPixels();
    // Each halving is a shift by one bit, and a side never gets shorter than one pixel. With a
    // downsample of 4, 1920 x 1080 becomes 120 x 67.
    auto scaled = [&](float size) { return std::max(static_cast<int32_t>(size) >> halvings, 1); };
    cameraRenderTexture = RenderTexture::Borrow(scaled(pixels.x), scaled(pixels.y), 16);

    // Without a main camera, the first page falls back to the component's own camera and shows the
    // UI.
    engine::Ref<engine::Camera> world = IsFirstPage ? CoreEntry::gCameraMgr()->MainCamera() : nullptr;
    engine::Camera& camera = GetOrAddShaderCamera(shaderCamera, world ? *world : *ownCamera, cameraRenderTexture);
    // This has to be set at each call, since GetOrAddShaderCamera has just copied the settings of
    // the original again.
    if (!world) camera.layers = engine::LayerMask({"UI"});
    camera.Render();

    if (blurMaterial()) {
        // The radius shrinks with the picture, so that the blur looks about as wide at each size.
        // With 4 halvings the share is 0.0625, and a blurSize of 2 gives radii of 0.125, 1.125 and
        // 2.125 in three rounds.
        float share = std::ldexp(1.0f, -halvings);
        // Each type has a pair of passes that run one after the other: 1 and 2 for Standard, 3 and
        // 4 for Sgx.
        int32_t firstPass = blurType == BlurType::Standard ? 1 : 3;
        for (int32_t i = 0; i < std::min(blurIterations, 16); ++i) {
            float radius = blurSize * share + static_cast<float>(i);
            blurMaterial()->SetVector("_Parameter", {radius, -radius, 0, 0});
            DrawBlurPass(firstPass);
            DrawBlurPass(firstPass + 1);
        }
    }
    // Without a material the picture is still published, just not blurred.
    engine::Shader::GlobalMaterial().SetTexture("_blurTexture", cameraRenderTexture);
}

void MobileBlur::DrawBlurPass(int32_t pass) {
    // A pass reads one texture and writes another. The result then takes the place of its source,
    // which goes back to the pool, so the next pass continues from it.
    auto blurred = RenderTexture::Borrow(cameraRenderTexture->Width(), cameraRenderTexture->Height());
    DrawTexture(cameraRenderTexture, blurred, m_blurMaterial.Get(), pass);
    ReturnTextureToPool(cameraRenderTexture);
    cameraRenderTexture = blurred;
}

void MobileBlur::OnDisabled() {
    DestroyMaterial(m_blurMaterial);
    engine::Runtime::Current().DestroyNow(shaderCamera);
    if (!cameraRenderTexture) return;
    // Others may borrow the texture next, and will draw something else into it.
    engine::Material& globalProperties = engine::Shader::GlobalMaterial();
    // Another component may have published its own picture in the meantime, and that one has to
    // stay.
    if (globalProperties.GetTexture("_blurTexture") == cameraRenderTexture)
        globalProperties.SetTexture("_blurTexture", nullptr);
    ReturnTextureToPool(cameraRenderTexture);
}

void BackGroundBlur::Describe(engine::Type<BackGroundBlur>& type) {
    using Self = BackGroundBlur;
    type.Base<engine::Component>()
        .Fields<&Self::downsample, &Self::blurSize, &Self::blurIterations, &Self::blurType, &Self::m_GrayColor,
                &Self::m_CutImage, &Self::rtTempA, &Self::m_Rt, &Self::m_BlurMaterial>();
}

void FastBloom_Fixed::Describe(engine::Type<FastBloom_Fixed>& type) {
    using Self = FastBloom_Fixed;
    type.Base<engine::Component>()
        .Fields<&Self::threshhold, &Self::intensity, &Self::blurSize, &Self::resolution, &Self::blurIterations,
                &Self::blurType, &Self::fastBloomShader>()
        .ScriptOnlyFields<&Self::m_fastBloomMaterial>()
        .Properties<&Self::fastBloomMaterial>();
}

void FastBloom_Fixed::OnFirstFrame() {
    if (!IsImageEffectSupported(fastBloomShader)) SetEnabled(false);
}

}  // namespace QEND
