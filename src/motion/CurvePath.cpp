/*
 * Fits a clip's recorded way to a start and a destination in the world. The constructor collects
 * the keys of the three axes, pairs them by index into points, stretches, turns and moves these,
 * and writes them back as three curves, smoothing gentle bends last. PositionAt then only reads
 * those curves.
 */
#include "motion/CurvePath.h"

#include <stdexcept>

namespace QEND {
namespace {

using engine::CurveKey;
using engine::Vec3;

using Keys = std::vector<CurveKey>;

// Returns the recorded keys of x, y and z.
std::array<Keys, 3> RecordedKeys(const CurveData& data) {
    constexpr std::string_view properties[] = {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z"};
    std::array<Keys, 3> keys;
    for (const auto& axisCurve : data.curve) {
        if (!axisCurve || !axisCurve->curve) continue;
        for (size_t axis = 0; axis < 3; ++axis) {
            // The property name only has to contain the text. Several curves for one axis are
            // joined one after the other.
            if (axisCurve->propertyName.find(properties[axis]) == std::string::npos) continue;
            keys[axis].insert(keys[axis].end(), axisCurve->curve->Keys().begin(), axisCurve->curve->Keys().end());
            break;
        }
    }
    return keys;
}

// Returns whether the new way hardly bends at this key. It is smoothed there; sharp bends stay as they are.
bool IsNearlyStraight(const engine::Curve& curve, size_t key) {
    const Keys& keys = curve.Keys();
    // Measures how far the key lies off the middle of its neighbours. The values 1, 2, 3.2 give
    // 0.2 and count as straight; 1, 2, 3.5 give 0.5 and don't. The key needs a neighbour on both
    // sides.
    return std::abs(2 * keys[key].value - keys[key - 1].value - keys[key + 1].value) <= 0.3f;
}

}  // namespace

CurvePath::CurvePath(const CurveData& data, const Vec3& from, const engine::Quat& facing, const Vec3& to) {
    const std::array<Keys, 3> keys = RecordedKeys(data);
    const size_t count = keys[0].size();
    // The points below are built from keys with the same index, so unequal counts would read past
    // the end of the shorter lists.
    if (count == 0 || keys[1].size() != count || keys[2].size() != count)
        throw std::runtime_error(data.strAnimationName + " have diffent key count");

    std::vector<Vec3> points;
    for (size_t i = 0; i < count; ++i) points.push_back({keys[0][i].value, keys[1][i].value, keys[2][i].value});

    // Up to the split the way stays as it was recorded; only the rest is stretched.
    float distance = engine::Distance(from, to);
    float recordedLength = engine::Distance(points.front(), points.back());
    // The split must lie strictly between the first and last key; otherwise it is 0, which means
    // that the whole way is stretched.
    size_t split = data.keyIndex > 0 && static_cast<size_t>(data.keyIndex) < count - 1 ? data.keyIndex : 0;
    Vec3 bend;
    if (split) {
        bend = {points[split].x, points.front().y, points[split].z};
        float lengthBeforeBend = engine::Distance(points.front(), bend);
        if (distance > lengthBeforeBend) {
            // Only what lies behind the bend makes up the difference. If the record is 6 long with
            // the bend at 2, and the destination is 10 away, the scale is (10 - 2) / (6 - 2) = 2.
            distance -= lengthBeforeBend;
            recordedLength -= lengthBeforeBend;
        } else {
            // The destination is no farther than the bend, so nothing would be left for the rest;
            // the whole way is scaled instead.
            split = 0;
        }
    }
    // A clip that ends where it begins has no length to divide by and keeps its size.
    float scale = recordedLength > 1e-5f && distance > 0 ? distance / recordedLength : 1;
    for (size_t i = 0; i < count; ++i) {
        if (!split)
            points[i] = points[i] * Vec3{scale, 1, scale};
        else if (i > split)
            points[i] = {scale * points[i].x + bend.x, 2 * points[i].y, scale * points[i].z + bend.z};
    }

    for (Vec3& point : points) point = facing * point;
    // Turns the end of the way towards the destination. It is worked out after the facing has been
    // applied, so it holds only the angle that is still missing.
    const engine::Quat turn = engine::RotationBetween(points.back(), to - from);
    for (size_t i = 0; i < count; ++i) {
        const Vec3 point = from + turn * points[i];
        const float values[] = {point.x, point.y, point.z};
        for (size_t axis = 0; axis < 3; ++axis) {
            CurveKey key = keys[axis][i];
            // All axes take the times of x, so that PositionAt reads them in step and Duration,
            // which asks x alone, holds for all three.
            key.time = keys[0][i].time;
            key.value = values[axis];
            axes_[axis].AddKey(key);
        }
    }
    if (count <= 3) return;
    // The first and last key are left out, as they lack a neighbour. A key is smoothed on all axes
    // or on none.
    for (size_t i = 1; i + 1 < count; ++i) {
        if (!std::ranges::all_of(axes_, [i](const auto& axis) { return IsNearlyStraight(axis, i); })) continue;
        for (auto& axis : axes_) axis.SmoothTangents(i, 0.5f);
    }
}

Vec3 CurvePath::RecordedEndOffset(const CurveData& data) {
    const std::array<Keys, 3> keys = RecordedKeys(data);
    // An axis without keys counts as 0, so unlike the constructor this doesn't throw for an
    // incomplete record.
    auto last = [](const Keys& axis) { return axis.empty() ? 0 : axis.back().value; };
    return {last(keys[0]), last(keys[1]), last(keys[2])};
}

}  // namespace QEND
