// Shows a boss at the beginning of his fight: comes closer, goes around him and hands over to CameraLookAtBoss.
#pragma once

#include "core/EventMgr.h"

namespace QEND {

class CameraCircle : public engine::Component {
public:
    static void Describe(engine::Type<CameraCircle>& type);

    float m_height = 4.5f;   // above the boss, times the distance,
    float HEIGHTSLOPE = 11;  // divided by this
    float m_initDistance = 40, m_dstDistance = 23;
    float m_InitRotaionAngle = -100;  // in degrees
    float AccmulatedRotation = 90;

    // Where it stands now.
    float m_dist = 0, rotationAngle = 0;

    // Puts the camera there, and moves that place on by 60 units or degrees a second.
    engine::Transform& UpdateMainCameraTransform();
    void EventFunction(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    engine::Ref<engine::Transform> m_target;
    bool m_bActive = false;  // somebody else places the camera
};

}  // namespace QEND
