/*
 * Registers the curves of floating tips for templates and scripts, and tells how long a tip runs:
 * as long as the longest of its four curves.
 */
#include "ui/TipCurve.h"

namespace QEND {

void TipCurve::Describe(engine::Type<TipCurve>& type) {
    type.Base<engine::Component>()
        .Fields<&TipCurve::PosUnit, &TipCurve::PosXCurve, &TipCurve::PosYCurve, &TipCurve::ScaleCurve,
                &TipCurve::AlphaCurve>()
        .Methods<&TipCurve::GetAnimationTime>();
}

float TipCurve::GetAnimationTime() const {
    return CurveUtil::LongestDuration({PosXCurve.Get(), PosYCurve.Get(), ScaleCurve.Get(), AlphaCurve.Get()});
}

}  // namespace QEND
