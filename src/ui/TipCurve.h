// How floating tips move, grow and fade; scripts read it.
#pragma once

#include "engine/math/Curve.h"
#include "engine/object/Component.h"

namespace QEND {

class TipCurve : public engine::Component {
public:
    static void Describe(engine::Type<TipCurve>& type);

    engine::Vec2 PosUnit{100, 100};  // what 1 on the two position curves means
    engine::Ptr<engine::Curve> PosXCurve = Line(0);
    engine::Ptr<engine::Curve> PosYCurve = Line(0);
    engine::Ptr<engine::Curve> ScaleCurve = Line(1);
    engine::Ptr<engine::Curve> AlphaCurve = Line(1);

    float GetAnimationTime() const;

private:
    static engine::Ptr<engine::Curve> Line(float value);
};

}  // namespace QEND
