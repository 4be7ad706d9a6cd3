/*
 * Checks tweens by stepping a runtime by hand and recording what each update receives. Dial
 * records the factor and the finished flag, so the tests can follow timing, styles and easing
 * without moving anything. The last test uses a real position tween.
 */
#include "engine/tween/Tweener.h"

#include <gtest/gtest.h>

#include "engine/math/Near.h"
#include "engine/object/Runtime.h"
#include "engine/tween/TweenPosition.h"

namespace engine {
namespace {

class Dial : public Tweener {
public:
    static void Describe(Type<Dial>& type) { type.Base<Tweener>(); }
    void OnUpdate(float factor, bool isFinished) override { updates.emplace_back(factor, isFinished); }
    // Hands over the updates and empties the list, so each check sees only what came since the
    // last one.
    std::vector<std::pair<float, bool>> TakeUpdates() { return std::exchange(updates, {}); }
    std::vector<std::pair<float, bool>> updates;
};
using Updates = std::vector<std::pair<float, bool>>;

class Tweeners : public testing::Test {
protected:
    Runtime runtime;
    // Must stay below runtime, which is initialised first and creates the object.
    SceneObject& object = *runtime.Create();
};

TEST_F(Tweeners, RunOnceAndRestartFromCallback) {
    Dial* dial = Tweener::Begin<Dial>(object, 1);
    int finishedCount = 0;
    dial->finished = {Callback<void()>([&] {
        ++finishedCount;
        EXPECT_FALSE(dial->Enabled());
        // Begins again from within the callback. The same component is reused, now with duration
        // 2, as the single Dial at the end shows.
        Tweener::Begin<Dial>(object, 2);
    })};
    runtime.Step(0.75);
    runtime.Step(0.75);
    // 0.75 + 0.75 passes the duration of 1, so the last factor is held at exactly 1.
    EXPECT_EQ(dial->TakeUpdates(), (Updates{{0.75f, false}, {1, true}}));
    EXPECT_EQ(finishedCount, 1);
    EXPECT_TRUE(dial->Enabled());
    EXPECT_TRUE(dial->finished.empty());
    runtime.Step(0.5);
    runtime.Step(5);
    runtime.Step(5);
    // 0.5 of 2 seconds is 0.25; the next step ends the run, and the third brings no update because
    // the tween is disabled.
    EXPECT_EQ(dial->TakeUpdates(), (Updates{{0.25f, false}, {1, true}}));
    EXPECT_EQ(object.GetComponents<Dial>().size(), 1u);
}

TEST_F(Tweeners, ApplyStyleDelayAndTimeScale) {
    Dial* dial = Tweener::Begin<Dial>(object, 1);
    dial->delay = 0.5f;
    dial->style = Tweener::Style::PingPong;
    runtime.SetTimeScale(0);
    for (double step : {0.25, 0.5, 1.0, 2.25}) runtime.Step(step);
    // With the delay of 0.5 taken off, the times are -0.25, 0.25, 1.25 and 3.5. The first gives no
    // update, 1.25 is on the way back at 0.75, and 3.5 is back again at 0.5. The time scale of 0
    // has no effect yet.
    EXPECT_EQ(dial->TakeUpdates(), (Updates{{0.25f, false}, {0.75f, false}, {0.5f, false}}));
    dial->ignoresTimeScale = false;
    dial->style = Tweener::Style::Loop;
    // The curve is 10 throughout, so the result shows that the eased factor is not limited to 1.
    dial->easing = New<Curve>(std::vector<CurveKey>{{0, 10}, {1, 10}});
    runtime.Step(1);
    EXPECT_EQ(dial->TakeUpdates(), (Updates{{10, false}}));
}

TEST_F(Tweeners, PositionTweenStartsFromCurrentPosition) {
    object.GetTransform().SetLocalPosition({2, 0, 0});
    auto* move = TweenPosition::Begin(object, 1, {4, 0, 0});
    runtime.Step(0.5);
    EXPECT_THAT(object.GetTransform().LocalPosition(), Near({3, 0, 0}));
    // A duration of 0 applies the target at once, without a step, and leaves the reused tween
    // disabled.
    EXPECT_EQ(TweenPosition::Begin(object, 0, {7, 0, 0}), move);
    EXPECT_EQ(object.GetTransform().LocalPosition().x, 7);
    EXPECT_FALSE(move->Enabled());
}

}  // namespace
}  // namespace engine
