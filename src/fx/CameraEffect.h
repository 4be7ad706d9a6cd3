// Shakes its camera up and down along a curve that the content has.
#pragma once

#include "engine/math/Curve.h"
#include "fx/CameraBase.h"

namespace QEND {

// Only carries the curve, in the template "Scene/CameraShakeEditor".
class CameraShakeEditor : public engine::Component {
public:
    static void Describe(engine::Type<CameraShakeEditor>& type);
    engine::Ptr<engine::Curve> m_AnimationCurve = engine::New<engine::Curve>();
};

class CameraEffect : public engine::Component {
public:
    static void Describe(engine::Type<CameraEffect>& type);

    float Scale = 1;

    // From the beginning, for as long as the curve is.
    void ShakeStart();
    void ShakeEnd();

    void OnCreated() override;
    void OnLateFrame() override;
    // The camera is given back in any case.
    void OnDisabled() override { ShakeEnd(); }

private:
    // Again in each frame: other cameras take over while a boss comes in, and a film may hold the camera where it is.
    void FindWhoPlaces();

    engine::Ptr<engine::Curve> m_AnimationCurve;
    engine::Ref<CameraBase> m_CameraFollow;  // what else places the camera
    bool m_Shaking = false;
    double m_BeginTime = 0;
    // How high the last frame's shake has lifted the camera, and where the camera was then. When it is still there in
    // the next frame, nobody has placed it since, and that height is taken off first.
    float m_offset = 0;
    engine::Vec3 m_left;
};

}  // namespace QEND
