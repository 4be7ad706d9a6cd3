// The stick with which the player steers: which finger takes it, where a push leads, what its panel draws.
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/ui/RectTransform.h"
#include "hud/JoyStickMgr.h"
#include "hud/JoystickPanel.h"
#include "motion/WalkGrid.h"
#include "ui/PanelWorld.h"

namespace QEND {
namespace {

using engine::TouchPhase;
using engine::Vec2;
using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

// Checks the steering stick from the input to its effects: tests report touches or keys to the
// shared input, let frames pass and compare what the stick then tells its callbacks, the event
// manager and its panel. The fixture builds the panel from a template, adds a camera and a player,
// and records directions in one list and the order of down, up and stop in one string. The stick
// works only once its panel is shown and GE_JOYSTICK_STATE has switched it on, which the
// constructor does last. TearDown takes the callbacks away again, since they point into the
// fixture.
class Joystick : public PanelWorld {
protected:
    // On this screen a unit of the panel is a pixel, and the thumb reaches 60 pixels.
    Joystick() {
        auto& device = engine::Shared<engine::Device>();
        device.screenWidth = 1280;
        device.screenHeight = 720;
        std::string parts;
        // Each part ends with a comma, because the Button always follows it in the list of
        // children. The Button is anchored at the lower left corner of the panel, 300 pixels to
        // the right, so it covers a piece of the area in which the stick reacts.
        for (const char* part : {"Static", "Background", "Thumb", "Direction"})
            parts += R"({"name": ")" + std::string(part) +
                     R"(", "tag": "UI", "rect": {}, "components": [{"class": "Image"}]}, )";
        Begin("panel 'UIMain' {} panel 'JoystickPanel' {type = 2, ignoreguide = true, prefabPath = 'UI/Prefabs/Stick'}",
              {{"UI/Prefabs/Stick.template",
                R"({"rect": {}, "active": false, "components": [{"class": "Canvas"}, {"class": "CanvasScaler"},
                {"class": "Raycaster"}, {"class": "JoystickPanel"}], "children": [)" +
                    parts + R"({"name": "Button", "rect": {"anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0],
                "anchoredPosition": [300, 0]}, "components": [{"class": "Image"}]}]})"}});
        panels->Init();
        auto* view = runtime.Create("camera");
        view->SetTag("MainCamera");
        camera = view->AddComponent<engine::Camera>();
        auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
        // A disabled player doesn't walk, so most tests see only what the stick reports. The test
        // of the keys enables him again.
        player->SetEnabled(false);
        CoreEntry::gActorMgr()->MainPlayer = player;

        stick = CoreEntry::gJoystickMgr();
        stick->SetMoveCallbackFunc([this](const Vec3& direction) {
            moveDirections.push_back(direction);
            return true;
        });
        stick->SetStopCallbackFunc([this] { stickEvents += "stop "; });
        // Both events share one listener, which tells them apart by their number. Since the stop
        // callback writes to the same string, a test can also check the order in which the three
        // arrive.
        auto listener = [this](int32_t event, EventParameter*) {
            stickEvents += event == GE_JOYSTICK_DOWN ? "down " : "up ";
        };
        for (int32_t event : {GE_JOYSTICK_DOWN, GE_JOYSTICK_UP})
            CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunctionLua(listener), false);
        panels->ShowDialog("JoystickPanel", true, 0);
        SwitchStick(true);
    }

    // The stick may call these once more at the end of the game, when this object is gone.
    void TearDown() override {
        stick->SetMoveCallbackFunc(nullptr);
        stick->SetStopCallbackFunc(nullptr);
        stick->SetPositionUpdateCallback(nullptr);
        stick->Unload();
    }

    static void SwitchStick(bool isOn, bool slides = false) {
        // The event carries 0 to switch the stick on and 1 to switch it off. The second parameter
        // says whether the resting picture slides to its new place or jumps there.
        auto parameter = EventParameter::Get(isOn ? 0 : 1);
        parameter->intParameter1 = slides ? 1 : 0;
        CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_STATE, parameter);
    }
    void Touch(TouchPhase phase, Vec2 position, int32_t finger = 0) {
        // Each call lets one frame of 0.05 seconds pass, so two touches reported this way never
        // fall into the same frame. A test that needs another frame length reports to the input
        // itself.
        engine::Shared<engine::Input>().ReportTouch(finger, phase, position);
        Step(0.05);
    }
    // Returns the events since the last call and empties the string, so each check covers only its
    // own actions.
    std::string TakeStickEvents() { return std::exchange(stickEvents, ""); }
    engine::Transform& Part(const std::string& name) {
        return *panels->GetPanel("JoystickPanel")->GetTransform().FindChild(name);
    }

    engine::Ref<engine::Camera> camera;
    engine::Ref<JoyStickMgr> stick;
    std::vector<Vec3> moveDirections;
    std::string stickEvents;
};

