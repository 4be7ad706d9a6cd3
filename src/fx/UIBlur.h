// A picture of the UI as it was when a panel opened, for this panel's background. Nothing blurs it.
#pragma once

#include "engine/ui/RawImage.h"
#include "fx/ImageEffectBase.h"

namespace QEND {

// Takes it each time it is switched on, by the camera on the same object.
class UIBlur : public ImageEffectBase {
public:
    static void Describe(engine::Type<UIBlur>& type);

    // Who shows it.
    const engine::Ref<engine::RawImage>& Tex() const { return tex; }
    void SetTex(engine::Ref<engine::RawImage> image);

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Ref<engine::RawImage> tex;
    engine::Ptr<engine::RenderTexture> accumTexture;
};

// On the panel: lets the camera that draws it take the picture while the panel is open.
class SendUIBlur : public engine::Component {
public:
    static void Describe(engine::Type<SendUIBlur>& type);

    engine::Ref<engine::RawImage> tex;

    void CreateTmpCam(const engine::Ref<engine::Camera>& camera);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    engine::Ref<UIBlur> b;
    engine::Ref<engine::SceneObject> obj;
    engine::Ref<engine::Camera> cam;
};

}  // namespace QEND
