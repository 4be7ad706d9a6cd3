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

    // Returns the place at this time, in seconds since the start; after the end, the last one.
    engine::Vec3 PositionAt(float time) const {
        return {axes_[0].Evaluate(time), axes_[1].Evaluate(time), axes_[2].Evaluate(time)};
    }

    float Duration() const { return axes_[0].LastTime(); }

    // Returns the end of the way as it was recorded, seen from its start.
    static engine::Vec3 RecordedEndOffset(const CurveData& data);

private:
    std::array<engine::Curve, 3> axes_;
};

}  // namespace QEND
