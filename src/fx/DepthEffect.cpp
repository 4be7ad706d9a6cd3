/*
 * Draws chosen layers with a child camera into a borrowed texture and blends that texture over the
 * own camera's picture. OnEnabled and OnFirstFrame both try to start the second camera, and the
 * start waits until the camera and a material are there. While it runs, the own camera's layers
 * and depth mode are changed; stopping gives them back. The texture in rt marks the running state.
 */
#include "fx/DepthEffect.h"

#include "core/CoreEntry.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/render/ImageFile.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::Camera;

void DepthEffect::Describe(engine::Type<DepthEffect>& type) {
    using Self = DepthEffect;
    type.Base<ImageEffectBase>()
        .Fields<&Self::blendColor, &Self::ZOffset, &Self::MaskLayer, &Self::Simple>()
        .ScriptOnlyFields<&Self::cam, &Self::rt, &Self::obj, &Self::genDepth, &Self::isInit>()
        .Methods<&Self::Init>();
}

void DepthEffect::Init() {
    // OnDisabled clears the flag, so each new enabling picks the path again from Simple.
    if (std::exchange(isInit, true)) return;
    SetMaterialPath(Simple ? "AutoMaterial/simple depth effect" : "AutoMaterial/depth effect");
}

void DepthEffect::OnEnabled() {
    Init();
    StartSecondCamera();
}

void DepthEffect::OnFirstFrame() {
    Init();
    auto* ownCamera = GetComponent<Camera>();
    if (obj || !ownCamera) return;
    obj = engine::Runtime::Current().Create("tempCam");
    obj->GetTransform().SetParent(&GetTransform(), false);
    obj->GetTransform().SetLocalPosition({0, 0, ZOffset});
    cam = obj->AddComponent<Camera>();
    cam->CopySettings(*ownCamera);
    if (!Simple) {
        cam->depthMode = Camera::DepthMode::Depth;
        if (auto shader = CoreEntry::gResLoader()->LoadShader("Custom/GenDepthTex")) {
            genDepth = engine::New<engine::Material>(shader);
            genDepth->hidden = true;
        }
    }
    // OnEnabled may have tried before cam existed; this call makes up for it.
    StartSecondCamera();
}

void DepthEffect::StartSecondCamera() {
    auto* ownCamera = GetComponent<Camera>();
    bool hasMaterial = m_Material || shader;  // without a material nobody would see the layers
    // A second start while rt is held would find the layers already removed and store 0 in
    // m_takenLayers, so they could not be given back.
    if (!cam || !ownCamera || rt || !hasMaterial) return;
    int32_t mask = 0;
    for (const std::string& name : MaskLayer) {
        if (int32_t layer = engine::LayerNumber(name); layer >= 0) mask |= engine::LayerMask(layer);
    }
    BorrowSecondCameraTarget();
    cam->layers = mask;
    cam->clear = Camera::Clear::Color;
    // With Simple the camera draws by itself; otherwise it stays off and OnImagePass calls Render
    // at the right moment.
    cam->SetEnabled(Simple);
    // Remembers only layers the own camera really had: of layers 0111 and mask 1100 it takes 0100,
    // so the stop does not add a layer that was not there.
    m_takenLayers = ownCamera->layers & mask;
    ownCamera->layers &= ~mask;
    m_previousDepthMode = ownCamera->depthMode;
    if (!Simple) ownCamera->depthMode = Camera::DepthMode::Depth;
}

void DepthEffect::OnLateFrame() {
    if (!rt || !cam) return;
    if (const auto* ownCamera = GetComponent<Camera>()) cam->fieldOfView = ownCamera->fieldOfView;
    // The player may have turned his phone, or changed his window.
    if (WantedTextureSize() == std::pair(rt->Width(), rt->Height())) return;
    ReturnTextureToPool(rt);
    BorrowSecondCameraTarget();
}

// Returns the size of the second camera's picture. Comparing depths leaves hard edges, which get smooth when four
// pixels make one.
std::pair<int32_t, int32_t> DepthEffect::WantedTextureSize() const {
    const auto& device = engine::Shared<engine::Device>();
    // A screen of 1920 x 1080 asks for 3840 x 2160 without Simple, if the limit allows.
    // OnLateFrame compares with this limited size, as the unlimited one would never match a capped
    // texture.
    const int32_t scale = Simple ? 1 : 2;
    return {std::min(scale * device.screenWidth, engine::MaxImageSide),
            std::min(scale * device.screenHeight, engine::MaxImageSide)};
}

void DepthEffect::BorrowSecondCameraTarget() {
    const auto [width, height] = WantedTextureSize();
    cam->target = rt = engine::RenderTexture::Borrow(width, height, 16);
}

void DepthEffect::StopSecondCamera() {
    if (cam) cam->SetEnabled(false);
    auto* ownCamera = GetComponent<Camera>();
    if (ownCamera && rt.Stored()) {
        ownCamera->layers |= m_takenLayers;
        ownCamera->depthMode = m_previousDepthMode;  // a depth texture costs a copy in each frame
    }
    m_takenLayers = 0;
    ReturnTextureToPool(rt);
}

void DepthEffect::OnImagePass(const engine::Ptr<engine::RenderTexture>& source) {
    engine::Material& blendMaterial = *material();
    blendMaterial.SetColor("_BlendColor", blendColor);
    blendMaterial.SetTexture("_ColorTex", rt);
    if (Simple) return DrawTexture(source, nullptr, &blendMaterial);
    if (!genDepth || !cam) return;
    // The blend reads the own camera's depth and the second camera's picture, so both must be
    // drawn before it. The depth texture is needed for this pass only and goes back at once.
    auto depth = engine::RenderTexture::Borrow(source->Width(), source->Height());
    DrawTexture(source, depth, genDepth.Get());
    cam->Render();
    blendMaterial.SetTexture("_MainDepthTex", depth);
    DrawTexture(source, nullptr, &blendMaterial);
    ReturnTextureToPool(depth);
}

void DepthEffect::OnDisabled() {
    ImageEffectBase::OnDisabled();
    StopSecondCamera();
    isInit = false;
}

void DepthEffect::OnDestroyed() { engine::Runtime::Current().Destroy(obj); }

}  // namespace QEND