TEST_F(Joystick, ReactsOnlyInItsFreeCorner) {
    struct Case {
        Vec2 position;
        bool movesStick;
    };
    // The last accepted and first refused positions lie at 426 and 427 across and at 360 and 361
    // up. That fits a third of the width, 1280 / 3 = 426.7, and half of the height, 720 / 2 = 360.
    // The position 350, 50 is within these limits but under the Button, which takes the touch.
    for (auto [position, movesStick] : std::initializer_list<Case>{
             {{200, 200}, true}, {{426, 360}, true}, {{427, 200}, false}, {{200, 361}, false}, {{350, 50}, false}}) {
        SCOPED_TRACE(testing::Message() << position.x << ", " << position.y);
        Touch(TouchPhase::Began, position);
        EXPECT_EQ(stick->IsTouch(), movesStick);
        Touch(TouchPhase::Ended, position);
        EXPECT_EQ(TakeStickEvents(), movesStick ? "down up stop " : "");
    }
    // A finger that came down elsewhere doesn't take the stick when it moves there.
    Touch(TouchPhase::Began, {800, 200});
    Touch(TouchPhase::Moved, {200, 200});
    EXPECT_FALSE(stick->IsTouch());
    // The first of two fingers keeps the stick until it is lifted.
    Touch(TouchPhase::Began, {200, 200}, 1);
    Touch(TouchPhase::Began, {100, 200}, 2);
    EXPECT_THAT(moveDirections, IsEmpty());
    Touch(TouchPhase::Cancelled, {200, 200}, 1);
    // Fingers 0 and 2 still lie in the corner. One more frame shows that neither inherits the
    // stick when finger 1 is gone.
    Step(0.05);
    EXPECT_FALSE(stick->IsTouch());
    EXPECT_EQ(TakeStickEvents(), "down up stop ");
    // A finger that lay there before the stick appeared takes it. If it is lifted without having moved, the next touch
    // elsewhere doesn't drive the stick.
    SwitchStick(false);
    Touch(TouchPhase::Began, {200, 200}, 3);
    SwitchStick(true);
    // The stick looks for a waiting finger while it handles the switch, as no frame has passed
    // since. It picks finger 3, although fingers 0 and 2, which it has ignored before, are down as
    // well.
    EXPECT_TRUE(stick->IsDrivenBy(3));
    Touch(TouchPhase::Ended, {200, 200}, 3);
    Touch(TouchPhase::Began, {800, 200}, 3);
    EXPECT_FALSE(stick->IsTouch());
}

