// How something that flies moves, grows and fades while its time runs.
#pragma once

#include "engine/object/Component.h"
#include "engine/ui/Graphic.h"
#include "ui/CurveUtil.h"

namespace QEND {

class FlyTextCurve : public engine::Component {
public:
    static void Describe(engine::Type<FlyTextCurve>& type);

    // For the template.
    engine::Ptr<engine::Curve> PosXCurve, PosYCurve, ScaleCurve, AlphaCurve;

    // Where it is by the curves of its move; the owner knows what 1 means there.
    engine::Vec2 PositionAt(float time) const {
        return {CurveUtil::At(PosXCurve, time, 0), CurveUtil::At(PosYCurve, time, 0)};
    }
    float ScaleAt(float time) const { return CurveUtil::At(ScaleCurve, time, 1); }
    float AlphaAt(float time) const { return CurveUtil::At(AlphaCurve, time, 1); }
    // Until the last key of all curves.
    float GetAnimationTime() const;

    // The size and the transparency of `shown`, as they are at that time.
    void Apply(engine::Graphic& shown, float time) const;
};

}  // namespace QEND
