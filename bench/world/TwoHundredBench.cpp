// The thick of it: 200 monsters and five other players fight around the player, in the sample world with everything
// switched on. What a frame costs on one core, what it asks for, and whether memory stays level.
#include <algorithm>
#include <ctime>

#include "Compare.h"
#include "actor/ActorMgr.h"
#include "engine/diagnostics/Memory.h"
#include "sample/SampleGame.h"
#ifdef CLIENT_WINDOW
#include "engine/window/Display.h"
#include "engine/window/Window.h"
#include "fx/SettingManager.h"
#endif

namespace QEND {
namespace {

constexpr double step = 1.0 / 30;

void Replace(const std::string& file, std::string_view old, std::string_view now) {
    std::string text = engine::files::ReadText(file);
    const size_t at = text.find(old);
    if (at == std::string::npos) throw std::runtime_error(file + " has no " + std::string(old));
    engine::files::Write(file, text.replace(at, old.size(), now));
}

// The monsters live for ever and see everybody.
void FillTheMeadow(const std::string& data) {
    Replace(data + "/maps.json", "\"things\": [",
            R"("things": [{"kind": "EnEntType_Monster", "config": 101, "at": [30, 30], "count": 200, "spread": 9},)");
    Replace(data + "/monsters.json", "\"sees\": 5, \"leash\": 16", "\"sees\": 50, \"leash\": 100");
    Replace(data + "/monsters.json", "\"eaMaxHp\": 300", "\"eaMaxHp\": 1e9");
    std::string guests;
    for (int i = 0; i < 5; ++i) {
        const std::string number = std::to_string(i);
        guests += R"({"name": "Guest)" + number + R"(", "job": )" + std::to_string(i % 4 + 1) +
                  R"(, "map": 1001, "at": [3)" + number + R"(, 31], "facing": 0, "routine": [{"fight": 1000}]},)";
    }
    guests.back() = ']';
    engine::files::Write(data + "/guests.json", "[" + guests);
}

class TwoHundred : public testing::Test {
protected:
    TwoHundred() {
        game.Enter("Anna", 1);
        game.Until("the crowd", [] { return CoreEntry::gActorMgr()->GetAllMonsterActors().size() >= 200; });
        game.role->attributes[eaMaxHp] = game.role->attributes[eaHp] = 1e12;
    }

    // Milliseconds that this thread has worked.
    static double Processor() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
    }
    // The costs of so many frames, without the server's share, from the least on.
    struct Frames {
        std::vector<double> costs;
        std::vector<int64_t> allocations;
    };
    Frames Play(int count) {
        Frames frames;
        for (int i = 0; i < count; ++i) {
            game.server->Step(step);
            const double start = Processor();
            const int64_t before = AllocationsSoFar();
            game.runtime.Step(step);
            frames.allocations.push_back(AllocationsSoFar() - before);
            frames.costs.push_back(Processor() - start);
        }
        std::ranges::sort(frames.costs);
        std::ranges::sort(frames.allocations);
        game.log.Take();
        return frames;
    }
    static size_t HeapUsed() { return engine::Memory::Now().heapUsed; }

    SampleGame game{&FillTheMeadow};
};

TEST_F(TwoHundred, FightForTenMinutes) {
    constexpr int minute = 60 * 30;
    Play(6 * minute);  // until everybody has done everything once, and the pools have seen their worst
    const double before = static_cast<double>(HeapUsed());
    const auto [costs, allocations] = Play(10 * minute);
    const double now = static_cast<double>(HeapUsed());

    auto share = [](const auto& sorted, double part) {
        return sorted[static_cast<size_t>(static_cast<double>(sorted.size() - 1) * part)];
    };
    const double middle = share(costs, 0.5);
    std::printf("a frame: %.2f ms in the middle, %.2f in one of 100, %.2f at worst\n", middle, share(costs, 0.99),
                costs.back());
    std::printf("allocations: %d in the middle, %d in a quiet frame\n", static_cast<int>(share(allocations, 0.5)),
                static_cast<int>(allocations.front()));
    std::printf("memory: %.1f MB, ten minutes later %.1f MB\n", before / 1e6, now / 1e6);
    EXPECT_LT(middle, 2);
    EXPECT_EQ(allocations.front(), 0);
    EXPECT_LT(now, before * 1.1);
}

#ifdef CLIENT_WINDOW
// Where the time goes when no graphics card helps.
TEST_F(TwoHundred, InAWindow) {
    engine::Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    engine::Window window({});
    for (EnumPic level : {EnumPic::LOW, EnumPic::HEIGHT}) {
        SettingManager::Instance().SetPicSetting(static_cast<int32_t>(level));
        constexpr int frames = 60;
        double played = 0, drawn = 0;
        for (int i = 0; i < 2 * frames; ++i) {
            game.server->Step(step);
            const auto start = std::chrono::steady_clock::now();
            game.runtime.Step(step);
            const auto between = std::chrono::steady_clock::now();
            window.Update();
            if (i < frames) continue;
            played += std::chrono::duration<double, std::milli>(between - start).count() / frames;
            drawn +=
                std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - between).count() / frames;
        }
        std::printf("%s: %.1f ms a frame, %.1f of them for drawing\n", level == EnumPic::LOW ? "Low" : "High",
                    played + drawn, drawn);
    }
}
#endif

}  // namespace
}  // namespace QEND
