// The time that each effect on the picture adds to a frame without a graphics card. One that adds more than a third
// isn't for the lowest setting.
#include <chrono>
#include <cstdio>

#include "core/GameSwitches.h"
#include "core/LuaBehaviour.h"
#include "engine/window/Display.h"
#include "engine/window/Window.h"
#include "fx/CameraMgr.h"
#include "fx/DepthEffect.h"
#include "fx/DistortEffect.h"
#include "fx/DuskoRadialBlur.h"
#include "fx/FadeEffect.h"
#include "fx/MobileBlur.h"
#include "fx/MotionBlur.h"
#include "fx/SettingManager.h"
#include "res/ResourceLoader.h"
#include "sample/SampleGame.h"

namespace QEND {
namespace {

class Effects : public testing::Test {
protected:
    // Returns the milliseconds of a frame, the best of some rounds.
    double MeasureFrame() {
        constexpr int rounds = 4, frames = 3;
        double best = 1e9;
        for (int round = 0; round < rounds; ++round) {
            game.Step();
            auto start = std::chrono::steady_clock::now();
            for (int i = 0; i < frames; ++i) {
                game.runtime.Step(1.0 / 30);
                window->Update();
            }
            std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
            best = std::min(best, taken.count() / frames);
        }
        return best;
    }

    // Returns the share that something adds to a frame's time. Both are measured in turns, as the machine has other
    // work, too.
    double MeasureAddedShare(const std::function<void(bool on)>& set) {
        double without = 1e9, with = 1e9;
        for (int turn = 0; turn < 3; ++turn) {
            set(false);
            without = std::min(without, MeasureFrame());
            set(true);
            with = std::min(with, MeasureFrame());
        }
        set(false);
        return with / without - 1;
    }

    SampleGame game;
    engine::Display display;
    std::unique_ptr<engine::Window> window;
};

TEST_F(Effects, LowSettingEffectsAddLessThanAThird) {
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    window = std::make_unique<engine::Window>(engine::Window::Settings{});
    game.Enter("Anna", 1);
    engine::SceneObject& camera = CoreEntry::gCameraMgr()->MainCamera()->Owner();
    engine::SceneObject* fire = CoreEntry::gResLoader()->ClonePre("Effect/scence/fx_campfire");
    fire->GetTransform().SetPosition(camera.GetTransform().Position() + camera.GetTransform().ForwardAxis() * 7);
    for (int i = 0; i < 60; ++i) game.Step();

    auto* fade = camera.GetOrAddComponent<FadeEffect>();
    auto* depthEffect = camera.GetComponent<DepthEffect>();
    // This script would switch the effects by itself.
    auto* script = camera.GetComponent<LuaBehaviour>();
    script->SetEnabled(false);
    // These wait until there is something to show.
    const std::vector<engine::Component*> idleEffects{fade, camera.GetComponent<DistortEffectPreview>(),
                                                      camera.GetComponent<MobileBlur>(), script};
    auto switched = [](engine::Component* effect) { return [effect](bool on) { effect->SetEnabled(on); }; };
    struct Row {
        const char* name;
        std::function<void(bool on)> set;
        bool isForLowSetting;  // also with the lowest setting
    };
    const std::vector<Row> rows = {
        {"a fade", [&](bool on) { fade->blendColor.g = on ? 0.5f : 1; }, true},
        {"a radial blur", switched(camera.GetComponent<DuskoRadialBlur>()), true},
        {"air over a fire", [](bool on) { engine::Shared<GameSwitches>().m_bUseDistort = on; }, false},
        {"trails", switched(camera.GetComponent<MotionBlur>()), false},
        {"who stands behind something", switched(depthEffect), false},
    };
    for (EnumPic level : {EnumPic::LOW, EnumPic::MID}) {
        SettingManager::Instance().SetPicSetting(static_cast<int32_t>(level));
        for (const Row& row : rows) row.set(false);
        std::printf("%s: %.1f ms a frame\n", level == EnumPic::LOW ? "Low" : "Middle", MeasureFrame());
        for (const Row& row : rows) {
            double share = MeasureAddedShare(row.set);
            std::printf("  %-30s +%.0f %%\n", row.name, share * 100);
            if (level != EnumPic::LOW || !row.isForLowSetting) continue;
            EXPECT_LT(share, 0.34) << row.name;
        }
        // Compares with a camera that has none of them.
        double share = MeasureAddedShare([&](bool isOn) {
            for (engine::Component* effect : idleEffects) effect->SetEnabled(isOn);
        });
        std::printf("  %-30s %+.0f %%\n", "all of them, at rest", share * 100);
        EXPECT_LT(share, 0.34);
        for (engine::Component* effect : idleEffects) effect->SetEnabled(effect != script);
    }
}

}  // namespace
}  // namespace QEND
