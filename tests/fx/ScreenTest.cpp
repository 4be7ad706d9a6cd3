// How the picture lies on a phone, and what makes room for its cutout.
#include <gmock/gmock.h>

#include "LogLines.h"
#include "engine/device/Device.h"
#include "engine/host/ScriptedHost.h"
#include "engine/object/Runtime.h"
#include "fx/CheckSwitchScreen.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Orientation;

class Screen : public testing::Test {
protected:
    Screen() { AddGameTypes(runtime.Types()); }

    CheckSwitchScreen* AddCheck() { return runtime.Create("CheckSwitchScreen")->AddComponent<CheckSwitchScreen>(); }

    engine::Runtime runtime;
    engine::Device& device = runtime.Shared<engine::Device>();
};

TEST_F(Screen, TheHostMeasuresTheCutoutAndOneRotationIsGivenUp) {
    auto host = engine::ScriptedHost::Start(runtime.Shared<engine::Host>(), R"({
        "activity": "Main",
        "classes": {"Main": {}, "com.tafe.zun.libhelper.ScreenAdaptation": {
            "StartScreenAdapation": {"send": [["CheckSwitchScreen", "ScreenAdapation", "300|90"]]}}}})");
    AddCheck();
    ASSERT_EQ(host->Calls().size(), 1u);
    EXPECT_EQ(host->Calls()[0].arguments.size(), 1u) << "the activity";
    device.Turn(Orientation::Portrait);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeLeft);
    device.Turn(Orientation::LandscapeRight);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeRight);

    runtime.Step(0.02);
    auto check = CheckSwitchScreen::instance();
    ASSERT_TRUE(check);
    EXPECT_TRUE(check->liuHai);
    EXPECT_EQ(check->cutoutWidth, 300);
    device.screenWidth = 2272;
    EXPECT_EQ(check->getOffset(), 45);
    device.Turn(Orientation::LandscapeLeft);
    device.Turn(Orientation::LandscapeRight);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeLeft);

    // The next scene brings another one.
    runtime.SwitchScene("next", [&] {
        auto* second = runtime.CreateApart("CheckSwitchScreen", engine::TypeOf<engine::Transform>());
        second->AddComponent<CheckSwitchScreen>();
        return std::vector{second};
    });
    runtime.Step(0.02);
    runtime.Step(0.02);
    EXPECT_EQ(CheckSwitchScreen::instance(), check.Get());
    EXPECT_EQ(runtime.FindComponents(engine::TypeOf<CheckSwitchScreen>()).size(), 1u);
}

TEST_F(Screen, WithoutAnAnswerTheGameRunsOn) {
    LogLines lines;
    CheckSwitchScreen* check = AddCheck();
    EXPECT_THAT(lines.Take(), testing::ElementsAre("E CheckSwitchScreen context null "));
    for (const char* size : {"", "90", "90|", "wide|90", "90|3.5"}) {
        check->ScreenAdapation(size);
        EXPECT_FALSE(check->liuHai) << size;
    }
    EXPECT_EQ(check->cutoutHeight, 80);
}

}  // namespace
}  // namespace QEND
