/*
 * Adds a height from a curve to the camera's place while a shake runs. ShakeStart schedules
 * ShakeEnd for the time of the curve's end; between them OnLateFrame has the active CameraBase
 * place the camera, then lifts it. From m_offset and m_lastPosition, both OnLateFrame and ShakeEnd
 * see whether the former lift is still in the camera's place and has to come off.
 */
#include "fx/CameraEffect.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "res/ResourceLoader.h"

namespace QEND {

void CameraShakeEditor::Describe(engine::Type<CameraShakeEditor>& type) {
    type.Base<engine::Component>().Fields<&CameraShakeEditor::m_AnimationCurve>();
}

void CameraEffect::Describe(engine::Type<CameraEffect>& type) {
    type.Base<engine::Component>()
        .Fields<&CameraEffect::Scale>()
        .ScriptOnlyFields<&CameraEffect::m_AnimationCurve, &CameraEffect::m_CameraFollow, &CameraEffect::m_Shaking,
                          &CameraEffect::m_BeginTime>()
        .Methods<&CameraEffect::ShakeStart, &CameraEffect::ShakeEnd>();
}

void CameraEffect::OnCreated() {
    SwitchToActiveController();
    auto source = CoreEntry::gResLoader()->Load("Scene/CameraShakeEditor");
    auto* editor = source ? source->Root()->GetComponent<CameraShakeEditor>() : nullptr;
    if (editor) m_AnimationCurve = editor->m_AnimationCurve;
}

void CameraEffect::SwitchToActiveController() {
    // The flag is cleared before the reference is dropped; otherwise it would stay set on the old
    // controller after the shake.
    if (m_CameraFollow && !m_CameraFollow->ControlsCamera()) {
        m_CameraFollow->m_cameraShake = false;
        m_CameraFollow = nullptr;
    }
    if (!m_CameraFollow) {
        for (CameraBase* camera : Owner().GetComponents<CameraBase>()) {
            if (camera->ControlsCamera()) m_CameraFollow = camera;
        }
    }
    // Set in each frame: another shake may have cleared it at its end.
    if (m_CameraFollow && m_Shaking) m_CameraFollow->m_cameraShake = true;
}

void CameraEffect::ShakeStart() {
    // The scheduled end of an earlier shake would cut this one short.
    CancelScheduled<&CameraEffect::ShakeEnd>();
    if (!m_AnimationCurve || m_AnimationCurve->Keys().empty()) return ShakeEnd();
    // Must come first: SwitchToActiveController sets the camera's flag only during a shake.
    m_Shaking = true;
    SwitchToActiveController();
    m_BeginTime = GameTime();
    Schedule<&CameraEffect::ShakeEnd>(m_AnimationCurve->LastTime());
}

void CameraEffect::ShakeEnd() {
    CancelScheduled<&CameraEffect::ShakeEnd>();
    if (!m_Shaking) return;
    m_Shaking = false;
    if (m_CameraFollow) m_CameraFollow->m_cameraShake = false;
    if (m_offset != 0 && GetTransform().Position() == m_lastPosition)
        GetTransform().SetPosition(m_lastPosition - engine::Vec3{0, m_offset, 0});
    m_offset = 0;
}

void CameraEffect::OnLateFrame() {
    if (!m_Shaking) return;
    SwitchToActiveController();
    engine::Transform& camera = m_CameraFollow ? m_CameraFollow->UpdateMainCameraTransform() : GetTransform();
    engine::Vec3 place = camera.Position();
    // From a height of 5, a lift of 0.2 gives 5.2. If the camera is still there, the next frame
    // starts from 5 again; otherwise the lifts would add up.
    if (place == m_lastPosition) place.y -= m_offset;
    m_offset = m_AnimationCurve->Evaluate(static_cast<float>(GameTime() - m_BeginTime)) * Scale;
    place.y += m_offset;
    camera.SetPosition(place);
    // Read back from the transform, as later comparisons with it are exact.
    m_lastPosition = camera.Position();
}

}  // namespace QEND
