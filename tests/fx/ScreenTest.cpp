// The rotation and size of the screen, and elements that keep clear of a phone's cutout.
#include <gmock/gmock.h>

#include "LogLines.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/device/Device.h"
#include "engine/host/ScriptedHost.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Canvas.h"
#include "fx/CheckSwitchScreen.h"
#include "fx/ScreenAdapation.h"
#include "fx/SetSystemScreenMgr.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Orientation;

// Puts a simulated device into some orientation and size, lets CheckSwitchScreen, ScreenAdapation,
// ScreenMatchSize or SetSystemScreenMgr react, and reads back orientation, element positions or
// resolution. The cutout size reaches CheckSwitchScreen as text, either from a scripted host or by
// a direct call. Elements take their shift from it when the runtime steps, so a test has to step
// between a turn and its check. Runtime and device are shared by everything within one test.
class Screens : public testing::Test {
protected:
    Screens() { AddGameTypes(runtime.Types()); }

    CheckSwitchScreen* AddCheck() { return runtime.Create("CheckSwitchScreen")->AddComponent<CheckSwitchScreen>(); }

    // Must stay above the device: members are initialised in order, and the reference below is
    // taken out of this runtime.
    engine::Runtime runtime;
    engine::Device& device = runtime.Shared<engine::Device>();
};

TEST_F(Screens, CutoutDisablesLandscapeRight) {
    // The script answers StartScreenAdapation with a message to the object and method named here.
    // The message is delivered with the next Step, so the checks before that step see a phone
    // whose cutout is still unknown.
    auto host = engine::ScriptedHost::Start(runtime.Shared<engine::Host>(), R"({
        "activity": "Main",
        "classes": {"Main": {}, "com.tafe.zun.libhelper.ScreenAdaptation": {
            "StartScreenAdapation": {"send": [["CheckSwitchScreen", "ScreenAdapation", "300|90"]]}}}})");
    AddCheck();
    ASSERT_EQ(host->Calls().size(), 1u);
    EXPECT_EQ(host->Calls()[0].arguments.size(), 1u) << "the activity";
    // Portrait is not followed, the picture goes to LandscapeLeft instead. LandscapeRight is still
    // allowed at this point.
    device.Turn(Orientation::Portrait);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeLeft);
    device.Turn(Orientation::LandscapeRight);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeRight);

    runtime.Step(0.02);
    auto check = CheckSwitchScreen::instance();
    ASSERT_TRUE(check);
    EXPECT_TRUE(check->liuHai);
    EXPECT_EQ(check->cutoutWidth, 300);
    // At twice the 1136 pixels used in EdgeElementsAvoidCutout, the cutout of 90 gives half the
    // offset, 45.
    device.screenWidth = 2272;
    EXPECT_EQ(check->getOffset(), 45);
    // The screen still lies to the right from before. It has to leave that orientation first, or
    // the refusal of the next turn could not be seen.
    device.Turn(Orientation::LandscapeLeft);
    device.Turn(Orientation::LandscapeRight);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeLeft);

    // The next scene brings another one.
    runtime.SwitchScene("next", [&] {
        auto* second = runtime.CreateDetached("CheckSwitchScreen", engine::TypeOf<engine::Transform>());
        second->AddComponent<CheckSwitchScreen>();
        return std::vector{second};
    });
    runtime.Step(0.02);
    runtime.Step(0.02);
    // The first component outlives its scene, and the one that came with the new scene is gone.
    EXPECT_EQ(CheckSwitchScreen::instance(), check.Get());
    EXPECT_EQ(runtime.FindComponents(engine::TypeOf<CheckSwitchScreen>()).size(), 1u);
}

TEST_F(Screens, InvalidCutoutSizesAreIgnored) {
    // Has to exist before the component is added, because the message about the absent host
    // activity is logged while it is being added.
    LogLines lines;
    CheckSwitchScreen* check = AddCheck();
    EXPECT_THAT(lines.Take(), testing::ElementsAre("E CheckSwitchScreen context null "));
    // Empty, without a separator, without a second number, not a number, a fraction, negative, and
    // far too large. A bad part on either side rejects the whole text.
    for (const char* size : {"", "90", "90|", "wide|90", "90|3.5", "90|-5", "90|9000"}) {
        check->ScreenAdapation(size);
        EXPECT_FALSE(check->liuHai) << size;
    }
    // The height from before the calls is still there, so a refused text leaves no half of itself
    // behind.
    EXPECT_EQ(check->cutoutHeight, 80);
}

