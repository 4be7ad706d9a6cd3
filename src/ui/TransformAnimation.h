// Moves, scales and turns its object by five curves, once or again and again.
#pragma once

#include "engine/object/LazyComponent.h"
#include "engine/ui/RectTransform.h"
#include "ui/CurveUtil.h"

namespace QEND {

class TransformAnimation : public engine::LazyComponent<engine::Component> {
public:
    static void Describe(engine::Type<TransformAnimation>& type);

    engine::Vec3 MoveUnit{100, 100, 100};  // units for a 1 on the curves of the move
    engine::Ptr<engine::Curve> CurveMoveX = CurveUtil::CreateConstantCurve(0),
                               CurveMoveY = CurveUtil::CreateConstantCurve(0);
    engine::Ptr<engine::Curve> CurveScaleX = CurveUtil::CreateConstantCurve(1),
                               CurveScaleY = CurveUtil::CreateConstantCurve(1);
    engine::Ptr<engine::Curve> CurveRotateZ = CurveUtil::CreateConstantCurve(0);  // 1 is a whole turn
    bool PlayOnAwake = false;
    bool Loop = false;

    engine::Vec3 InitPosition;  // the place where the move starts
    float Duration() const { return m_Duration; }

    void Play();
    void Stop();
    void ResetInitPosition();
    void Evaluate(float time);

    void OnInitialized() override;
    void OnFrame() override;

private:
    engine::Ref<engine::RectTransform> m_ControlRT;  // null if the object isn't part of the UI
    float m_Count = 0;
    float m_Duration = 0;
    bool m_IsPlaying = false;
    bool m_IsStopped = false;  // Stop() was called: PlayOnAwake doesn't count any more
};

}  // namespace QEND
