// CurvePath: the recorded movement of a clip, laid from one place to another.
#include "motion/CurvePath.h"

#include "MovingFighters.h"
#include "actor/ActorForcedMotion.h"
#include "combat/CurveMoveParam.h"

namespace QEND {
namespace {

using engine::Vec3;

// Returns a recorded way along z, with a key for each second. `split` is the key up to which it is never stretched.
CurveData CurveAlongZ(std::vector<float> positions, int32_t split = 0) {
    CurveData data;
    data.strAnimationName = "dash";
    data.keyIndex = split;
    for (const char* axis : {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z"}) {
        std::vector<engine::CurveKey> keys;
        for (size_t i = 0; i < positions.size(); ++i)
            keys.push_back({.time = float(i), .value = axis[16] == 'z' ? positions[i] : 0});
        auto axisCurve = engine::New<OneCurveData>();
        axisCurve->propertyName = axis;
        axisCurve->curve = engine::New<engine::Curve>(keys);
        data.curve.push_back(axisCurve);
    }
    return data;
}

void ExpectNear(const Vec3& actual, const Vec3& expected) {
    EXPECT_LT(engine::Distance(actual, expected), 0.001f) << actual.x << ' ' << actual.z;
}

TEST(CurvePath, RunsFromStartToTarget) {
    const Vec3 from{10, 1, 10};
    CurvePath right(CurveAlongZ({0, 4}), from, {}, from + Vec3{2, 0, 0});
    ExpectNear(right.PositionAt(0), from);
    ExpectNear(right.PositionAt(1), from + Vec3{2, 0, 0});
    ExpectNear(right.PositionAt(9), from + Vec3{2, 0, 0});
    // When both places are the same, the way is as it was recorded, in the direction of the rotation.
    ExpectNear(CurvePath(CurveAlongZ({0, 4}), from, engine::FromEuler({0, 90, 0}), from).PositionAt(1),
               from + Vec3{4, 0, 0});
}

TEST(CurvePath, StretchesOnlyAfterSplitKey) {
    CurvePath path(CurveAlongZ({0, 0.5f, 1, 2, 3, 4}, 2), {}, {}, {0, 0, 5});
    constexpr float expectedZ[] = {0, 0.5f, 1, 4 / 3.f * 2 + 1, 4 / 3.f * 3 + 1, 4 / 3.f * 4 + 1};
    for (int i = 0; i < 6; ++i) ExpectNear(path.PositionAt(float(i)), {0, 0, expectedZ[i]});
}

TEST(CurvePath, IncompleteCurvesThrow) {
    CurveData data = CurveAlongZ({0, 1, 2});
    data.curve[0]->curve->AddKey({.time = 9});
    EXPECT_THROW(CurvePath(data, {}, {}, {}), std::runtime_error);
    EXPECT_THROW(CurvePath(CurveData(), {}, {}, {}), std::runtime_error);
}

// A blow throws a character back after a dash. The late end of the dash, which goes by its number, doesn't stop that.
TEST_F(MovingFighters, LateDashEndKeepsKnockback) {
    ActorObj* actor = Enter(1);
    actor->Owner().AddComponent<AnimationCurveData>()->AddCurveData(engine::New<CurveData>(CurveAlongZ({0, 4})));
    ActorForcedMotion& throws = actor->ForcedMotion();
    throws.InitForSpawn();
    const Vec3 end{0, 0, 4};
    const int32_t dash = throws.StartCurveMove("dash", end, nullptr);
    Play(1.2);
    ExpectNear(actor->GetPosition(), end);
    throws.PushBackAlongClipCurve("dash", 2, true);
    Play(0.5);
    throws.EndCurveMove(dash);
    Play(0.7);
    ExpectNear(actor->GetPosition(), {0, 0, 2});
}

}  // namespace
}  // namespace QEND
