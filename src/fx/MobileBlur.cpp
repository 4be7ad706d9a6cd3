#include "fx/MobileBlur.h"

#include <cmath>

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "fx/CameraMgr.h"

namespace QEND {

using engine::RenderTexture;

void MobileBlur::Describe(engine::Type<MobileBlur>& type) {
    type.Base<engine::Component>()
        .Field("downsample", &MobileBlur::downsample)
        .Field("blurSize", &MobileBlur::blurSize)
        .Field("blurIterations", &MobileBlur::blurIterations)
        .Field("blurType", &MobileBlur::blurType)
        .Field("blurShader", &MobileBlur::blurShader)
        .Field("IsFirstPage", &MobileBlur::IsFirstPage)
        .State("isOpenBlur", &MobileBlur::isOpenBlur)
        .State("m_blurMaterial", &MobileBlur::m_blurMaterial)
        .State("cameraRenderTexture", &MobileBlur::cameraRenderTexture)
        .State("shaderCamera", &MobileBlur::shaderCamera)
        .Property("blurMaterial", &MobileBlur::blurMaterial)
        .Method("BlurImp", &MobileBlur::BlurImp)
        .Method("OnDo", &MobileBlur::OnDo);
}

void MobileBlur::OnFirstFrame() {
    if (!CanShow(blurShader)) SetEnabled(false);
}

void MobileBlur::OnDo() {
    const auto* own = GetComponent<engine::Camera>();
    if (!isOpenBlur || !own) return;
    GiveBack(cameraRenderTexture);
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
        for (int32_t i = 0; i < blurIterations; ++i) {
            float reach = blurSize * share + static_cast<float>(i);
            blurMaterial()->SetVector("_Parameter", {reach, -reach, 0, 0});
            Soften(first);
            Soften(first + 1);
        }
    }
    engine::Shader::Everywhere().SetTexture("_blurTexture", cameraRenderTexture);
}

void MobileBlur::Soften(int32_t pass) {
    auto softer = RenderTexture::Borrow(cameraRenderTexture->Width(), cameraRenderTexture->Height());
    DrawTexture(cameraRenderTexture, softer, m_blurMaterial.Get(), pass);
    GiveBack(cameraRenderTexture);
    cameraRenderTexture = softer;
}

void MobileBlur::OnDisabled() {
    Drop(m_blurMaterial);
    engine::Runtime::Current().DestroyNow(shaderCamera);
    if (!cameraRenderTexture) return;
    // It will soon show something else.
    engine::Material& all = engine::Shader::Everywhere();
    if (all.GetTexture("_blurTexture") == cameraRenderTexture) all.SetTexture("_blurTexture", nullptr);
    GiveBack(cameraRenderTexture);
}

void BackGroundBlur::Describe(engine::Type<BackGroundBlur>& type) {
    type.Base<engine::Component>()
        .Field("downsample", &BackGroundBlur::downsample)
        .Field("blurSize", &BackGroundBlur::blurSize)
        .Field("blurIterations", &BackGroundBlur::blurIterations)
        .Field("blurType", &BackGroundBlur::blurType)
        .Field("m_GrayColor", &BackGroundBlur::m_GrayColor)
        .Field("m_CutImage", &BackGroundBlur::m_CutImage)
        .Field("rtTempA", &BackGroundBlur::rtTempA)
        .Field("m_Rt", &BackGroundBlur::m_Rt)
        .Field("m_BlurMaterial", &BackGroundBlur::m_BlurMaterial);
}

void FastBloom_Fixed::Describe(engine::Type<FastBloom_Fixed>& type) {
    type.Base<engine::Component>()
        .Field("threshhold", &FastBloom_Fixed::threshhold)
        .Field("intensity", &FastBloom_Fixed::intensity)
        .Field("blurSize", &FastBloom_Fixed::blurSize)
        .Field("resolution", &FastBloom_Fixed::resolution)
        .Field("blurIterations", &FastBloom_Fixed::blurIterations)
        .Field("blurType", &FastBloom_Fixed::blurType)
        .Field("fastBloomShader", &FastBloom_Fixed::fastBloomShader)
        .State("m_fastBloomMaterial", &FastBloom_Fixed::m_fastBloomMaterial)
        .Property("fastBloomMaterial", &FastBloom_Fixed::fastBloomMaterial);
}

void FastBloom_Fixed::OnFirstFrame() {
    if (!CanShow(fastBloomShader)) SetEnabled(false);
}

}  // namespace QEND
