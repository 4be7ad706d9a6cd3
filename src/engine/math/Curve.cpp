/*
 * Evaluates a curve piece by piece between neighbouring keys and edits those keys. Evaluate finds
 * its piece by binary search, so each change must leave the keys sorted by time: SetKeys sorts
 * them, and ReplaceKey moves a key through AddKey if its time changes.
 */
#include "engine/math/Curve.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

bool IsEarlier(const CurveKey& a, const CurveKey& b) { return a.time < b.time; }

float Slope(const CurveKey& from, const CurveKey& to) {
    float span = to.time - from.time;
    return span > 0 ? (to.value - from.value) / span : 0;
}

}  // namespace

float Curve::Evaluate(float time) const {
    if (keys_.empty()) return 0;
    const CurveKey &first = keys_.front(), &last = keys_.back();
    // Only times past the end wrap: with keys from 1 to 3, time 6 becomes 1 + fmod(5, 2) = 2.
    if (loops_ && time > last.time && last.time > first.time) {
        time = first.time + std::fmod(time - first.time, last.time - first.time);
    }
    // Negated so that NaN ends here too.
    if (!(time > first.time)) return first.value;
    if (time >= last.time) return last.value;

    // The returns above make sure that a key lies on either side, and that their times differ.
    auto next = std::ranges::upper_bound(keys_, time, {}, &CurveKey::time);
    const CurveKey &from = next[-1], &to = *next;
    if (!std::isfinite(from.outTangent) || !std::isfinite(to.inTangent)) return from.value;
    float span = to.time - from.time;
    float t = (time - from.time) / span, rest = 1 - t;
    return rest * rest * ((1 + 2 * t) * from.value + t * span * from.outTangent) +
           t * t * ((3 - 2 * t) * to.value - rest * span * to.inTangent);
}

void Curve::SetKeys(std::vector<CurveKey> keys) {
    keys_ = std::move(keys);
    std::ranges::stable_sort(keys_, IsEarlier);
}

size_t Curve::AddKey(const CurveKey& key) {
    // Goes behind keys of the same time.
    auto inserted = keys_.insert(std::ranges::upper_bound(keys_, key, IsEarlier), key);
    return inserted - keys_.begin();
}

size_t Curve::ReplaceKey(size_t index, const CurveKey& key) {
    // Keeps its place among keys of the same time.
    if (keys_.at(index).time == key.time) {
        keys_[index] = key;
        return index;
    }
    keys_.erase(keys_.begin() + index);
    return AddKey(key);
}

void Curve::SmoothTangents(size_t index, float biasToPrevious) {
    CurveKey& key = keys_.at(index);
    bool isFirst = index == 0, isLast = index + 1 == keys_.size();
    float before = isFirst ? 0 : Slope(keys_[index - 1], key);
    float after = isLast ? before : Slope(key, keys_[index + 1]);
    // An end key takes its only line for both sides, so the weight has no effect; a lone key gets
    // 0.
    if (isFirst) before = after;
    key.inTangent = key.outTangent = ((1 + biasToPrevious) * before + (1 - biasToPrevious) * after) / 2;
}

}  // namespace engine
