// What the player's picture setting is worth where no graphics card helps.
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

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
    // The best of many frames, in milliseconds. The first ones after a change take longer.
    auto frame = [&](EnumPic level) {
        SettingManager::Instance().SetPicSetting(static_cast<int32_t>(level));
        double best = 1e9;
        for (int i = 0; i < 30; ++i) {
            auto start = std::chrono::steady_clock::now();
            scene.Step();
            painter.Draw(1280, 720);
            painter.Show(1280, 720);
            painter.Read();  // waits for the driver
            std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
            best = std::min(best, taken.count());
        }
        return best;
    };
    double low = 1e9, middle = 1e9, high = 1e9;
    for (int round = 0; round < 3; ++round) {
        low = std::min(low, frame(EnumPic::LOW));
        middle = std::min(middle, frame(EnumPic::MID));
        high = std::min(high, frame(EnumPic::HEIGHT));
    }
    std::printf("a frame with 50 bodies: Low %.1f ms, Middle ratio %.2f, High ratio %.2f\n", low, middle / low,
                high / low);
    EXPECT_GE(high / low, 2);
}

}  // namespace
}  // namespace QEND
