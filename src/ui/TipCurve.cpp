#include "ui/TipCurve.h"

#include <algorithm>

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
    return std::max(
        {0.0f, PosXCurve->LastTime(), PosYCurve->LastTime(), ScaleCurve->LastTime(), AlphaCurve->LastTime()});
}

}  // namespace QEND
