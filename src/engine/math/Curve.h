// A number that changes over time, given by keys with slopes. Clips, tweens and components refer to it as Ptr<Curve>,
// so that all who use a curve see its changes.
#pragma once

#include <cstddef>
#include <utility>
#include <vector>

#include "engine/base/Record.h"

namespace engine {

// A key of a curve.
struct CurveKey {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // slopes before and after the key, in value per time; infinite = a step
    int tangentMode = 0;                  // how an authoring tool keeps the slopes; carried along, but not used here
    bool operator==(const CurveKey&) const = default;
};

class Curve : public Record {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys) { SetKeys(std::move(keys)); }

    // Returns the value at a time. Between the keys it follows a cubic; outside of them the first or last value counts.
    // 0 without keys. Two keys with the same time make a jump.
    float Evaluate(float time) const;

    // The keys in order of time.
    const std::vector<CurveKey>& Keys() const { return keys_; }
    void SetKeys(std::vector<CurveKey> keys);
    // Adds a key and returns its index, in order of time.
    size_t AddKey(const CurveKey& key);
    // Replaces a key and returns the index of the new one, in order of time.
    size_t ReplaceKey(size_t index, const CurveKey& key);

    // The time of the last key; 0 without keys.
    float LastTime() const { return keys_.empty() ? 0 : keys_.back().time; }

    // Gives a key the same slope on both sides, from the straight lines to its neighbours: with weight 0 the mean of
    // both, with 1 that of the line before the key, with -1 that of the line after it. Greater weights go beyond these.
    void SmoothTangents(size_t index, float biasToPrevious);

    // Whether the curve starts again from the first key when it has passed the last one.
    bool Loops() const { return loops_; }
    void SetLoops(bool loops) { loops_ = loops; }

private:
    std::vector<CurveKey> keys_;
    bool loops_ = false;
};

}  // namespace engine
