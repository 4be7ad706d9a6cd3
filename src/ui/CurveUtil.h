// Makes the curves by which parts of the UI appear, and tells how long curves take.
#pragma once

#include <initializer_list>

#include "engine/math/Curve.h"
#include "engine/type/Type.h"

namespace QEND {

class CurveUtil {
public:
    static void Describe(engine::Type<CurveUtil>& type);

    // Stretches a curve until its last key is at `time`. The tangents of the keys stay as they are.
    static void scaleCurve(const engine::Ptr<engine::Curve>& curve, float time);
    // Returns a curve that goes from 0 to 1 within `seconds`: it rises beyond 1 and swings back.
    static engine::Ptr<engine::Curve> CreateDialogIn(float seconds);
    // Returns a curve that goes from 0 to 1 within `seconds`, ever more slowly.
    static engine::Ptr<engine::Curve> CreateAlphaIn(float seconds);
    // Returns a curve with the same value for a second: the default where a template leaves a curve out.
    static engine::Ptr<engine::Curve> CreateConstantCurve(float value);
    // Returns the curve's value at `time`, or `fallback` if the curve is null or has no keys, as in some templates.
    static float EvaluateOr(const engine::Ptr<engine::Curve>& curve, float time, float fallback) {
        return curve && !curve->Keys().empty() ? curve->Evaluate(time) : fallback;
    }
    // Returns the time of the last key of all curves.
    static float LongestDuration(std::initializer_list<const engine::Curve*> curves);
};

}  // namespace QEND
