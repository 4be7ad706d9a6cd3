// What the player's picture setting is worth where no graphics card helps.
#include "Compare.h"
#include "engine/window/DemoScene.h"
#include "engine/window/Display.h"
#include "engine/window/Painter.h"
#include "engine/window/Window.h"
#include "fx/SettingManager.h"

namespace QEND {
namespace {

TEST(Picture, TheLowestSettingIsWorthIt) {
    engine::Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    engine::DemoScene scene(50, 1280, 720);
    engine::Window window({});
    engine::Painter painter;
    auto draw = [&](EnumPic level) {
        return [&, level] {
            auto& settings = SettingManager::Instance();
            if (settings.PicSetting() != static_cast<int32_t>(level))
                settings.SetPicSetting(static_cast<int32_t>(level));
            scene.Step();
            painter.Draw(1280, 720);
            painter.Read();  // waits for the driver
        };
    };
    EXPECT_GE(Ratio("a frame with 50 bodies, High against Low", draw(EnumPic::LOW), draw(EnumPic::HEIGHT)), 2);
}

}  // namespace
}  // namespace QEND
