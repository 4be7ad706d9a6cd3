/*
 * Two skill cells move the main camera in the late frame and can ask for its radial blur. Init
 * looks up the camera and sets the times, then OnLateFrame has CameraBase update the camera and
 * adds an offset read from a curve. Flags on the shared CameraBase tell that a shake or zoom is
 * on, so whoever sets one must clear it before letting go of m_cameraFollow. OnUseEnd stops the
 * movement, while the shake's blur may outlast the use.
 */
#include "combat/CameraCells.h"

#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "core/Clock.h"
#include "engine/object/Runtime.h"
#include "fx/CameraBase.h"
#include "fx/DuskoRadialBlur.h"

namespace QEND {
namespace {

engine::SceneObject* MainCamera() { return engine::Runtime::Current().FindWithTag("MainCamera"); }

CameraBase* FindCamera() {
    engine::SceneObject* camera = MainCamera();
    return camera ? camera->GetComponent<CameraBase>() : nullptr;
}

// Switches the main camera's blur on or off for this cell. Returns false if the camera has none.
bool SetBlurred(const ISkillCell& cell, bool blurred) {
    engine::SceneObject* camera = MainCamera();
    auto* blur = camera ? camera->GetComponent<DuskoRadialBlur>() : nullptr;
    if (blur) blur->SetRequestedBy(cell, blurred);
    return blur;
}

// The last key's time is taken as the length, so keys at 0, 0.2 and 0.5 give 0.5. A missing or
// empty curve lasts 0 seconds.
float CurveSeconds(const engine::Ptr<engine::Curve>& curve) {
    return curve && !curve->Keys().empty() ? curve->Keys().back().time : 0;
}

}  // namespace

// --- Shaken

void CameraShake::Describe(engine::Type<CameraShake>& type) {
    type.Base<ISkillCell>()
        .Fields<&CameraShake::m_animationCurve>()
        .ScriptOnlyFields<&CameraShake::m_cameraFollow, &CameraShake::m_beginTime>()
        .Methods<&CameraShake::ShakeStart, &CameraShake::ShakeEnd, &CameraShake::Endblur>();
}

void CameraShake::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    m_cameraFollow = FindCamera();
    if (!m_cellData || (skillBase && skillBase->m_onlyShowSkillScope)) return;
    if (m_cameraFollow && !m_cameraFollow->IsDisableCameraShake())
        Schedule<&CameraShake::ShakeStart>(DescOrDefaults().playTime);
    // The blur is requested only if its time is positive. m_isBlurring thus stays false when the
    // camera has no blur, and nothing is withdrawn later.
    if (DescOrDefaults().fBlurTime <= 0 || !SetBlurred(*this, true)) return;
    m_isBlurring = true;
    // Kept as a point in time so that OnUseEnd can work out the rest: a blur of 0.5 begun at 10
    // ends at 10.5, and a use that ends at 10.2 leaves 0.3.
    m_blurEnd = GameTime() + DescOrDefaults().fBlurTime;
    CallAfter<&CameraShake::Endblur>(DescOrDefaults().fBlurTime);
}

void CameraShake::ShakeStart() {
    CancelScheduled<&CameraShake::ShakeStart>();
    // Checked again because the camera may have gone, or shaking may have been disabled, during
    // the wait for playTime.
    if (!m_cameraFollow || m_cameraFollow->IsDisableCameraShake()) return;
    m_cameraFollow->m_cameraShake = m_isShaking = true;
    m_beginTime = GameTime();
    Schedule<&CameraShake::ShakeEnd>(CurveSeconds(m_animationCurve));
}

void CameraShake::OnLateFrame() {
    if (!m_isShaking || !m_cameraFollow || !m_cameraFollow->ControlsCamera() || !m_animationCurve) return;
    m_cameraFollow->m_cameraShake = true;  // another shake that has ended may have set it back
    engine::Transform& camera = m_cameraFollow->UpdateMainCameraTransform();
    // The curve's value is added to the height after this frame's update: 0.3 lifts a camera at 12
    // to 12.3.
    float height = m_animationCurve->Evaluate(static_cast<float>(GameTime() - m_beginTime));
    camera.SetPosition(camera.Position() + engine::Vec3{0, height, 0});
}

