// Moves the main camera at the beginning of a fight against a boss: it comes closer, goes around him and hands over to
// CameraLookAtBoss.
#pragma once

#include "core/EventMgr.h"

namespace QEND {

class CameraCircle : public engine::Component {
public:
    static void Describe(engine::Type<CameraCircle>& type);

    float m_height = 4.5f;   // its height above the boss at the distance HEIGHTSLOPE; at others in proportion
    float HEIGHTSLOPE = 11;  // the distance at which it stands m_height above the boss
    float m_initDistance = 40, m_dstDistance = 23;
    float m_InitRotaionAngle = -100;  // in degrees
    float AccmulatedRotation = 90;

    // The present distance from the boss, and the angle around him in degrees.
    float m_dist = 0, rotationAngle = 0;

    // Puts the camera to this place, and then changes the distance or the angle by 60 units or degrees a second.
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
