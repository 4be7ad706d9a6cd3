// The curves by which a flying thing moves, grows and fades. Their time is in seconds, but for a DropFlight it is the
// share of the flight, from 0 to 1.
#pragma once

#include "engine/object/Component.h"
#include "engine/ui/Graphic.h"
#include "ui/CurveUtil.h"

namespace QEND {

class FlyTextCurve : public engine::Component {
public:
    static void Describe(engine::Type<FlyTextCurve>& type);

    // Set by the template.
    engine::Ptr<engine::Curve> PosXCurve, PosYCurve, ScaleCurve, AlphaCurve;

    // Returns the offset at this time. Its unit depends on the owner.
    engine::Vec2 RawOffsetAt(float curveTime) const {
        return {CurveUtil::EvaluateOr(PosXCurve, curveTime, 0), CurveUtil::EvaluateOr(PosYCurve, curveTime, 0)};
    }
    float ScaleAt(float curveTime) const { return CurveUtil::EvaluateOr(ScaleCurve, curveTime, 1); }
    float AlphaAt(float curveTime) const { return CurveUtil::EvaluateOr(AlphaCurve, curveTime, 1); }
    // Returns the time of the last key of all curves.
    float GetAnimationTime() const;

    // Gives `shown` the size and the transparency of this time.
    void ApplyScaleAndAlpha(engine::Graphic& shown, float curveTime) const;
};

}  // namespace QEND
