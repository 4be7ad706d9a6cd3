/*
 * Blends linearly between the two keys around a time, which relies on SetKeys having sorted them.
 */
#include "engine/math/Gradient.h"

#include <algorithm>

namespace engine {

Color Gradient::Evaluate(float time) const {
    if (keys_.empty()) return {1, 1, 1, 1};
    auto next = std::ranges::find_if(keys_, [time](const GradientKey& key) { return time < key.time; });
    if (next == keys_.begin()) return next->color;
    if (next == keys_.end()) return keys_.back().color;
    const GradientKey& from = next[-1];
    // The key before is not later than the time and the next one is, so the divisor is above zero.
    return Lerp(from.color, next->color, (time - from.time) / (next->time - from.time));
}

void Gradient::SetKeys(std::vector<GradientKey> keys) {
    keys_ = std::move(keys);
    std::ranges::stable_sort(keys_, [](const GradientKey& a, const GradientKey& b) { return a.time < b.time; });
}

}  // namespace engine
