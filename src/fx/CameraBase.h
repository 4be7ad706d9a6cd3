// The base of the cameras that stay with the player, CameraFollow and CameraLookAtBoss; it sits on the main camera's
// object. What shakes or zooms the camera takes it over by a flag, calls UpdateMainCameraTransform and adds to that.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class CameraBase : public engine::Component {
public:
    static void Describe(engine::Type<CameraBase>& type) {
        type.Base<engine::Component>()
            .States<&CameraBase::m_cameraShake, &CameraBase::m_cameraZoom>()
            .Methods<&CameraBase::UpdateMainCameraTransform, &CameraBase::IsDisableCameraShake>();
    }

    bool m_cameraShake = false;
    bool m_cameraZoom = false;

    // Puts the camera where it belongs in this frame.
    virtual engine::Transform& UpdateMainCameraTransform() = 0;
    virtual bool IsDisableCameraShake() const { return false; }
    // Whether it places the camera now. A film that holds the camera switches it off, and then nobody else may have it
    // place the camera either.
    bool Places() const { return Running() && !Ending(); }
};

}  // namespace QEND
