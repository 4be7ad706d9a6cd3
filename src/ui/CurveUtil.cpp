/*
 * Builds curves from a few keys at fixed shares of a duration, and changes or measures curves by
 * the time of their last key.
 */
#include "ui/CurveUtil.h"

#include <algorithm>

namespace QEND {

using engine::Curve;
using Keys = std::vector<engine::CurveKey>;

void CurveUtil::Describe(engine::Type<CurveUtil>& type) {
    type.Statics<&CurveUtil::scaleCurve, &CurveUtil::CreateDialogIn, &CurveUtil::CreateAlphaIn>();
}

void CurveUtil::scaleCurve(const engine::Ptr<Curve>& curve, float time) {
    // An end at 0 can't be stretched and would divide by zero.
    if (!curve || curve->LastTime() <= 0) return;
    Keys keys = curve->Keys();
    // With the last key at 0.5 and `time` 2 this is 4, which moves a key from 0.3 to 1.2.
    const float stretch = time / curve->LastTime();
    for (auto& key : keys) key.time *= stretch;
    curve->SetKeys(std::move(keys));
}

engine::Ptr<Curve> CurveUtil::CreateDialogIn(float seconds) {
    // For 1 second: 1.1 at 0.6, back to 0.95 at 0.8, and 1 at the end.
    return engine::New<Curve>(Keys{{0, 0}, {seconds / 10 * 6, 1.1f}, {seconds / 10 * 8, 0.95f}, {seconds, 1}});
}

engine::Ptr<Curve> CurveUtil::CreateAlphaIn(float seconds) {
    auto curve = engine::New<Curve>(Keys{{0, 0}, {seconds / 10 * 5, 0.8f}, {seconds / 10 * 7, 0.95f}, {seconds, 1}});
    curve->SmoothTangents(1, 5);
    curve->SmoothTangents(2, 11);
    curve->SmoothTangents(3, 0);
    return curve;
}

engine::Ptr<Curve> CurveUtil::CreateConstantCurve(float value) {
    return engine::New<Curve>(Keys{{0, value}, {1, value}});
}

float CurveUtil::LongestDuration(std::initializer_list<const Curve*> curves) {
    float last = 0;
    for (const Curve* curve : curves) {
        // Null curves are skipped; without a curve the result is 0.
        if (curve) last = std::max(last, curve->LastTime());
    }
    return last;
}

}  // namespace QEND
