#include "ui/TransformAnimation.h"

#include <cmath>

#include "core/Clock.h"

namespace QEND {

void TransformAnimation::Describe(engine::Type<TransformAnimation>& type) {
    using Self = TransformAnimation;
    type.Base<engine::Component>()
        .Fields<&Self::MoveUnit, &Self::CurveMoveX, &Self::CurveMoveY, &Self::CurveScaleX, &Self::CurveScaleY,
                &Self::CurveRotateZ, &Self::PlayOnAwake, &Self::Loop>()
        .States<&Self::InitPosition>()
        .Properties<&Self::Duration>()
        .Methods<&Self::Play, &Self::Stop, &Self::ResetInitPosition, &Self::Evaluate>();
}

void TransformAnimation::OnMade() {
    ResetInitPosition();
    if (PlayOnAwake && !m_IsStopped) Play();
}

void TransformAnimation::ResetInitPosition() {
    Make();
    m_ControlRT = dynamic_cast<engine::RectTransform*>(&GetTransform());
    InitPosition = m_ControlRT ? m_ControlRT->AnchoredPosition3D() : GetTransform().LocalPosition();
}

// Doesn't call Make(): that reads the place where the move starts, and a script may still move the object before.
void TransformAnimation::Stop() {
    m_IsStopped = true;
    m_IsPlaying = false;
}

void TransformAnimation::Play() {
    Make();
    SetEnabled(true);
    m_Count = 0;
    m_Duration = CurveUtil::EndOf(
        {CurveMoveX.Get(), CurveMoveY.Get(), CurveScaleX.Get(), CurveScaleY.Get(), CurveRotateZ.Get()});
    m_IsPlaying = true;
    Evaluate(0);
}

void TransformAnimation::Evaluate(float t) {
    Make();
    const engine::Vec3 place = InitPosition + engine::Vec3{CurveUtil::At(CurveMoveX, t, 0) * MoveUnit.x,
                                                           CurveUtil::At(CurveMoveY, t, 0) * MoveUnit.y, 0};
    engine::Transform& self = GetTransform();
    if (m_ControlRT)
        m_ControlRT->SetAnchoredPosition({place.x, place.y});
    else
        self.SetLocalPosition(place);
    self.SetLocalScale({CurveUtil::At(CurveScaleX, t, 1), CurveUtil::At(CurveScaleY, t, 1), self.LocalScale().z});
    engine::Vec3 angles = self.Angles();
    angles.z = 360 * CurveUtil::At(CurveRotateZ, t, 0);
    self.SetAngles(angles);
}

void TransformAnimation::OnFrame() {
    if (!m_IsPlaying) return SetEnabled(false);
    m_Count += FrameTime();
    Evaluate(m_Count);
    if (m_Count < m_Duration) return;
    m_Count = m_Duration > 0 ? std::fmod(m_Count, m_Duration) : 0;
    m_IsPlaying = Loop;
}

}  // namespace QEND