void CameraShake::ShakeEnd() {
    // OnUseEnd calls this too, and a call left pending could cut short the shake of a later use.
    CancelScheduled<&CameraShake::ShakeEnd>();
    if (std::exchange(m_isShaking, false) && m_cameraFollow) m_cameraFollow->m_cameraShake = false;
}

void CameraShake::Endblur() {
    CancelScheduled<&CameraShake::Endblur>();
    if (std::exchange(m_isBlurring, false)) SetBlurred(*this, false);
}

void CameraShake::OnUseEnd() {
    ShakeEnd();
    if (m_isBlurring) Schedule<&CameraShake::Endblur>(m_blurEnd - GameTime());  // it lasts as long as it was meant to
    m_cameraFollow = nullptr;
}

// --- Nearer

void CameraZoom::Describe(engine::Type<CameraZoom>& type) {
    using Self = CameraZoom;
    type.Base<ISkillCell>()
        .Fields<&Self::m_animationCurve>()
        .Property("desc", &Self::Desc)
        .ScriptOnlyFields<&Self::m_cameraFollow, &Self::beginTime, &Self::setBlur, &Self::isBlurEnd, &Self::isZoomEnd,
                          &Self::origin, &Self::forward>()
        .Methods<&Self::UpdateZoom, &Self::UpdateBlur, &Self::EndZoom, &Self::EndBlur>();
}

void CameraZoom::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    m_cameraFollow = FindCamera();
    const ActorObj* caster = Caster();
    // Casts of other players and ordinary monsters leave the camera alone.
    m_active = m_cellData && caster && !skillBase->m_onlyShowSkillScope &&
               (caster->IsMainPlayer() || caster->mActorType == AT_BOSS);
    beginTime = GameTime();
    setBlur = isBlurEnd = isZoomEnd = false;
}

void CameraZoom::OnLateFrame() {
    if (!m_active || !m_cameraFollow) return;
    UpdateZoom();
    UpdateBlur();
}

void CameraZoom::UpdateZoom() {
    if (isZoomEnd || !m_cameraFollow || !m_cameraFollow->ControlsCamera() || !m_cellData) return;
    // Negative until playTime is over: begun at 100 with a playTime of 0.5, the zoom has run for
    // 0.25 at 100.75.
    auto passed = static_cast<float>(GameTime() - beginTime - DescOrDefaults().playTime);
    if (passed < 0) return;
    m_cameraFollow->m_cameraZoom = true;
    engine::Transform& camera = m_cameraFollow->UpdateMainCameraTransform();
    origin = camera.Position();
    forward = camera.ForwardAxis();
    float distanceShare = passed >= 0.001f && m_animationCurve ? m_animationCurve->Evaluate(passed) : 0;
    // A share of 0.5 with a distance of 4 puts the camera 2 units ahead; a negative share moves it
    // back.
    camera.SetPosition(origin + forward * (distanceShare * DescOrDefaults().distance));
    // Tested after the move, so the curve's end is still applied once. Without a curve the zoom
    // ends in its first frame.
    if (passed < CurveSeconds(m_animationCurve)) return;
    isZoomEnd = true;
    m_cameraFollow->m_cameraZoom = false;
}

void CameraZoom::UpdateBlur() {
    if (isBlurEnd || !m_cellData || DescOrDefaults().blurStart < 0) return;
    double passed = GameTime() - beginTime - DescOrDefaults().blurStart;
    if (passed < 0) return;
    // Tried again in later frames while the camera has no blur, until the duration is over.
    if (!setBlur) setBlur = SetBlurred(*this, true);
    // The duration counts from blurStart: 0.2 and 0.3 switch the blur off 0.5 seconds after Init.
    if (passed < DescOrDefaults().blurDuration) return;
    isBlurEnd = true;
    if (setBlur) SetBlurred(*this, false);
}

void CameraZoom::EndZoom() {
    if (m_active && m_cameraFollow) m_cameraFollow->m_cameraZoom = false;
    m_active = isZoomEnd = false;
}

void CameraZoom::EndBlur() {
    if (setBlur && !isBlurEnd) SetBlurred(*this, false);
    setBlur = isBlurEnd = false;
}

void CameraZoom::OnUseEnd() {
    EndZoom();
    EndBlur();
    // Must come last, since EndZoom needs the camera to clear its flag.
    m_cameraFollow = nullptr;
}

}  // namespace QEND
