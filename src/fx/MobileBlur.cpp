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
    if (!CanShow(blurShader)) SetEnabled(false);
}

void MobileBlur::OnDo() {
    const auto* own = GetComponent<engine::Camera>();
    if (!isOpenBlur || !own) return;
    ReturnTexture(cameraRenderTexture);
    int32_t halvings = std::clamp(downsample, 0, 16);
    engine::Vec2 pixels = own->PixelSize();
    auto part = [&](float whole) { return std::max(static_cast<int32_t>(whole) >> halvings, 1); };
    cameraRenderTexture = RenderTexture::Borrow(part(pixels.x), part(pixels.y), 16);

    engine::Ref<engine::Camera> world = IsFirstPage ? CoreEntry::gCameraMgr()->MainCamera() : nullptr;
    engine::Camera& camera = ShaderCamera(shaderCamera, world ? *world : *own, cameraRenderTexture);
    if (!world) camera.layers = engine::LayerMask({"UI"});
    camera.Render();

    if (blurMaterial()) {
        float share = std::ldexp(1.0f, -halvings);
        int32_t first = blurType == BlurType::Standard ? 1 : 3;
        for (int32_t i = 0; i < std::min(blurIterations, 16); ++i) {
            float reach = blurSize * share + static_cast<float>(i);
            blurMaterial()->SetVector("_Parameter", {reach, -reach, 0, 0});
            DrawBlurPass(first);
            DrawBlurPass(first + 1);
        }
    }
    engine::Shader::Everywhere().SetTexture("_blurTexture", cameraRenderTexture);
}

void MobileBlur::DrawBlurPass(int32_t pass) {
    auto softer = RenderTexture::Borrow(cameraRenderTexture->Width(), cameraRenderTexture->Height());
    DrawTexture(cameraRenderTexture, softer, m_blurMaterial.Get(), pass);
    ReturnTexture(cameraRenderTexture);
    cameraRenderTexture = softer;
}

void MobileBlur::OnDisabled() {
    ReleaseMaterial(m_blurMaterial);
    engine::Runtime::Current().DestroyNow(shaderCamera);
    if (!cameraRenderTexture) return;
    // Others may borrow the texture next, and will draw something else into it.
    engine::Material& all = engine::Shader::Everywhere();
    if (all.GetTexture("_blurTexture") == cameraRenderTexture) all.SetTexture("_blurTexture", nullptr);
    ReturnTexture(cameraRenderTexture);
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
    if (!CanShow(fastBloomShader)) SetEnabled(false);
}

}  // namespace QEND
