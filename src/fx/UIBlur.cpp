/*
 * Takes a still picture of what a camera sees and hands it to a raw image. SendUIBlur makes a
 * switched-off camera below the one that draws its canvas and puts a UIBlur beside it. Switching
 * the UIBlur on borrows a texture and renders into it once; switching it off gives the texture
 * back. Only SetTex joins image and texture, so it has to be called after each switching on.
 */
#include "fx/UIBlur.h"

#include "engine/object/Runtime.h"
#include "engine/ui/Canvas.h"

namespace QEND {

void UIBlur::Describe(engine::Type<UIBlur>& type) {
    type.Base<ImageEffectBase>().Property<&UIBlur::Tex, &UIBlur::SetTex>().ScriptOnlyFields<&UIBlur::accumTexture>();
}

void UIBlur::SetTex(engine::Ref<engine::RawImage> image) {
    tex = std::move(image);
    if (tex && accumTexture) tex->SetTexture(accumTexture);
}

void UIBlur::OnFirstFrame() { SetShaderPath("Custom/BlendColor"); }

void UIBlur::OnEnabled() {
    auto* camera = GetComponent<engine::Camera>();
    // A texture that is still held means that the picture has been taken already.
    if (accumTexture || !camera) return;
    accumTexture = BorrowScreenSizedTexture();
    camera->target = accumTexture;
    camera->Render();
}

void UIBlur::OnDisabled() {
    ImageEffectBase::OnDisabled();
    // Others may borrow the texture next, and will draw something else into it.
    if (tex && tex->GetTexture() == accumTexture) tex->SetTexture(nullptr);
    ReturnTextureToPool(accumTexture);
}

void SendUIBlur::Describe(engine::Type<SendUIBlur>& type) {
    type.Base<engine::Component>()
        .Fields<&SendUIBlur::tex>()
        .ScriptOnlyFields<&SendUIBlur::b, &SendUIBlur::obj, &SendUIBlur::cam>()
        .Methods<&SendUIBlur::CreateTmpCam>();
}

void SendUIBlur::CreateTmpCam(const engine::Ref<engine::Camera>& camera) {
    if (!camera) return;
    obj = engine::Runtime::Current().Create("tempCam");
    obj->GetTransform().SetParent(&camera->GetTransform(), false);
    cam = obj->AddComponent<engine::Camera>();
    cam->SetEnabled(false);  // it draws once, when it is told to
    cam->CopySettings(*camera);
}

void SendUIBlur::OnEnabled() {
    const auto* canvas = Owner().FindAbove<engine::Canvas>();
    if (!cam && canvas) CreateTmpCam(canvas->GetCamera());
    if (!obj) return;
    b = obj->GetOrAddComponent<UIBlur>();
    // From the second opening on, the component exists but OnDisabled has switched it off.
    b->SetEnabled(true);
    b->SetTex(tex);
}

void SendUIBlur::OnDisabled() {
    if (b) b->SetEnabled(false);
}

void SendUIBlur::OnDestroyed() { engine::Runtime::Current().Destroy(obj); }

}  // namespace QEND
