// Takes the main camera along its view, away from a player who climbs and back to him on his way down, between the
// events GE_CAMERA_EVENT_HEIGHT_ACTIVE and GE_CAMERA_EVENT_HEIGHT_DISABLE. What else places the camera stands aside
// then.
#pragma once

#include "core/EventMgr.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class CameraFollow;

class CameraEvent : public engine::Component {
public:
    static void Describe(engine::Type<CameraEvent>& type);

    float m_Speed = 0.4f;    // ten times what it moves in a sixtieth of a second
    float m_OffsetLen = 15;  // how much farther it may go than where it begins

    // From where the camera that follows the player belongs now.
    void ResetCarmeraFollow();
    engine::Transform* UpdateCamera();
    void EventFunction(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnFrame() override;

private:
    // None in a scene without one.
    engine::Transform* Camera();
    CameraFollow* Follow();
    // The middle of the picture: a little above his feet.
    engine::Vec3 Focus();

    engine::Ref<engine::SceneObject> mainCameraObj;
    engine::Ref<engine::Transform> m_target;
    float m_MinLen = 7, m_fHeight = 7, m_MaxLen = 15;  // from the player, along the view
    bool m_bActive = false;  // it places the camera; elsewhere the name means that somebody else does
    bool m_bMove = false;    // the player moves
    engine::Vec3 m_LastPos;
    engine::Vec3 m_place;   // where the camera belongs; shakes move it away from there
    engine::Vec3 m_behind;  // how far the camera still is from there
};

}  // namespace QEND
