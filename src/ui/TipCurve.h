// The curves by which floating tips move, grow and fade. Scripts use them, and the tips of changed attributes
// (hud/ItemFlyAttr.h).
#pragma once

#include "engine/object/Component.h"
#include "ui/CurveUtil.h"

namespace QEND {

class TipCurve : public engine::Component {
public:
    static void Describe(engine::Type<TipCurve>& type);

    engine::Vec2 PosUnit{100, 100};  // units of the UI for a 1 on the two position curves
    engine::Ptr<engine::Curve> PosXCurve = CurveUtil::CreateConstantCurve(0);
    engine::Ptr<engine::Curve> PosYCurve = CurveUtil::CreateConstantCurve(0);
    engine::Ptr<engine::Curve> ScaleCurve = CurveUtil::CreateConstantCurve(1);
    engine::Ptr<engine::Curve> AlphaCurve = CurveUtil::CreateConstantCurve(1);

    float GetAnimationTime() const;
};

}  // namespace QEND
