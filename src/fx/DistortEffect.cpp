#include "fx/DistortEffect.h"

#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/render/Renderer.h"
#include "fx/CameraMgr.h"

namespace QEND {
namespace {

using engine::Camera, engine::RenderTexture;

constexpr int32_t layer = engine::LayerNumber("Distort");

bool IsOn() { return engine::Shared<GameSwitches>().m_bUseDistort; }

bool SeesDistortion(const Camera& camera) {
    std::optional<engine::Frustum> space;
    for (const engine::Renderer* renderer : engine::Renderer::AllEnabled()) {
        if (renderer->Owner().Layer() != layer) continue;
        if (!space) space = camera.ViewedSpace();
        if (space->Touches(renderer->GetBounds())) return true;
    }
    return false;
}

}  // namespace

template <class T>
void DistortCamera::DescribeWith(engine::Type<T>& type) {
    type.template Base<engine::ImageEffect>()
        .template Fields<&T::compositeShader>()
        .template Properties<&T::compositeMaterial>()
        .template ScriptOnlyFields<&T::cameraRenderTexture, &T::shaderCamera, &T::m_CompositeMaterial>();
}

void DistortCamera::OnFirstFrame() {
    if (IsOn() && !CanShow(compositeShader)) SetEnabled(false);
}

void DistortCamera::DrawLayer(const Camera& own, const engine::Ptr<RenderTexture>& onto) {
    Camera& camera = ShaderCamera(shaderCamera, own, onto);
    camera.clear = Camera::Clear::Color;
    camera.background = {0, 0, 0, 0};
    camera.layers = engine::LayerMask(layer);
    camera.Render();
    if (compositeMaterial()) m_CompositeMaterial->SetTexture("_DistortTex", onto);
}

void DistortCamera::OnDisabled() {
    ReleaseMaterial(m_CompositeMaterial);
    engine::Runtime::Current().DestroyNow(shaderCamera);
}

// --- The camera of the world

void DistortEffect::Describe(engine::Type<DistortEffect>& type) {
    DescribeWith(type);
    type.ScriptOnlyFields<&DistortEffect::distortRenderTexture>();
}

void DistortEffect::OnFrame() { SetDrawsIntoTexture(IsOn() && CanShow(compositeShader)); }

void DistortEffect::MakeTextures() {
    const auto& device = engine::Shared<engine::Device>();
    int32_t width = std::max(device.screenWidth, 4), height = std::max(device.screenHeight, 4);
    if (cameraRenderTexture && cameraRenderTexture->Width() == width && cameraRenderTexture->Height() == height) return;
    cameraRenderTexture = engine::New<RenderTexture>(width, height, 16);
    distortRenderTexture = engine::New<RenderTexture>(width / 4, height / 4, 16);
}

void DistortEffect::SetDrawsIntoTexture(bool on) {
    auto* own = GetComponent<Camera>();
    if (!own) return;
    if (on) {
        MakeTextures();
        own->target = cameraRenderTexture;
    } else if (cameraRenderTexture && own->target == cameraRenderTexture) {
        own->target = nullptr;
    }
}

void DistortEffect::OnBeforeDrawing() {
    const auto* own = GetComponent<Camera>();
    if (IsOn() && own && distortRenderTexture) DrawLayer(*own, distortRenderTexture);
}

void DistortEffect::OnDisabled() {
    SetDrawsIntoTexture(false);
    DistortCamera::OnDisabled();
}

// --- The camera that shows the texture

void DistortEffectFinal::Describe(engine::Type<DistortEffectFinal>& type) {
    type.Base<engine::ImageEffect>().ScriptOnlyFields<&DistortEffectFinal::distortEffect>();
}

void DistortEffectFinal::OnFirstFrame() {
    auto main = CoreEntry::gCameraMgr()->MainCamera();
    engine::SceneObject* world = main ? &main->Owner() : engine::Runtime::Current().Find("Camera_Battle_main");
    if (world) distortEffect = world->GetComponent<DistortEffect>();
}

void DistortEffectFinal::OnBeforeDrawing() {
    if (!IsOn() || !distortEffect || !distortEffect->Running() || !distortEffect->Picture()) return;
    DrawTexture(distortEffect->Picture(), nullptr, distortEffect->compositeMaterial().Get());
}

// --- A single camera

void DistortEffectPreview::Describe(engine::Type<DistortEffectPreview>& type) { DescribeWith(type); }

void DistortEffectPreview::OnBeforeDrawing() {
    ReturnTexture(cameraRenderTexture);
    const auto* own = GetComponent<Camera>();
    if (!IsOn() || !own || !compositeMaterial() || !SeesDistortion(*own)) return;
    engine::Vec2 pixels = own->PixelSize();
    cameraRenderTexture = RenderTexture::Borrow(static_cast<int32_t>(pixels.x), static_cast<int32_t>(pixels.y), 16);
    DrawLayer(*own, cameraRenderTexture);
}

void DistortEffectPreview::OnImagePass(const engine::Ptr<RenderTexture>& source) {
    DrawTexture(source, nullptr, m_CompositeMaterial.Get());
}

void DistortEffectPreview::OnDisabled() {
    ReturnTexture(cameraRenderTexture);
    DistortCamera::OnDisabled();
}

}  // namespace QEND
