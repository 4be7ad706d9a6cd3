// The curves by which things of the UI appear, and how long a curve takes.
#pragma once

#include <initializer_list>

#include "engine/math/Curve.h"
#include "engine/type/Type.h"

namespace QEND {

class CurveUtil {
public:
    static void Describe(engine::Type<CurveUtil>& type);

    // Stretches a curve until its last key is at `time`. The slopes stay.
    static void scaleCurve(const engine::Ptr<engine::Curve>& curve, float time);
    // Within so many seconds from 0 beyond 1, back below it, and to 1.
    static engine::Ptr<engine::Curve> CreateDialogIn(float s);
    static engine::Ptr<engine::Curve> CreateAlphaIn(float s);
    // The same value for a second: what a template may leave out.
    static engine::Ptr<engine::Curve> Flat(float value);
    // Templates and scripts may leave a curve out, or without keys.
    static float At(const engine::Ptr<engine::Curve>& curve, float time, float otherwise) {
        return curve && !curve->Keys().empty() ? curve->Evaluate(time) : otherwise;
    }
    // Until the last key of all of them.
    static float EndOf(std::initializer_list<const engine::Curve*> curves);
};

}  // namespace QEND
