// The time that lower picture settings save in a frame without a graphics card.
#include <algorithm>
#include <cstdio>

#include "Compare.h"
#include "engine/window/DemoScene.h"
#include "engine/window/Display.h"
#include "engine/window/Window.h"
#include "fx/SettingManager.h"

namespace QEND {
namespace {

TEST(Picture, LowestSettingSavesMostFrameTime) {
    engine::Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    engine::DemoScene scene(50, 1280, 720);
    scene.AddPanels();
    engine::Window window({});
    // Most of the work is done in the driver's threads.
    auto cpuTime = [] { return CpuMillisecondsSoFar(CLOCK_PROCESS_CPUTIME_ID); };
    // Returns the best of some rounds. The first one doesn't count: frames take longer right after a change.
    auto measureFrame = [&](EnumPic level) {
        constexpr int rounds = 5, frames = 5;
        SettingManager::Instance().SetPicSetting(static_cast<int32_t>(level));
        double best = 1e9;
        for (int round = 0; round <= rounds; ++round) {
            const double before = cpuTime();
            for (int i = 0; i < frames; ++i) {
                scene.Step();
                window.Update();
            }
            if (round > 0) best = std::min(best, (cpuTime() - before) / frames);
        }
        return best;
    };
    double low = 1e9, middle = 1e9, high = 1e9;
    for (int round = 0; round < 3; ++round) {
        low = std::min(low, measureFrame(EnumPic::LOW));
        middle = std::min(middle, measureFrame(EnumPic::MID));
        high = std::min(high, measureFrame(EnumPic::HEIGHT));
    }
    std::printf("a frame with 50 bodies: Low %.1f ms, Middle ratio %.2f, High ratio %.2f\n", low, middle / low,
                high / low);
    EXPECT_GE(middle / low, 2.4);
    EXPECT_GE(high / low, 4);
}

}  // namespace
}  // namespace QEND
