// A picture of the UI as it was when a panel opened, for this panel's background. The picture is not blurred.
#pragma once

#include "engine/ui/RawImage.h"
#include "fx/ImageEffectBase.h"

namespace QEND {

// Takes the picture each time it is switched on, with the camera on the same object.
class UIBlur : public ImageEffectBase {
public:
    static void Describe(engine::Type<UIBlur>& type);

    // The element that shows the picture.
    const engine::Ref<engine::RawImage>& Tex() const { return tex; }
    void SetTex(engine::Ref<engine::RawImage> image);

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Ref<engine::RawImage> tex;
    engine::Ptr<engine::RenderTexture> accumTexture;
};

// Stands on a panel. Each time the panel opens, a copy of the camera that draws it takes the picture.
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
