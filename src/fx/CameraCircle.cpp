/*
 * Runs the camera's ride in stages: the distance shrinks, then the angle grows, then
 * CameraLookAtBoss takes over. OnLateFrame first makes sure of the player and the boss, then has
 * UpdateMainCameraTransform place the camera and take one step. The two events only set a flag
 * that halts the ride where it is.
 */
#include "fx/CameraCircle.h"

#include <algorithm>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/object/Runtime.h"
#include "fx/CameraBossProcedure.h"
#include "fx/CameraEffect.h"
#include "fx/CameraMgr.h"
#include "fx/ShowFps.h"

namespace QEND {

void CameraCircle::Describe(engine::Type<CameraCircle>& type) {
    using Self = CameraCircle;
    type.Base<engine::Component>()
        .Fields<&Self::m_height, &Self::HEIGHTSLOPE, &Self::m_initDistance, &Self::m_dstDistance,
                &Self::m_InitRotaionAngle, &Self::AccmulatedRotation>()
        .ScriptOnlyFields<&Self::m_target, &Self::m_dist>()
        .ScriptOnlyField("m_distance", &Self::m_dist)
        .ScriptOnlyFields<&Self::rotationAngle>()
        .ScriptOnlyField("m_rotationAngle", &Self::rotationAngle)
        .ScriptOnlyFields<&Self::m_bActive>()
        .Methods<&Self::UpdateMainCameraTransform, &Self::EventFunction>();
}

void CameraCircle::OnCreated() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_CAMERA_EVENT_HEIGHT_ACTIVE, {this, &CameraCircle::EventFunction});
    events->AddListener(GE_CAMERA_EVENT_HEIGHT_DISABLE, {this, &CameraCircle::EventFunction});
}

void CameraCircle::EventFunction(GameEvent ge, EventParameter*) { m_bActive = ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE; }

void CameraCircle::OnFirstFrame() {
    rotationAngle = m_InitRotaionAngle;
    m_dist = m_initDistance;
    Owner().GetOrAddComponent<ShowFps>();
}

void CameraCircle::OnLateFrame() {
    if (!CameraMgr::FindPlayerTransform()) return;
    // The boss is checked even while m_bActive halts the ride, so that his loss still gives the
    // camera back.
    if (!CameraBossProcedure::UpdateBoss(m_target) || m_bActive) return;
    UpdateMainCameraTransform();
    // CameraEffect may have shaken the camera earlier in this frame, and the line above has undone that: it shakes it
    // again.
    if (auto* shake = GetComponent<CameraEffect>()) shake->OnLateFrame();
}

engine::Transform& CameraCircle::UpdateMainCameraTransform() {
    engine::Transform& camera = GetTransform();
    // After the handover this component may still be called for a while; without the second test
    // it would add another CameraLookAtBoss.
    if (!m_target || WillBeDestroyed()) return camera;
    engine::Vec3 boss = m_target->Position();
    engine::Vec3 place = boss + engine::FromEuler({0, rotationAngle, 0}) * engine::axis::Forward * m_dist;
    // m_dist is measured on the level. By default the height is 4.5 * 40 / 11, about 16.4, at the
    // start, and 9 at the distance 22.
    place.y = boss.y + m_height * m_dist / HEIGHTSLOPE;
    camera.SetPosition(place);
    camera.LookAt(boss);

    // However long the frame is, the camera does not go past its end.
    const float step = 60 * FrameTime(), end = m_InitRotaionAngle + AccmulatedRotation;
    // Each stage ends one past its limit; stopping at the limit itself, its condition would hold
    // for ever. By default, with steps of 1, the distance goes from 40 to 22, then the angle from
    // -100 to -9, and the next call hands over. A step of 30 would stop at 22 too.
    if (m_dist >= m_dstDistance)
        m_dist = std::max(m_dist - step, m_dstDistance - 1);
    else if (rotationAngle <= end)
        rotationAngle = std::min(rotationAngle + step, end + 1);
    else
        CameraBossProcedure::ChangeToCameraLookAtBossProcedure();
    return camera;
}

}  // namespace QEND
