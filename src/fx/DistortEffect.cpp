/*
 * Draws the distorting layer alone with a helper camera and hands the picture to a material that
 * bends the world with it. In DistortEffect, cameraRenderTexture holds the world and a smaller
 * texture the distortion; DistortEffectFinal then draws the world through that material. In
 * DistortEffectPreview, the same field holds the distortion, and the image pass does the bending.
 * The game switch is asked again while drawing, so it works at runtime.
 */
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

constexpr int32_t distortLayer = engine::LayerNumber("Distort");

bool IsDistortionOn() { return engine::Shared<GameSwitches>().m_bUseDistort; }

bool SeesDistortion(const Camera& camera) {
    std::optional<engine::Frustum> space;
    for (const engine::Renderer* renderer : engine::Renderer::AllEnabled()) {
        if (renderer->Owner().Layer() != distortLayer) continue;
        // The viewed space is worked out at the first renderer on the layer, so a scene without
        // such renderers costs only the walk.
        if (!space) space = camera.ViewedSpace();
        if (space->Touches(renderer->GetBounds())) return true;
    }
    return false;
}

}  // namespace

// The body stands in this source file, so only classes described here can use it; a derived class
// elsewhere would not link.
template <class T>
void DistortCamera::DescribeCommonFields(engine::Type<T>& type) {
    type.template Base<engine::ImageEffect>()
        .template Fields<&T::compositeShader>()
        .template Properties<&T::compositeMaterial>()
        .template ScriptOnlyFields<&T::cameraRenderTexture, &T::shaderCamera, &T::m_CompositeMaterial>();
}

void DistortCamera::OnFirstFrame() {
    if (IsDistortionOn() && !IsImageEffectSupported(compositeShader)) SetEnabled(false);
}

void DistortCamera::DrawDistortLayer(const Camera& viewCamera, const engine::Ptr<RenderTexture>& target) {
    Camera& camera = GetOrAddShaderCamera(shaderCamera, viewCamera, target);
    camera.clear = Camera::Clear::Color;
    // Where nothing distorts, the texture keeps this zero colour.
    camera.background = {0, 0, 0, 0};
    camera.layers = engine::LayerMask(distortLayer);
    camera.Render();
    // The call makes the material if it is missing, so the member may be used directly after it.
    if (compositeMaterial()) m_CompositeMaterial->SetTexture("_DistortTex", target);
}

void DistortCamera::OnDisabled() {
    DestroyMaterial(m_CompositeMaterial);
    engine::Runtime::Current().DestroyNow(shaderCamera);
}

// --- The camera of the world

void DistortEffect::Describe(engine::Type<DistortEffect>& type) {
    DescribeCommonFields(type);
    type.ScriptOnlyFields<&DistortEffect::distortRenderTexture>();
}

// Repeated in each frame, so a changed switch or screen size takes effect without enabling the
// component again.
void DistortEffect::OnFrame() { SetDrawsIntoTexture(IsDistortionOn() && IsImageEffectSupported(compositeShader)); }

void DistortEffect::FitTexturesToScreen() {
    const auto& device = engine::Shared<engine::Device>();
    // At least 4 pixels, so that a quarter is at least 1. A screen of 1920 x 1080 gets a
    // distortion texture of 480 x 270.
    int32_t width = std::max(device.screenWidth, 4), height = std::max(device.screenHeight, 4);
    if (cameraRenderTexture && cameraRenderTexture->Width() == width && cameraRenderTexture->Height() == height) return;
    cameraRenderTexture = engine::New<RenderTexture>(width, height, 16);
    distortRenderTexture = engine::New<RenderTexture>(width / 4, height / 4, 16);
}

void DistortEffect::SetDrawsIntoTexture(bool on) {
    auto* ownCamera = GetComponent<Camera>();
    if (!ownCamera) return;
    if (on) {
        FitTexturesToScreen();
        ownCamera->target = cameraRenderTexture;
    } else if (cameraRenderTexture && ownCamera->target == cameraRenderTexture) {
        // Only its own texture is taken away; a target that other code has set stays.
        ownCamera->target = nullptr;
    }
}

void DistortEffect::OnBeforeDrawing() {
    const auto* ownCamera = GetComponent<Camera>();
    if (IsDistortionOn() && ownCamera && distortRenderTexture) DrawDistortLayer(*ownCamera, distortRenderTexture);
}

void DistortEffect::OnDisabled() {
    // The camera must stop drawing into the texture, or its picture would stay off the screen
    // while the effect is disabled. The textures themselves are kept for the next time.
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
    // The world texture outlives the disabling of its effect, so its presence is not enough:
    // without the test of Running, an old picture would be shown.
    if (!IsDistortionOn() || !distortEffect || !distortEffect->Running() || !distortEffect->WorldTexture()) return;
    DrawTexture(distortEffect->WorldTexture(), nullptr, distortEffect->compositeMaterial().Get());
}

// --- A single camera

void DistortEffectPreview::Describe(engine::Type<DistortEffectPreview>& type) { DescribeCommonFields(type); }

void DistortEffectPreview::OnBeforeDrawing() {
    // Comes before the early return: with the last frame's texture gone, ChangesPicture stays
    // false when nothing distorts now. The walk over the renderers is the last test, after the
    // cheap ones.
    ReturnTextureToPool(cameraRenderTexture);
    const auto* ownCamera = GetComponent<Camera>();
    if (!IsDistortionOn() || !ownCamera || !compositeMaterial() || !SeesDistortion(*ownCamera)) return;
    engine::Vec2 pixels = ownCamera->SizeInPixels();
    cameraRenderTexture = RenderTexture::Borrow(static_cast<int32_t>(pixels.x), static_cast<int32_t>(pixels.y), 16);
    DrawDistortLayer(*ownCamera, cameraRenderTexture);
}

void DistortEffectPreview::OnImagePass(const engine::Ptr<RenderTexture>& source) {
    // The material exists here, as OnBeforeDrawing borrows the texture only after making it.
    DrawTexture(source, nullptr, m_CompositeMaterial.Get());
}

void DistortEffectPreview::OnDisabled() {
    ReturnTextureToPool(cameraRenderTexture);
    DistortCamera::OnDisabled();
}

}  // namespace QEND
