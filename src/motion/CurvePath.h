// The recorded way of a clip, stretched and turned so that it leads from one place in the world to another.
#pragma once

#include <array>
#include <optional>

#include "engine/math/Rotation.h"
#include "motion/CurveData.h"

namespace QEND {

class CurvePath {
public:
    CurvePath() = default;
    // Throws std::runtime_error when the record has no keys, or not the same number for each axis.
    CurvePath(const CurveData& data, const engine::Vec3& from, const engine::Quat& facing, const engine::Vec3& to);

    // Seconds since the start; at the end it stays.
    engine::Vec3 At(float time) const {
        return {axes_[0].Evaluate(time), axes_[1].Evaluate(time), axes_[2].Evaluate(time)};
    }

    float Duration() const { return axes_[0].LastTime(); }

    // Where the way ends as it was recorded, from the start.
    static engine::Vec3 RecordedEnd(const CurveData& data);

private:
    std::array<engine::Curve, 3> axes_;
};

}  // namespace QEND
