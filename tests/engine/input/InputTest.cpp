#include "engine/input/Input.h"

#include <gmock/gmock.h>

#include "engine/object/Runtime.h"

namespace engine {

bool operator==(const Touch& a, const Touch& b) {
    return a.finger == b.finger && a.position == b.position && a.movement == b.movement && a.phase == b.phase;
}
void PrintTo(const Touch& touch, std::ostream* out) {
    *out << "finger " << touch.finger << " phase " << static_cast<int>(touch.phase) << " at " << touch.position.x << ","
         << touch.position.y << " by " << touch.movement.x << "," << touch.movement.y;
}

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class InputTest : public testing::Test {
protected:
    const std::vector<Touch>& NextTouches() {
        runtime.Step(0.1);
        return input.Touches();
    }

    Runtime runtime;
    Input& input = runtime.Shared<Input>();
};

TEST_F(InputTest, TouchPassesThroughAllPhases) {
    input.ReportTouch(7, TouchPhase::Began, {10, 20});
    EXPECT_THAT(input.Touches(), IsEmpty()) << "nothing changes between frames";
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{7, {10, 20}, {}, TouchPhase::Began}));
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{7, {10, 20}, {}, TouchPhase::Stationary}));
    input.ReportTouch(7, TouchPhase::Moved, {12, 20});
    input.ReportTouch(7, TouchPhase::Moved, {15, 21});
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{7, {15, 21}, {5, 1}, TouchPhase::Moved}));
    input.ReportTouch(7, TouchPhase::Ended, {15, 21});
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{7, {15, 21}, {}, TouchPhase::Ended}));
    EXPECT_THAT(NextTouches(), IsEmpty());
}

TEST_F(InputTest, TapsBetweenTwoFramesAreAllSeen) {
    for (int tap = 0; tap < 2; ++tap) {
        input.ReportTouch(0, TouchPhase::Began, {1, 1});
        input.ReportTouch(0, TouchPhase::Ended, {1, 1});
        input.ReportKey(Key::Escape, true);
        input.ReportKey(Key::Escape, false);
    }
    input.ReportTouch(1, TouchPhase::Began, {2, 2});  // another finger does not wait
    int escapes = 0;
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended, TouchPhase::Began, TouchPhase::Ended}) {
        runtime.Step(0.1);
        EXPECT_EQ(input.FindTouch(0)->phase, phase);
        EXPECT_NE(input.FindTouch(1), nullptr);
        EXPECT_NE(input.WentDown(Key::Escape), input.WentUp(Key::Escape));
        escapes += input.WentDown(Key::Escape);
    }
    EXPECT_EQ(escapes, 2);
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{1, {2, 2}, {}, TouchPhase::Stationary}));
}

TEST_F(InputTest, MouseKeysAndTextAreReportedPerFrame) {
    input.ReportMouse({100, 50});
    input.ReportButton(MouseButton::Left, true);
    input.ReportWheel(0.1f);
    input.ReportWheel(0.1f);
    input.ReportKey(Key::Home, true);
    input.ReportText("ab\b");
    EXPECT_THAT(NextTouches(), IsEmpty()) << "the mouse makes no touch";
    EXPECT_EQ(input.MousePosition(), (Vec2{100, 50}));
    EXPECT_TRUE(input.WentDown(MouseButton::Left) && input.Held(MouseButton::Left));
    EXPECT_TRUE(input.WentDown(Key::Home) && input.Held(Key::Home));
    EXPECT_FLOAT_EQ(input.Wheel(), 0.2f);
    EXPECT_EQ(input.TypedTextWithEditKeys(), "ab\b");

    input.ReportKey(Key::Home, true);  // a held key repeats
    runtime.Step(0.1);
    EXPECT_TRUE(input.Held(Key::Home) && input.Held(MouseButton::Left));
    EXPECT_FALSE(input.WentDown(Key::Home) || input.WentDown(MouseButton::Left));
    EXPECT_EQ(input.Wheel(), 0);
    EXPECT_EQ(input.TypedTextWithEditKeys(), "");
}

TEST_F(InputTest, MouseCanActAsFirstFinger) {
    input.SetMouseTouches(true);
    input.ReportMouse({3, 4});
    input.ReportButton(MouseButton::Left, true);
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{0, {3, 4}, {}, TouchPhase::Began}));
    input.ReportMouse({5, 4});
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{0, {5, 4}, {2, 0}, TouchPhase::Moved}));
    input.SetMouseTouches(false);
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{0, {5, 4}, {}, TouchPhase::Ended}));
    EXPECT_THAT(NextTouches(), IsEmpty());
    input.SetMouseTouches(true);
    NextTouches();
    input.ReportButton(MouseButton::Left, false, TouchPhase::Cancelled);
    input.ReportButton(MouseButton::Left, true);
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{0, {5, 4}, {}, TouchPhase::Cancelled}));
    EXPECT_THAT(NextTouches(), ElementsAre(Touch{0, {5, 4}, {}, TouchPhase::Began}));
}

TEST_F(InputTest, QuickClickKeepsItsPosition) {
    for (Vec2 place : {Vec2{10, 10}, Vec2{90, 90}}) {
        for (bool down : {true, false}) {
            input.ReportMouse(place);
            input.ReportButton(MouseButton::Left, down);
        }
        input.ReportTouch(3, TouchPhase::Began, place);
        input.ReportTouch(3, TouchPhase::Moved, place + Vec2(5, 0));
        input.ReportTouch(3, TouchPhase::Ended, place + Vec2(5, 0));
    }
    for (Vec2 place : {Vec2{10, 10}, Vec2{90, 90}}) {
        for (bool down : {true, false}) {
            runtime.Step(0.5);
            EXPECT_EQ(down ? input.WentDown(MouseButton::Left) : input.WentUp(MouseButton::Left), true);
            EXPECT_EQ(input.MousePosition(), place);
            EXPECT_EQ(input.FindTouch(3)->position, down ? place : place + Vec2(5, 0));
        }
    }
}

TEST_F(InputTest, PointersOverUiAreDetected) {
    input.ReportTouch(4, TouchPhase::Began, {10, 0});
    input.ReportMouse({200, 0});
    runtime.Step(0.1);
    EXPECT_FALSE(input.FingerOverUi(4) || input.MouseOverUi() || input.TextFieldTakesKeys()) << "no UI";
    input.SetUi([](Vec2 position) { return position.x < 100; }, [] { return true; });
    EXPECT_TRUE(input.FingerOverUi(4));
    EXPECT_FALSE(input.FingerOverUi(5)) << "no such finger";
    EXPECT_FALSE(input.MouseOverUi());
    EXPECT_TRUE(input.TextFieldTakesKeys());
}

}  // namespace
}  // namespace engine
