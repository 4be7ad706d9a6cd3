// A number over time, drawn as keys with slopes. Clips, tweens and components hold it as Ptr<Curve>, so that holders of
// the same curve see each other's changes.
#pragma once

#include <cstddef>
#include <utility>
#include <vector>

#include "engine/base/Record.h"

namespace engine {

struct CurveKey {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // Slopes before and after the key, in value per time; infinite = a step.
    int tangentMode = 0;                  // How the authoring tool keeps the tangents; carried along, not used here.
    bool operator==(const CurveKey&) const = default;
};

class Curve : public Record {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys) { SetKeys(std::move(keys)); }

    // Follows a cubic between the keys and holds the end values outside them; 0 without keys. Two keys of one time make
    // a jump.
    float Evaluate(float time) const;

    // In order of time.
    const std::vector<CurveKey>& Keys() const { return keys_; }
    void SetKeys(std::vector<CurveKey> keys);
    // Both give the key's place in the order of time.
    size_t AddKey(const CurveKey& key);
    size_t ReplaceKey(size_t index, const CurveKey& key);

    // 0 without keys.
    float LastTime() const { return keys_.empty() ? 0 : keys_.back().time; }

    // Gives a key one slope on both sides, from the straight lines to its neighbours: weight 0 takes their middle, 1
    // the line before the key, -1 the line after it, and greater weights lean beyond them.
    void SmoothTangents(size_t index, float weight);

    // After the last key the curve starts again from the first one.
    bool Loops() const { return loops_; }
    void SetLoops(bool loops) { loops_ = loops; }

private:
    std::vector<CurveKey> keys_;
    bool loops_ = false;
};

}  // namespace engine
