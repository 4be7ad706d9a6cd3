#include "hud/FlyTextCurve.h"

namespace QEND {

void FlyTextCurve::Describe(engine::Type<FlyTextCurve>& type) {
    type.Base<engine::Component>()
        .Field("PosXCurve", &FlyTextCurve::PosXCurve)
        .Field("PosYCurve", &FlyTextCurve::PosYCurve)
        .Field("ScaleCurve", &FlyTextCurve::ScaleCurve)
        .Field("AlphaCurve", &FlyTextCurve::AlphaCurve)
        .Method("GetAnimationTime", &FlyTextCurve::GetAnimationTime);
}

float FlyTextCurve::GetAnimationTime() const {
    return CurveUtil::EndOf({PosXCurve.Get(), PosYCurve.Get(), ScaleCurve.Get(), AlphaCurve.Get()});
}

void FlyTextCurve::Apply(engine::Graphic& shown, float time) const {
    const float scale = ScaleAt(time);
    shown.GetTransform().SetLocalScale({scale, scale, scale});
    shown.SetAlpha(AlphaAt(time));
}

}  // namespace QEND
