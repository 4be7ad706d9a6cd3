// A colour that changes from 0 to 1, evenly between its keys. Components refer to it as Ptr<Gradient>, like curves.
#pragma once

#include <utility>
#include <vector>

#include "engine/base/Record.h"
#include "engine/math/Vector.h"

namespace engine {

// A key of a gradient.
struct GradientKey {
    float time = 0;
    Color color;
    bool operator==(const GradientKey&) const = default;
};

class Gradient : public Record {
public:
    Gradient() = default;
    explicit Gradient(std::vector<GradientKey> keys) { SetKeys(std::move(keys)); }

    // Returns the colour at a time. Outside of the keys, the first or last colour counts. White without keys.
    Color Evaluate(float time) const;

    // The keys in order of time.
    const std::vector<GradientKey>& Keys() const { return keys_; }
    void SetKeys(std::vector<GradientKey> keys);

private:
    std::vector<GradientKey> keys_;
};

}  // namespace engine