TEST_F(Joystick, SteersRelativeToCamera) {
    struct Case {
        float yaw;
        Vec2 push;
        Vec3 direction;
    };
    // The push is turned by the camera's yaw and brought to length 1. At 90 degrees a push up
    // leads along x. At 180 degrees -30, -30 becomes -0.707, -0.707 and then changes both signs.
    // The push of a single pixel gives a full direction too, so there is no dead zone.
    for (auto [yaw, push, direction] : std::initializer_list<Case>{{0, {0, 50}, {0, 0, 1}},
                                                                   {0, {1, 0}, {1, 0, 0}},
                                                                   {90, {0, 50}, {1, 0, 0}},
                                                                   {90, {50, 0}, {0, 0, -1}},
                                                                   {180, {-30, -30}, {0.70711f, 0, 0.70711f}}}) {
        // The camera also looks down by 40 degrees. This must not show in the direction, whose y
        // stays 0.
        camera->GetTransform().SetLocalRotation(engine::FromEuler({40, yaw, 0}));
        Touch(TouchPhase::Began, {200, 200});
        Step(0.05);
        EXPECT_THAT(moveDirections, IsEmpty()) << "the thumb rests in the middle";
        Touch(TouchPhase::Moved, Vec2{200, 200} + push);
        // One frame reports one direction. The check is an ASSERT because the next line reads the
        // first element.
        ASSERT_EQ(moveDirections.size(), 1u);
        EXPECT_LT(Distance(moveDirections[0], direction), 0.001f)
            << moveDirections[0].x << ", " << moveDirections[0].y << ", " << moveDirections[0].z;
        Touch(TouchPhase::Ended, {200, 200});
        moveDirections.clear();
    }
    // Without a main camera there is nothing to steer relative to, so a push reports no direction
    // at all.
    runtime.DestroyNow(&camera->Owner());
    Touch(TouchPhase::Began, {200, 200});
    Touch(TouchPhase::Moved, {250, 200});
    EXPECT_THAT(moveDirections, IsEmpty());
}

TEST_F(Joystick, ThumbFollowsTheFingerWithinItsReach) {
    Vec2 thumb, middle;
    stick->SetPositionUpdateCallback([&](Vec2 touchPos, Vec2 stickPos) { thumb = touchPos, middle = stickPos; });
    Touch(TouchPhase::Began, {200, 200});
    EXPECT_EQ(middle, Vec2(200, 200));
    // Reported without Touch, because that would let 0.05 seconds pass. At 1200 pixels a second
    // the thumb goes 30 pixels in 0.025 seconds, from 200 to 230. In the following second it would
    // go much further, but its reach of 60 stops it at 260, while the finger is at 900.
    engine::Shared<engine::Input>().ReportTouch(0, TouchPhase::Moved, {900, 200});
    Step(0.025);
    EXPECT_LT(Distance(thumb, Vec2{230, 200}), 0.01f) << "1200 pixels a second";
    Step(1);
    EXPECT_LT(Distance(thumb, Vec2{260, 200}), 0.01f);
    EXPECT_EQ(middle, Vec2(200, 200));
    Touch(TouchPhase::Ended, {900, 200});

    // Near the edge of the screen the stick stands where all of it can be seen.
    Touch(TouchPhase::Began, {96, 10});
    // The middle is lifted from 10 to 96. The finger is then 86 pixels below it, more than the
    // thumb can reach, so the thumb stops at 96 - 60 = 36. One frame of 0.05 seconds is just
    // enough for these 60 pixels.
    EXPECT_EQ(middle, Vec2(96, 96));
    EXPECT_LT(Distance(thumb, Vec2{96, 36}), 0.01f);
    Touch(TouchPhase::Ended, {96, 10});

    // The player makes the window bigger.
    engine::Shared<engine::Device>().screenWidth = 2400;
    engine::Shared<engine::Device>().screenHeight = 1080;
    // No finger is down, so the stick has to notice the new size by itself within a frame. The
    // touch at 700, 500 then shows that the corner has grown too: on the old screen it would have
    // been outside.
    Step(0.05);
    EXPECT_EQ(middle, Vec2(600, 600));
    Touch(TouchPhase::Began, {700, 500});
    EXPECT_EQ(middle, Vec2(700, 500));
}

