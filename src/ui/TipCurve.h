// How floating tips move, grow and fade; scripts and changes of attributes (hud/ItemFlyAttr.h) go by it.
#pragma once

#include "engine/object/Component.h"
#include "ui/CurveUtil.h"

namespace QEND {

class TipCurve : public engine::Component {
public:
    static void Describe(engine::Type<TipCurve>& type);

    engine::Vec2 PosUnit{100, 100};  // what 1 on the two position curves means
    engine::Ptr<engine::Curve> PosXCurve = CurveUtil::Flat(0);
    engine::Ptr<engine::Curve> PosYCurve = CurveUtil::Flat(0);
    engine::Ptr<engine::Curve> ScaleCurve = CurveUtil::Flat(1);
    engine::Ptr<engine::Curve> AlphaCurve = CurveUtil::Flat(1);

    float GetAnimationTime() const;
};

}  // namespace QEND
