// Moves the main camera backwards while the player climbs, and back to him on his way down. It does so between the
// events GE_CAMERA_EVENT_HEIGHT_ACTIVE and GE_CAMERA_EVENT_HEIGHT_DISABLE; other components don't place the camera
// then.
#pragma once

#include "core/EventMgr.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class CameraFollow;

class CameraEvent : public engine::Component {
public:
    static void Describe(engine::Type<CameraEvent>& type);

    float m_Speed = 0.4f;    // ten times the distance that the camera moves in a sixtieth of a second
    float m_OffsetLen = 15;  // how much farther from the player it may get than it is at first

    // Begins anew from the place where the camera that follows the player would stand now.
    void ResetCarmeraFollow();
    engine::Transform* UpdateCamera();
    void EventFunction(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnFrame() override;

private:
    // Returns the main camera; null in a scene without one.
    engine::Transform* FindMainCamera();
    CameraFollow* FindFollowCamera();
    // Returns the point in the middle of the picture, a little above the player's feet.
    engine::Vec3 FocusPoint();

    engine::Ref<engine::SceneObject> mainCameraObj;
    engine::Ref<engine::Transform> m_target;
    float m_MinLen = 7, m_fHeight = 7, m_MaxLen = 15;  // distances from the player, along the view
    // This component places the camera; in other cameras the same name means that somebody else does.
    bool m_bActive = false;
    bool m_bMove = false;  // the player moves
    engine::Vec3 m_LastPos;
    engine::Vec3 m_intendedPosition;  // where the camera belongs; shakes move it away from there
    engine::Vec3 m_lagOffset;         // from m_intendedPosition to the camera; shrinks to 0
};

}  // namespace QEND
