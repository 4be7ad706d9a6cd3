/*
 * Turns five curves over time into position, scale and z rotation. Play() rewinds the clock, takes
 * the longest curve as the duration and shows time 0; OnFrame() then advances the clock and hands
 * it to Evaluate() until the duration is reached. Evaluate() builds each position from
 * InitPosition and not from the last frame, so steps don't add up, but InitPosition has to be read
 * before the object is moved.
 */
#include "ui/TransformAnimation.h"

#include <cmath>

#include "core/Clock.h"

namespace QEND {

void TransformAnimation::Describe(engine::Type<TransformAnimation>& type) {
    using Self = TransformAnimation;
    type.Base<engine::Component>()
        .Fields<&Self::MoveUnit, &Self::CurveMoveX, &Self::CurveMoveY, &Self::CurveScaleX, &Self::CurveScaleY,
                &Self::CurveRotateZ, &Self::PlayOnAwake, &Self::Loop>()
        .ScriptOnlyFields<&Self::InitPosition>()
        .Properties<&Self::Duration>()
        .Methods<&Self::Play, &Self::Stop, &Self::ResetInitPosition, &Self::Evaluate>();
}

void TransformAnimation::OnInitialized() {
    ResetInitPosition();
    // A Stop() that came before the initialization wins over PlayOnAwake.
    if (PlayOnAwake && !m_IsStopped) Play();
}

void TransformAnimation::ResetInitPosition() {
    EnsureInitialized();
    m_ControlRT = dynamic_cast<engine::RectTransform*>(&GetTransform());
    // Evaluate() tests the same m_ControlRT, so the place is written in the coordinates it was
    // read in.
    InitPosition = m_ControlRT ? m_ControlRT->AnchoredPosition3D() : GetTransform().LocalPosition();
}

// Doesn't call EnsureInitialized(): that reads the place where the move starts, and a script may still move the object
// before.
void TransformAnimation::Stop() {
    m_IsStopped = true;
    m_IsPlaying = false;
}

void TransformAnimation::Play() {
    EnsureInitialized();
    // OnFrame() disables the component once nothing plays, so each start has to enable it again.
    SetEnabled(true);
    m_Count = 0;
    m_Duration = CurveUtil::LongestDuration(
        {CurveMoveX.Get(), CurveMoveY.Get(), CurveScaleX.Get(), CurveScaleY.Get(), CurveRotateZ.Get()});
    m_IsPlaying = true;
    Evaluate(0);
}

void TransformAnimation::Evaluate(float time) {
    EnsureInitialized();
    // A curve value of 0.5 with a MoveUnit.x of 100 gives a place 50 units to the right of
    // InitPosition.
    const engine::Vec3 position =
        InitPosition + engine::Vec3{CurveUtil::EvaluateOr(CurveMoveX, time, 0) * MoveUnit.x,
                                    CurveUtil::EvaluateOr(CurveMoveY, time, 0) * MoveUnit.y, 0};
    engine::Transform& self = GetTransform();
    if (m_ControlRT)
        m_ControlRT->SetAnchoredPosition({position.x, position.y});
    else
        self.SetLocalPosition(position);
    self.SetLocalScale({CurveUtil::EvaluateOr(CurveScaleX, time, 1), CurveUtil::EvaluateOr(CurveScaleY, time, 1),
                        self.LocalScale().z});
    // The angles are read back first, so that x and y keep their values. A curve value of 0.25
    // turns z to 90 degrees.
    engine::Vec3 angles = self.Angles();
    angles.z = 360 * CurveUtil::EvaluateOr(CurveRotateZ, time, 0);
    self.SetAngles(angles);
}

void TransformAnimation::OnFrame() {
    if (!m_IsPlaying) return SetEnabled(false);
    m_Count += FrameTime();
    Evaluate(m_Count);
    if (m_Count < m_Duration) return;
    // Keeps the overshoot, so a loop doesn't drift: with a duration of 2, a count of 2.05 goes on
    // from 0.05. A duration of 0 is kept away from fmod, which would return NaN.
    m_Count = m_Duration > 0 ? std::fmod(m_Count, m_Duration) : 0;
    m_IsPlaying = Loop;
}

}  // namespace QEND
