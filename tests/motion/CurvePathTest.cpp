// CurvePath: the recorded movement of a clip, laid from one place to another.
#include "motion/CurvePath.h"

#include "MovingFighters.h"
#include "actor/ActorForcedMotion.h"
#include "combat/CurveMoveParam.h"

namespace QEND {
namespace {

using engine::Vec3;

// Returns a recorded way along z, with a key for each second. `split` is the key up to which it is never stretched.
CurveData Ahead(std::vector<float> places, int32_t split = 0) {
    CurveData data;
    data.strAnimationName = "dash";
    data.keyIndex = split;
    for (const char* axis : {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z"}) {
        std::vector<engine::CurveKey> keys;
        for (size_t i = 0; i < places.size(); ++i)
            keys.push_back({.time = float(i), .value = axis[16] == 'z' ? places[i] : 0});
        auto one = engine::New<OneCurveData>();
        one->propertyName = axis;
        one->curve = engine::New<engine::Curve>(keys);
        data.curve.push_back(one);
    }
    return data;
}

void ExpectNear(const Vec3& is, const Vec3& shall) {
    EXPECT_LT(engine::Distance(is, shall), 0.001f) << is.x << ' ' << is.z;
}

TEST(CurvePath, RunsFromStartToTarget) {
    const Vec3 from{10, 1, 10};
    CurvePath right(Ahead({0, 4}), from, {}, from + Vec3{2, 0, 0});
    ExpectNear(right.At(0), from);
    ExpectNear(right.At(1), from + Vec3{2, 0, 0});
    ExpectNear(right.At(9), from + Vec3{2, 0, 0});
    // When both places are the same, the way is as it was recorded, in the direction of the rotation.
    ExpectNear(CurvePath(Ahead({0, 4}), from, engine::FromEuler({0, 90, 0}), from).At(1), from + Vec3{4, 0, 0});
}

TEST(CurvePath, StretchesOnlyAfterSplitKey) {
    CurvePath path(Ahead({0, 0.5f, 1, 2, 3, 4}, 2), {}, {}, {0, 0, 5});
    constexpr float places[] = {0, 0.5f, 1, 4 / 3.f * 2 + 1, 4 / 3.f * 3 + 1, 4 / 3.f * 4 + 1};
    for (int i = 0; i < 6; ++i) ExpectNear(path.At(float(i)), {0, 0, places[i]});
}

TEST(CurvePath, IncompleteCurvesThrow) {
    CurveData data = Ahead({0, 1, 2});
    data.curve[0]->curve->AddKey({.time = 9});
    EXPECT_THROW(CurvePath(data, {}, {}, {}), std::runtime_error);
    EXPECT_THROW(CurvePath(CurveData(), {}, {}, {}), std::runtime_error);
}

// A blow throws a character back after a dash. The late end of the dash, which goes by its number, doesn't stop that.
TEST_F(MovingFighters, LateDashEndKeepsKnockback) {
    ActorObj* actor = Enter(1);
    actor->Owner().AddComponent<AnimationCurveData>()->AddCurveData(engine::New<CurveData>(Ahead({0, 4})));
    ActorForcedMotion& throws = actor->ForcedMotion();
    throws.BeginStay();
    const Vec3 end{0, 0, 4};
    const int32_t dash = throws.StartMove("dash", end, nullptr);
    Play(1.2);
    ExpectNear(actor->GetPosition(), end);
    throws.MoveBack("dash", 2, true);
    Play(0.5);
    throws.EndMove(dash);
    Play(0.7);
    ExpectNear(actor->GetPosition(), {0, 0, 2});
}

}  // namespace
}  // namespace QEND
