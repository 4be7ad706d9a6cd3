#include "ui/TipCurve.h"

namespace QEND {

void TipCurve::Describe(engine::Type<TipCurve>& type) {
    type.Base<engine::Component>()
        .Field("PosUnit", &TipCurve::PosUnit)
        .Field("PosXCurve", &TipCurve::PosXCurve)
        .Field("PosYCurve", &TipCurve::PosYCurve)
        .Field("ScaleCurve", &TipCurve::ScaleCurve)
        .Field("AlphaCurve", &TipCurve::AlphaCurve)
        .Method("GetAnimationTime", &TipCurve::GetAnimationTime);
}

float TipCurve::GetAnimationTime() const {
    return CurveUtil::EndOf({PosXCurve.Get(), PosYCurve.Get(), ScaleCurve.Get(), AlphaCurve.Get()});
}

}  // namespace QEND
