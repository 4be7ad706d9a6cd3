// The game without a graphics card, while the player looks through his mounts as fast as he can touch them. Each mount
// is loaded within its touch.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <span>

#include "core/LuaMgr.h"
#include "engine/window/Display.h"
#include "engine/window/Window.h"
#include "fx/SettingManager.h"
#include "sample/SampleGame.h"
#include "ui/SmallControls.h"

namespace QEND {
namespace {

constexpr int mounts = 50;

// The milliseconds of a frame, by their parts.
struct Frame {
    double touch = 0, game = 0, window = 0;
    double All() const { return touch + game + window; }
};

double MeasureMilliseconds(const std::function<void()>& work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Returns frames in which the player only looks, and then as many with a new mount each.
std::vector<Frame> BrowseMounts() {
    SampleGame game;
    engine::Runtime::Scope scope(game.runtime);
    engine::Window window({});
    game.Enter("Anna", 1);
    SettingManager::Instance().SetPicSetting(static_cast<int32_t>(EnumPic::LOW));
    LuaMgr::Instance()->DoString(R"(
        local looks = {101, 102, 103, 104, 121, 131, 203, 202, 206, 208, 210, 211}
        for id = 1, 50 do
            local look = looks[id % #looks + 1]
            t_horse[id] = {id = id, name = tostring(id), model1 = look, modelui1 = look, consume_item = {}}
        end
    )");
    PanelBase* panel = MainPanelMgr::Instance()->ShowDialog("UIRide", false, 0);
    for (int i = 0; i < 30; ++i) {
        game.Step();
        window.Update();
    }
    const engine::Transform* rows = panel->GetTransform().FindChild("Frame/List");
    std::vector<Frame> frames;
    for (int i = -mounts; i < mounts; ++i) {
        Frame& frame = frames.emplace_back();
        if (i >= 0)
            frame.touch =
                MeasureMilliseconds([&] { rows->Child(i)->Owner().GetComponent<CommonUIButton>()->OnClick_(); });
        frame.game = MeasureMilliseconds([&] { game.runtime.Step(1.0 / 30); });
        frame.window = MeasureMilliseconds([&] { window.Update(); });
    }
    return frames;
}

// Prints the middle frame and the worst one, and returns their times.
std::pair<double, double> PrintSummary(const char* name, std::span<const Frame> frames) {
    std::vector<Frame> sorted(frames.begin(), frames.end());
    std::ranges::sort(sorted, {}, &Frame::All);
    const Frame &middle = sorted[sorted.size() / 2], &worst = sorted.back();
    std::printf("%-12s%5.1f ms in the middle, %5.1f at worst: %.1f the touch, %.1f the game, %.1f the window\n", name,
                middle.All(), worst.All(), worst.touch, worst.game, worst.window);
    return {middle.All(), worst.All()};
}

TEST(Mounts, LoadWithinAFrame) {
    engine::Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    // Each frame counts with its best of some games, as the machine has other work, too.
    std::vector<Frame> best = BrowseMounts();
    for (int repeat = 0; repeat < 3; ++repeat) {
        const std::vector<Frame> frames = BrowseMounts();
        for (size_t i = 0; i < best.size(); ++i) best[i] = std::ranges::min(best[i], frames[i], {}, &Frame::All);
    }
    const double usual = PrintSummary("looking", std::span(best).first(mounts)).first;
    EXPECT_LT(PrintSummary("leafing", std::span(best).last(mounts)).second, usual * 1.5);
}

}  // namespace
}  // namespace QEND
