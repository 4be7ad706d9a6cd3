/*
 * Between the events that switch it on and off, moves the camera along its line of sight to the
 * player, farther away as he rises and closer as he falls. ResetCarmeraFollow takes the starting
 * distance, UpdateCamera changes it, and OnFrame drives both. The camera's place has two parts:
 * m_intendedPosition, where it belongs, and m_lagOffset, which fades away and turns leaps into
 * glides.
 */
#include "fx/CameraEvent.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/object/Runtime.h"
#include "fx/CameraFollow.h"

namespace QEND {
namespace {

constexpr GameEvent heightEvents[] = {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE,
                                      GE_PLAYER_MOVE_BEGIN, GE_PLAYER_MOVE_STOP, GE_PLAYER_MOVE_END};

}  // namespace

void CameraEvent::Describe(engine::Type<CameraEvent>& type) {
    using Self = CameraEvent;
    type.Base<engine::Component>()
        .Fields<&Self::m_Speed, &Self::m_OffsetLen>()
        .ScriptOnlyFields<&Self::m_target, &Self::m_MinLen, &Self::m_fHeight, &Self::m_MaxLen, &Self::m_bActive,
                          &Self::m_bMove, &Self::m_LastPos, &Self::mainCameraObj>()
        .Methods<&Self::ResetCarmeraFollow, &Self::UpdateCamera, &Self::EventFunction>();
}

void CameraEvent::OnCreated() {
    for (GameEvent ge : heightEvents) CoreEntry::gEventMgr()->AddListener(ge, {this, &CameraEvent::EventFunction});
}

engine::Transform* CameraEvent::FindMainCamera() {
    if (!mainCameraObj) mainCameraObj = engine::Runtime::Current().FindWithTag("MainCamera");
    return mainCameraObj ? &mainCameraObj->GetTransform() : nullptr;
}

CameraFollow* CameraEvent::FindFollowCamera() {
    engine::Transform* camera = FindMainCamera();
    return camera ? camera->GetComponent<CameraFollow>() : nullptr;
}

// Needs m_target. If CameraFollow has the same target, its own point is used, the one that
// ResetCarmeraFollow also hands to PlaceCameraBehind.
engine::Vec3 CameraEvent::FocusPoint() {
    const CameraFollow* follow = FindFollowCamera();
    return follow && follow->m_target == m_target ? follow->getTargetPosition() : m_target->Position();
}

void CameraEvent::EventFunction(GameEvent ge, EventParameter*) {
    if (ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE) {
        if (!m_bActive) ResetCarmeraFollow();
        m_bActive = true;
    } else if (ge == GE_CAMERA_EVENT_HEIGHT_DISABLE) {
        m_bActive = false;
    } else {
        m_bMove = ge == GE_PLAYER_MOVE_BEGIN;
    }
}

void CameraEvent::ResetCarmeraFollow() {
    CameraFollow* follow = FindFollowCamera();
    m_target = follow ? follow->m_target : nullptr;
    // While there is no target, OnFrame tries again in each frame.
    if (!m_target) return;
    m_LastPos = FocusPoint();
    engine::Transform& camera = follow->GetTransform();
    const engine::Vec3 before = camera.Position();
    // The player may have been put up there just now, far from the camera.
    if (follow->Running()) follow->PlaceCameraBehind(m_LastPos);
    m_intendedPosition = camera.Position();
    // A small gap stays as lag, so the camera starts from where it was; a large one is leapt over.
    // With an m_OffsetLen of 5, a gap of 3 glides and one of 8 leaps.
    m_lagOffset =
        engine::Distance(before, m_intendedPosition) < m_OffsetLen ? before - m_intendedPosition : engine::Vec3();
    camera.SetPosition(m_intendedPosition + m_lagOffset);
    // The starting distance is also the least: a fall below the starting height brings the camera
    // no closer.
    m_MinLen = m_fHeight = engine::Distance(m_intendedPosition, m_LastPos);
    m_MaxLen = m_MinLen + m_OffsetLen;
}

void CameraEvent::OnFrame() {
    if (!m_bActive) return;
    const CameraFollow* follow = FindFollowCamera();
    if (follow && !follow->ControlsCamera()) {
        m_target = nullptr;  // null: it begins anew behind the player
        return;
    }
    // The player has got another body, or the camera had nobody to follow when this began.
    if (!m_target || (follow && follow->m_target != m_target)) return ResetCarmeraFollow();
    // Catches movement for which no event came.
    if (engine::Distance(FocusPoint(), m_LastPos) > 0.1f) m_bMove = true;
    if (m_bMove) UpdateCamera();
    constexpr float decayPerSecond = 4;  // of what is left, each second
    // The exponential makes the fade independent of the frame rate: after a quarter of a second
    // about 37% is left.
    m_lagOffset *= std::exp(-decayPerSecond * FrameTime());
    if (engine::Transform* camera = FindMainCamera()) camera->SetPosition(m_intendedPosition + m_lagOffset);
}

engine::Transform* CameraEvent::UpdateCamera() {
    engine::Transform* camera = FindMainCamera();
    if (!camera || !m_target) return camera;
    engine::Vec3 player = FocusPoint();
    // Leaves m_LastPos alone, so that it keeps marking the last change of height.
    if (player.y == m_LastPos.y) return camera;
    const float step = m_Speed * 0.1f * 60 * FrameTime();
    const engine::Vec3 before = m_intendedPosition;
    // The distance changes by 6 * m_Speed a second. With limits of 10 and 15, a distance of 14.9
    // and a step of 0.3 give 15.
    m_fHeight = std::max(std::min(m_fHeight + (player.y > m_LastPos.y ? step : -step), m_MaxLen), m_MinLen);
    m_intendedPosition = player - camera->ForwardAxis() * m_fHeight;
    camera->SetPosition(m_intendedPosition);
    // The player's height has last changed at m_LastPos. If he is more than 1 away from there, he has walked on level
    // ground since: the camera glides after him instead of leaping.
    constexpr float levelWalkDistance = 1;
    if (std::hypot(player.x - m_LastPos.x, player.z - m_LastPos.z) > levelWalkDistance)
        m_lagOffset += before - m_intendedPosition;
    m_LastPos = player;
    return camera;
}

}  // namespace QEND
