// The base of the cameras that stay with the player, CameraFollow and CameraLookAtBoss; it sits on the main camera's
// object. Code that shakes or zooms the camera sets the flag for that, calls UpdateMainCameraTransform in each frame
// and adds its own movement.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class CameraBase : public engine::Component {
public:
    static void Describe(engine::Type<CameraBase>& type) {
        type.Base<engine::Component>()
            .ScriptOnlyFields<&CameraBase::m_cameraShake, &CameraBase::m_cameraZoom>()
            .Methods<&CameraBase::UpdateMainCameraTransform, &CameraBase::IsDisableCameraShake>();
    }

    bool m_cameraShake = false;
    bool m_cameraZoom = false;

    // Puts the camera to its place for this frame, and returns its transform.
    virtual engine::Transform& UpdateMainCameraTransform() = 0;
    virtual bool IsDisableCameraShake() const { return false; }
    // Returns whether this component places the camera now. A film that holds the camera switches the component off,
    // and then nobody else may call UpdateMainCameraTransform either.
    bool ControlsCamera() const { return Running() && !WillBeDestroyed(); }
};

}  // namespace QEND
