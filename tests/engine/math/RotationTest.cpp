/*
 * Checks rotations and matrices by what they do to known directions and points, since different
 * numbers can stand for the same turn. Angles are in degrees, x points right, y up and z forward.
 * Euler angles, look directions, blends and poses are converted there and back, with extra cases
 * where the formulas lose their footing: straight up or down, opposite directions and zero
 * lengths.
 */
#include "engine/math/Rotation.h"

#include <gtest/gtest.h>

#include "engine/math/Matrix4.h"
#include "engine/math/Near.h"
#include "engine/math/Random.h"

namespace engine {
namespace {

TEST(Rotation, EulerAnglesTurnAroundTheirAxes) {
    float half = std::sqrt(0.5f);
    EXPECT_THAT(FromEuler({0, 45, 0}) * axis::Forward, Near({half, 0, half}));   // Yaw turns right.
    EXPECT_THAT(FromEuler({45, 0, 0}) * axis::Forward, Near({0, -half, half}));  // Pitch lowers the nose.
    EXPECT_THAT(FromEuler({0, 0, 45}) * axis::Right, Near({half, half, 0}));     // Roll turns right towards up.
    // z, then x, then y: the roll lifts right to up, the pitch sends up forward, the yaw sends forward to the right.
    EXPECT_THAT(FromEuler({90, 90, 90}) * axis::Right, Near(axis::Right));
    // The axis needn't have length 1.
    EXPECT_THAT(FromAngleAxis(90, {0, 3, 0}) * axis::Forward, Near(axis::Right));
    // Settles the handedness of the axes; with the opposite one this would be left.
    EXPECT_EQ(Cross(axis::Up, axis::Forward), axis::Right);
}

TEST(Rotation, EulerAnglesReadBackFromZeroTo360) {
    struct {
        Vec3 set, read;
    } cases[] = {
        {{0, 0, 0}, {0, 0, 0}},
        {{10, 20, 30}, {10, 20, 30}},
        {{-10, -20, -30}, {350, 340, 330}},
        {{0, 725, 0}, {0, 5, 0}},
        {{100, 0, 0}, {80, 180, 180}},  // Over the top: the same turn with the pitch
                                        // below 90.
        {{90, 50, 20}, {90, 30, 0}},    // Straight down, yaw and roll are one turn.
        {{-90, 50, 20}, {270, 70, 0}},
        {{0, -1e-6f, 0}, {0, 0, 0}},  // Not 360.
    };
    // Compares the angles themselves, so this also pins down which of several equal descriptions
    // is returned.
    for (auto& [set, read] : cases)
        EXPECT_THAT(ToEuler(FromEuler(set)), Near(read, 0.01f)) << testing::PrintToString(set);
}

TEST(Rotation, AnyRotationSurvivesEulerAngles) {
    Random random(7);
    for (int i = 0; i < 20000; ++i) {
        // Every third one close to straight up or down, where the angles are least certain.
        float pitch = i % 3 ? random.Range(-90.0f, 90.0f) : 90 - random.Value() * random.Value() * 0.05f;
        Quat rotation = FromEuler({pitch, random.Range(0.0f, 360.0f), random.Range(0.0f, 360.0f)});
        Vec3 angles = ToEuler(rotation);
        // Compares the turns, not the angles: near the poles quite different yaw and roll values
        // describe almost the same rotation.
        ASSERT_LT(Angle(FromEuler(angles), rotation), 0.02f) << testing::PrintToString(angles);
        // 360 itself is excluded, which rounding of a tiny negative angle could produce.
        for (float angle : {angles.x, angles.y, angles.z}) ASSERT_TRUE(angle >= 0 && angle < 360) << angle;
    }
}

TEST(Rotation, FindsLookAndShortestRotations) {
    EXPECT_THAT(ToEuler(FromLook({1, 0, -1})), Near({0, 135, 0}));
    EXPECT_THAT(FromLook({3, 4, 5}) * axis::Forward, Near(Unit(Vec3{3, 4, 5})));
    EXPECT_NEAR((FromLook({3, 4, 5}) * axis::Right).y, 0, 1e-6f);  // The head stays up.
    // Straight down is parallel to the up axis, so that axis can't fix the roll, but the direction
    // must still be right.
    EXPECT_THAT(FromLook({0, -2, 0}) * axis::Forward, Near(-axis::Up));
    EXPECT_EQ(FromLook({0, 0, 0}), Quat());
    // Negative zeros have to count as no direction too.
    EXPECT_EQ(FromLook(-Vec3()), Quat());

    // Pairs of these are equal, exactly opposite, almost opposite or at right angles, and their
    // lengths differ. Opposite ones are the hard case, as any axis across them would do.
    Vec3 directions[] = {{1, 2, 3}, {-1, -2, -3}, {-1, -2, -3.001f}, {0, 5, 0}, {0, -1, 0}, {1, 0, 0}, {-4, 0, 0}};
    for (const Vec3& from : directions) {
        for (const Vec3& to : directions) {
            Quat turn = RotationBetween(from, to);
            EXPECT_THAT(turn * Unit(from), Near(Unit(to), 1e-3f));
            // The turn is no larger than the angle between the directions, so it contains no
            // needless roll.
            EXPECT_NEAR(Angle(turn, Quat()), Angle(from, to), 0.1f);
        }
    }
    EXPECT_EQ(RotationBetween({0, 0, 0}, {1, 0, 0}), Quat());
}

TEST(Rotation, SlerpTakesTheShortWayAtEvenSpeed) {
    Quat from = FromEuler({0, 350, 0}), to = FromEuler({0, 70, 0});
    // A quaternion and its negative are the same rotation, so both must take the 80 degrees
    // through 0 and not the 280 the other way. Half of it is 350 + 40 = 30, a quarter 350 + 20 =
    // 10.
    for (Quat end : {to, Quat{-to.x, -to.y, -to.z, -to.w}}) {
        EXPECT_THAT(ToEuler(Slerp(from, end, 0.5f)), Near({0, 30, 0}));
        EXPECT_THAT(ToEuler(Slerp(from, end, 0.25f)), Near({0, 10, 0}));
        // Fractions beyond 0 and 1 stop at the ends.
        EXPECT_THAT(ToEuler(Slerp(from, end, 3)), Near({0, 70, 0}));
        EXPECT_THAT(ToEuler(Slerp(from, end, -1)), Near({0, 350, 0}));
    }
    // Only 0.2 degrees apart, where the usual formula divides by a sine close to 0.
    EXPECT_THAT(ToEuler(Slerp(to, FromEuler({0, 70.2f, 0}), 0.5f)), Near({0, 70.1f, 0}));
}

TEST(Matrix4, PoseMatricesConvertBothWays) {
    Vec3 position{10, 20, 30}, scale{2, 3, 4}, point{1, 1, 1};
    Quat rotation = FromEuler({0, 90, 0});
    Matrix4 out = FromPose(position, rotation, scale);
    // Scaling gives (2, 3, 4), the yaw of 90 turns this to (4, 3, -2), and the position is added
    // last.
    EXPECT_THAT(TransformPoint(out, point), Near({14, 23, 28}));
    // A direction is scaled and turned but not moved.
    EXPECT_THAT(TransformDirection(out, point), Near({4, 3, -2}));
    EXPECT_THAT(TransformPoint(InverseFromPose(position, rotation, scale), {14, 23, 28}), Near(point));
    EXPECT_THAT(TransformPoint(Inverse(out), {14, 23, 28}), Near(point));
    // The inverse of out twice, times out, leaves one inverse. The product has to be inverted as a
    // general matrix.
    EXPECT_THAT(TransformPoint(Inverse(out * out) * out, point), Near(TransformPoint(Inverse(out), point)));

    // The axis with scale 0 can't be recovered and gives 0, while the other two still convert
    // back.
    EXPECT_THAT(TransformPoint(InverseFromPose(position, rotation, {2, 0, 4}), {14, 23, 28}), Near({1, 0, 1}));
    // The general inverse has no such way out and returns only zeros.
    EXPECT_EQ(Inverse(FromPose(position, rotation, {2, 0, 4})), (Matrix4{{}, {}, {}, {}}));
}

TEST(Matrix4, ProjectionsMapWorldToClipSpace) {
    auto seen = [](const Matrix4& projection, const Vec3& point) {
        // The camera stands 10 right of the origin and looks left.
        Vec4 clip = projection * ViewMatrix({10, 0, 0}, FromEuler({0, -90, 0})) * Vec4{point.x, point.y, point.z, 1};
        // The division by w brings the edges of the view to -1 and 1; for the orthographic
        // projection w is 1.
        return Vec3{clip.x, clip.y, clip.z} / clip.w;
    };
    // 90 degrees high, twice as wide, visible from 1 to 101 in front of the camera. At x = 10 that
    // is from 9 down to -91.
    Matrix4 perspective = Perspective(90, 2, 1, 101);
    EXPECT_THAT(seen(perspective, {9, 0, 0}), Near({0, 0, -1}));
    EXPECT_THAT(seen(perspective, {-91, 0, 0}), Near({0, 0, 1}));
    // At distance 10 the view reaches 10 up and 20 sideways, so this point is its corner. Its
    // depth equals that of the origin, which is as far ahead.
    EXPECT_THAT(seen(perspective, {0, 10, 20}), Near({1, 1, seen(perspective, {}).z}));  // Forward is on its right.
    Matrix4 orthographic = Orthographic(-20, 20, 0, 10, 0, 100);
    // Depth 0, the right edge at 20 and the lower edge at 0; the next point is the opposite corner
    // at depth 100.
    EXPECT_THAT(seen(orthographic, {10, 0, 20}), Near({1, -1, -1}));
    EXPECT_THAT(seen(orthographic, {-90, 10, -20}), Near({-1, 1, 1}));
}

}  // namespace
}  // namespace engine
