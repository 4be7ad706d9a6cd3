// Shakes its camera up and down along a curve that the content has.
#pragma once

#include "engine/math/Curve.h"
#include "fx/CameraBase.h"

namespace QEND {

// Holds the curve of the shake, in the template "Scene/CameraShakeEditor".
class CameraShakeEditor : public engine::Component {
public:
    static void Describe(engine::Type<CameraShakeEditor>& type);
    engine::Ptr<engine::Curve> m_AnimationCurve = engine::New<engine::Curve>();
};

class CameraEffect : public engine::Component {
public:
    static void Describe(engine::Type<CameraEffect>& type);

    float Scale = 1;

    // Starts the shake from its beginning. It lasts as long as the curve.
    void ShakeStart();
    void ShakeEnd();

    void OnCreated() override;
    void OnLateFrame() override;
    // Ends the shake, so that the camera gets back to its place.
    void OnDisabled() override { ShakeEnd(); }

private:
    // Finds the component that places the camera, and tells it while the camera shakes. This is done in each frame, as
    // another one takes over while a boss comes in, and a film may hold the camera where it is.
    void SwitchToActiveController();

    engine::Ptr<engine::Curve> m_AnimationCurve;
    engine::Ref<CameraBase> m_CameraFollow;  // the component that places the camera; null if none does
    bool m_Shaking = false;
    double m_BeginTime = 0;
    // The height by which the last frame's shake has lifted the camera, and where the camera was then. If it is still
    // there in the next frame, nothing has placed it since, and that height is taken off first.
    float m_offset = 0;
    engine::Vec3 m_lastPosition;
};

}  // namespace QEND
