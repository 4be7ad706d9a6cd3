/*
 * Tells the engine about the curves, and works out how long a flight lasts and how a graphic looks
 * at one moment of it.
 */
#include "hud/FlyTextCurve.h"

namespace QEND {

void FlyTextCurve::Describe(engine::Type<FlyTextCurve>& type) {
    type.Base<engine::Component>()
        .Fields<&FlyTextCurve::PosXCurve, &FlyTextCurve::PosYCurve, &FlyTextCurve::ScaleCurve,
                &FlyTextCurve::AlphaCurve>()
        .Methods<&FlyTextCurve::GetAnimationTime>();
}

float FlyTextCurve::GetAnimationTime() const {
    return CurveUtil::LongestDuration({PosXCurve.Get(), PosYCurve.Get(), ScaleCurve.Get(), AlphaCurve.Get()});
}

// Replaces the scale that `shown` had; a missing curve counts as 1.
void FlyTextCurve::ApplyScaleAndAlpha(engine::Graphic& shown, float curveTime) const {
    const float scale = ScaleAt(curveTime);
    shown.GetTransform().SetLocalScale({scale, scale, scale});
    shown.SetAlpha(AlphaAt(curveTime));
}

}  // namespace QEND
