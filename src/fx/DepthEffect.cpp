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
    if (std::exchange(isInit, true)) return;
    SetMaterialPath(Simple ? "AutoMaterial/simple depth effect" : "AutoMaterial/depth effect");
}

void DepthEffect::OnEnabled() {
    Init();
    TakeLayers();
}

void DepthEffect::OnFirstFrame() {
    Init();
    auto* own = GetComponent<Camera>();
    if (obj || !own) return;
    obj = engine::Runtime::Current().Create("tempCam");
    obj->GetTransform().SetParent(&GetTransform(), false);
    obj->GetTransform().SetLocalPosition({0, 0, ZOffset});
    cam = obj->AddComponent<Camera>();
    cam->CopySettings(*own);
    if (!Simple) {
        cam->depthMode = Camera::DepthMode::Depth;
        if (auto shader = CoreEntry::gResLoader()->LoadShader("Custom/GenDepthTex")) {
            genDepth = engine::New<engine::Material>(shader);
            genDepth->hidden = true;
        }
    }
    TakeLayers();
}

void DepthEffect::TakeLayers() {
    auto* own = GetComponent<Camera>();
    bool hasMaterial = m_Material || shader;  // without a material nobody would see the layers
    if (!cam || !own || rt || !hasMaterial) return;
    int32_t mask = 0;
    for (const std::string& name : MaskLayer) {
        if (int32_t layer = engine::LayerNumber(name); layer >= 0) mask |= engine::LayerMask(layer);
    }
    BorrowPicture();
    cam->layers = mask;
    cam->clear = Camera::Clear::Color;
    cam->SetEnabled(Simple);
    m_takenLayers = own->layers & mask;
    own->layers &= ~mask;
    m_depthMode = own->depthMode;
    if (!Simple) own->depthMode = Camera::DepthMode::Depth;
}

void DepthEffect::OnLateFrame() {
    if (!rt || !cam) return;
    if (const auto* own = GetComponent<Camera>()) cam->fieldOfView = own->fieldOfView;
    // The player may have turned his phone, or changed his window.
    if (SizeOfPicture() == std::pair(rt->Width(), rt->Height())) return;
    ReturnTexture(rt);
    BorrowPicture();
}

// Returns the size of the second camera's picture. Comparing depths leaves hard edges, which get smooth when four
// pixels make one.
std::pair<int32_t, int32_t> DepthEffect::SizeOfPicture() const {
    const auto& device = engine::Shared<engine::Device>();
    const int32_t share = Simple ? 1 : 2;
    return {std::min(share * device.screenWidth, engine::LargestSide),
            std::min(share * device.screenHeight, engine::LargestSide)};
}

void DepthEffect::BorrowPicture() {
    const auto [width, height] = SizeOfPicture();
    cam->target = rt = engine::RenderTexture::Borrow(width, height, 16);
}

void DepthEffect::ReturnLayers() {
    if (cam) cam->SetEnabled(false);
    auto* own = GetComponent<Camera>();
    if (own && rt.Stored()) {
        own->layers |= m_takenLayers;
        own->depthMode = m_depthMode;  // a depth texture costs a copy in each frame
    }
    m_takenLayers = 0;
    ReturnTexture(rt);
}

void DepthEffect::OnImagePass(const engine::Ptr<engine::RenderTexture>& source) {
    engine::Material& blendMaterial = *material();
    blendMaterial.SetColor("_BlendColor", blendColor);
    blendMaterial.SetTexture("_ColorTex", rt);
    if (Simple) return DrawTexture(source, nullptr, &blendMaterial);
    if (!genDepth || !cam) return;
    auto depth = engine::RenderTexture::Borrow(source->Width(), source->Height());
    DrawTexture(source, depth, genDepth.Get());
    cam->Render();
    blendMaterial.SetTexture("_MainDepthTex", depth);
    DrawTexture(source, nullptr, &blendMaterial);
    ReturnTexture(depth);
}

void DepthEffect::OnDisabled() {
    ImageEffectBase::OnDisabled();
    ReturnLayers();
    isInit = false;
}

void DepthEffect::OnDestroyed() { engine::Runtime::Current().Destroy(obj); }

}  // namespace QEND
