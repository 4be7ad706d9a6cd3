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

engine::Ptr<engine::Curve> TipCurve::Line(float value) {
    return engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, value}, {1, value}});
}

float TipCurve::GetAnimationTime() const {
    return std::max(
        {0.0f, PosXCurve->LastTime(), PosYCurve->LastTime(), ScaleCurve->LastTime(), AlphaCurve->LastTime()});
}

}  // namespace QEND