TEST_F(Joystick, StopsWhenHiddenOrSwitchedOff) {
    auto fighter = CoreEntry::gAutoAIMgr();
    std::function<void()> hideActions[] = {[] { SwitchStick(false); },
                                           [this] { panels->HideDialog("JoystickPanel", true); },
                                           [this] { panels->DestroyDialog("JoystickPanel"); }};
    // Each way of hiding the stick has to release it at once, before another frame passes, and let
    // the automatic fighter go on. The finger stays down meanwhile.
    for (const auto& hideStick : hideActions) {
        Touch(TouchPhase::Began, {200, 200});
        EXPECT_TRUE(fighter->IsSuspend());
        EXPECT_EQ(TakeStickEvents(), "down ");
        hideStick();
        EXPECT_EQ(TakeStickEvents(), "up stop ");
        EXPECT_FALSE(stick->IsTouch());
        EXPECT_FALSE(fighter->IsSuspend());
        Touch(TouchPhase::Moved, {250, 200});
        // Showing the panel and switching the stick on together undoes any of the three actions.
        // The finger that drove the stick before must not take it again, though it still lies in
        // the corner, so lifting it reports nothing.
        panels->ShowDialog("JoystickPanel", true, 0);
        SwitchStick(true);
        Touch(TouchPhase::Ended, {250, 200});
        EXPECT_EQ(TakeStickEvents(), "");
    }
    // The player may be gone when the finger is lifted.
    stick->SetStopCallbackFunc({CoreEntry::gActorMgr()->MainPlayer, &PlayerObj::HideBlobShadow});
    Touch(TouchPhase::Began, {200, 200});
    runtime.DestroyNow(&CoreEntry::gActorMgr()->MainPlayer->Owner());
    Touch(TouchPhase::Ended, {200, 200});
    EXPECT_EQ(TakeStickEvents(), "down up ");
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(Joystick, PanelShowsTheStickWhereTheFingerIs) {
    auto visibleParts = [this] {
        std::vector<std::string> names;
        for (const char* name : {"Static", "Background", "Thumb", "Direction"})
            if (Part(name).Owner().ActiveSelf()) names.push_back(name);
        return names;
    };
    EXPECT_THAT(visibleParts(), ElementsAre("Static"));
    Touch(TouchPhase::Began, {240, 260});
    EXPECT_THAT(visibleParts(), ElementsAre("Background", "Thumb", "Direction"));
    Touch(TouchPhase::Moved, {180, 260});
    // Positions in the panel count from the middle of the screen: 240 - 640 = -400 and 260 - 360 =
    // -100. The thumb has followed the finger by 60 pixels to the left.
    EXPECT_LT(Distance(Part("Background").LocalPosition(), Vec3{-400, -100, 0}), 0.01f);
    EXPECT_LT(Distance(Part("Thumb").LocalPosition(), Vec3{-460, -100, 0}), 0.01f);
    // The direction is shown 62 pixels from the middle: on the rim at 50, and 12 beyond it as the thumb is all the way
    // out.
    EXPECT_LT(Distance(Part("Direction").LocalPosition(), Vec3{-462, -100, 0}), 0.01f);
    EXPECT_NEAR(Part("Direction").LocalAngles().z, 180, 0.01f);
    Touch(TouchPhase::Ended, {180, 260});
    EXPECT_THAT(visibleParts(), ElementsAre("Static"));

    EXPECT_EQ(Part("Static").LocalPosition().x, -468);
    // The resting picture slides 300 pixels to the left, from -468 to -768. After 0.25 seconds it
    // is on its way, and after 0.75 it stands exactly at the end.
    SwitchStick(false, true);
    Step(0.25);
    EXPECT_LT(Part("Static").LocalPosition().x, -468);
    EXPECT_GT(Part("Static").LocalPosition().x, -768);
    Step(0.5);
    EXPECT_EQ(Part("Static").LocalPosition().x, -768);
    SwitchStick(true, true);
    // Switching off without a slide has to end the slide that has just begun, or the picture would
    // come back although the stick is off.
    SwitchStick(false);
    Step(0.5);
    EXPECT_EQ(Part("Static").LocalPosition().x, -768);
}

TEST_F(Joystick, KeysSteerRelativeToCamera) {
    using engine::Key;
    LuaMgr::Instance()->DoString(
        "ConfigData = {NpcConfig = {Model = {[11] = {size = 10000, type = 0, san_born = '', san_walk = 'run'}}}}");
    PlayerData::Instance().BaseAttr->SetSpeed(5);
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    player->SetEnabled(true);
    player->Init(11, 11, 1, "", false);
    camera->GetTransform().SetLocalRotation(engine::FromEuler({40, 90, 0}));
    // A ground of 20 by 20 units in cells of 0.1 needs 200 * 200 bytes. The player starts in its
    // middle, so he can walk a unit in any direction without reaching the edge.
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(20, 20, 0.1f, std::string(200 * 200, '\0'))));
    auto& input = engine::Shared<engine::Input>();
    auto walk = [&](std::initializer_list<Key> keys) {
        const Vec3 start{10, 0, 10};
        player->SetPosition(start);
        // The keys are held for ten frames of 0.02 seconds and then released for ten more. At a
        // speed of 5 he covers 5 * 0.2 = 1 unit, and a player who failed to stop would end up
        // clearly further away.
        for (bool down : {true, false}) {
            for (Key key : keys) input.ReportKey(key, down);
            for (int frame = 0; frame < 10; ++frame) {
                Step(0.02);
                panels->UpdateMainPlayerPos();
            }
        }
        return player->GetPosition() - start;
    };
    auto isNear = [](const Vec3& offset) {
        // He covers 0.1 units in a frame, so the tolerance allows for starting or stopping two
        // frames late. It is still too small to confuse the directions tested here.
        return testing::Truly([offset](const Vec3& position) { return Distance(position, offset) < 0.21f; });
    };
    input.ReportKey(Key::D, true);
    for (int frame = 0; frame < 3; ++frame) {
        Step(0.02);
        panels->UpdateMainPlayerPos();
    }
    const Vec3 rest = Part("Static").LocalPosition();
    EXPECT_LT(Distance(Part("Background").LocalPosition(), rest), 0.01f) << "the stick leans where it rests";
    EXPECT_GT(Part("Thumb").LocalPosition().x, rest.x);
    input.ReportKey(Key::D, false);
    // He walks for a fifth of a second, and stops when the keys are released.
    EXPECT_THAT(walk({Key::W}), isNear({1, 0, 0}));
    EXPECT_THAT(walk({Key::S}), isNear({-1, 0, 0}));
    EXPECT_THAT(walk({Key::A}), isNear({0, 0, 1}));
    // With the camera turned by 90 degrees, W leads along x and D against z. Both together give
    // 0.707 on each axis, so walking diagonally isn't faster.
    EXPECT_THAT(walk({Key::W, Key::D}), isNear({0.707f, 0, -0.707f}));
    EXPECT_EQ(walk({Key::A, Key::D}), Vec3());
    input.SetUi(nullptr, [] { return true; });
    EXPECT_EQ(walk({Key::W}), Vec3()) << "the player writes";
    input.SetUi(nullptr, nullptr);

    // A key that is still down steers again after the panel was hidden. Where a button covers the stick, keys don't
    // steer, as a finger couldn't either.
    auto steersWithW = [&](bool down) {
        // The key may be reported as down again while it is held. Whether the automatic fighter is
        // suspended serves as the sign that the stick is being driven.
        input.ReportKey(Key::W, down);
        Step(0.02);
        panels->UpdateMainPlayerPos();
        return CoreEntry::gAutoAIMgr()->IsSuspend();
    };
    EXPECT_TRUE(steersWithW(true));
    panels->HideDialog("JoystickPanel", true);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->IsSuspend());
    panels->ShowDialog("JoystickPanel", true, 0);
    // A held key differs from a finger here: after hiding and showing it drives the stick again,
    // without being released first.
    EXPECT_TRUE(steersWithW(true));
    auto& button = engine::RectTransform::GetOrConvert(Part("Button").Owner());
    button.SetAnchoredPosition({200, 150});
    EXPECT_FALSE(steersWithW(true));
    button.SetAnchoredPosition({300, 0});
    EXPECT_TRUE(steersWithW(true));
    EXPECT_FALSE(steersWithW(false));
    // On Android the same keys don't steer. This comes last, because the platform stays changed
    // for the rest of the test.
    engine::Shared<engine::Device>().platform = engine::Platform::Android;
    EXPECT_EQ(walk({Key::W}), Vec3());
}

}  // namespace
}  // namespace QEND