TEST_F(Screens, EdgeElementsAvoidCutout) {
    LogLines lines;
    device.screenWidth = 1136;
    device.screenHeight = 640;
    CheckSwitchScreen* check = AddCheck();
    auto* canvas = runtime.Create("canvas", engine::TypeOf<engine::RectTransform>())->AddComponent<engine::Canvas>();
    struct Element {
        float from, to;     // anchors
        float left, right;  // how far it moves with the cutout on this side
    };
    // Only an element pinned to one edge moves, and only while the cutout is on that edge: inwards
    // by 90, which is +90 at the left and -90 at the right. Centred and stretched ones stay.
    const std::vector<Element> elements = {{0, 0, 90, 0}, {1, 1, 0, -90}, {0.5f, 0.5f, 0, 0}, {0, 1, 0, 0}};
    auto add = [&](const Element& element) {
        auto& rectangle =
            engine::RectTransform::GetOrConvert(*runtime.Create("e", engine::TypeOf<engine::RectTransform>()));
        rectangle.SetParent(&canvas->GetTransform(), false);
        rectangle.SetAnchorMin({element.from, 0.5f});
        rectangle.SetAnchorMax({element.to, 0.5f});
        // Starting from zero makes the expected x equal to the shift itself.
        rectangle.SetAnchoredPosition({});
        rectangle.Owner().AddComponent<ScreenAdapation>();
        return &rectangle;
    };
    // Added before the cutout is known, unlike the elements in the loop, which find it already
    // set.
    auto* early = add(elements[0]);
    check->ScreenAdapation("300|90");
    // The cutout has just disabled this orientation. Without allowing it again, the turns to the
    // right below would have no effect.
    device.SetOrientationAllowed(Orientation::LandscapeRight, true);  // a phone that was held so already
    device.Turn(Orientation::LandscapeLeft);
    for (const Element& element : elements) {
        auto* rectangle = add(element);
        // The second round shows that a shift is taken back before the next one: x goes 90, 0, 90,
        // 0 and never reaches 180.
        for (int round = 0; round < 2; ++round) {
            runtime.Step(0.02);
            EXPECT_EQ(rectangle->AnchoredPosition().x, element.left) << element.from << " " << element.to;
            device.Turn(Orientation::LandscapeRight);
            runtime.Step(0.02);
            EXPECT_EQ(rectangle->AnchoredPosition().x, element.right) << element.from << " " << element.to;
            device.Turn(Orientation::LandscapeLeft);
        }
    }
    runtime.Step(0.02);
    EXPECT_EQ(early->AnchoredPosition().x, 90) << "it was there before the phone answered";
    // A canvas with larger units.
    auto* pinned = add(elements[0]);
    // 1136 pixels on 568 units make two pixels per unit, so a shift of 90 pixels is 45 units.
    canvas->Owner().AddComponent<engine::CanvasScaler>()->SetReferenceResolution({568, 320});
    runtime.Step(0.02);
    EXPECT_EQ(pinned->AnchoredPosition().x, 45);
}

TEST_F(Screens, ElementResizesToScreenInUiUnits) {
    device.screenWidth = 2400;
    device.screenHeight = 1080;
    for (float match : {0.0f, 1.0f}) {
        auto* canvas =
            runtime.Create("canvas", engine::TypeOf<engine::RectTransform>())->AddComponent<engine::Canvas>();
        auto* scaler = canvas->Owner().AddComponent<engine::CanvasScaler>();
        scaler->SetReferenceResolution({1280, 720});
        scaler->SetMatchWidthOrHeight(match);
        engine::Vec2 size = ScreenMatchSize::GetUIScreenSize(canvas);
        // Matching the width scales by 2400 / 1280 = 1.875, which leaves 1080 / 1.875 = 576 units
        // of height. Matching the height scales by 1080 / 720 = 1.5, which gives 2400 / 1.5 = 1600
        // units of width.
        EXPECT_EQ(size, match == 0 ? engine::Vec2(1280, 576) : engine::Vec2(1600, 720));
        canvas->Owner().SetActive(false);
        auto* fit = canvas->Owner().AddComponent<ScreenMatchSize>();
        auto& target =
            engine::RectTransform::GetOrConvert(*runtime.Create("t", engine::TypeOf<engine::RectTransform>()));
        // The target already has the wanted size, so a Resize that added to the present size or
        // scaled it would be noticed.
        target.SetSizeDelta(size);
        fit->mCans = canvas;
        fit->mTargetObj = &target;
        fit->Resize();
        EXPECT_EQ(target.Size(), size);
    }
}

TEST_F(Screens, WeakDevicesUseLowerResolution) {
    LogLines lines;
    device.screenWidth = 1000;
    device.screenHeight = 500;
    device.processors = 4;
    device.memoryMegabytes = 2000;
    device.shaderLevel = 40;
    auto& screen = SetSystemScreenMgr::Instance();
    screen.SetScreenByConfig();
    // The table doesn't exist yet, which is reported and not fatal. Taking the lines also empties
    // the log for the exact comparison at the end.
    EXPECT_THAT(lines.Take(), testing::Contains("E 请检查 t_SystemScreen "));
    // Both ends of a range count: 2000 megabytes fit "0#2000" and "2000#9000", but not
    // "2001#9000". The second row has no upper end and the fifth has a size of 0, so these two are
    // reported by their row number.
    CoreEntry::gLuaMgr()->DoString(R"(
        local function Row(memory, size)
            return {processorCount = "1#4", systemMemorySize = memory, graphicsShaderLevel = "0#50", ScreenSize = size}
        end
        t_SystemScreen = {Row("0#2000", 0.8), Row("2000", 0.1), Row("2001#9000", 0.1), Row("2000#9000", 0.8), Row("0#9000", 0)})");
    screen.SetScreenByConfig();
    // Each fitting row scales what the one before it left: 1000 to 800 to 640, and 500 to 400 to
    // 320.
    EXPECT_EQ(device.screenWidth, 640);
    EXPECT_EQ(device.screenHeight, 320);
    EXPECT_THAT(lines.Take(), testing::ElementsAre("L SetScreenSize:0.8", "E SystemScreenConfigError:2",
                                                   "L SetScreenSize:0.8", "E SystemScreenConfigError:5"));
}

}  // namespace
}  // namespace QEND
