// The thick of it: monsters all over the map fight with six players, die and come back, in the sample world with
// everything switched on. All bodies are posed, and everything goes into the list of what to draw. Measures the time of
// a frame on one core and how often it asks for memory, and whether the memory in use grows.
#include <algorithm>

#include "Compare.h"
#include "actor/ActorMgr.h"
#include "core/LuaMgr.h"
#include "data/ChatData.h"
#include "engine/diagnostics/Memory.h"
#include "engine/render/Camera.h"
#include "engine/ui/Ui.h"
#include "sample/SampleGame.h"
#include "server/Chat.h"
#ifdef CLIENT_WINDOW
#include "engine/window/Display.h"
#include "engine/window/DrawList.h"
#include "engine/window/Window.h"
#include "fx/SettingManager.h"
#endif

namespace QEND {
namespace {

constexpr double step = 1.0 / 30;

// Nine packs over the first map. Five of them have a guest in the middle; the sixth player is the test's own.
constexpr const char* crowd = R"(
    t_guest = {}
    for pack = 0, 8 do
        local at = {12 + pack % 3 * 18, 14 + pack // 3 * 18}
        local count = monsters * (pack + 1) // 9 - monsters * pack // 9
        table.insert(t_map[1001].things, {monster = 101, at = at, count = count, spread = 7})
        if pack % 2 == 0 then
            table.insert(t_guest, {name = "Guest" .. pack, job = pack % 4 + 1, map = 1001, at = at, routine = {{fight = 1000}}})
        end
    end
    t_monster[101].sees, t_monster[101].leash, t_monster[101].returns = 12, 30, 2
)";

// Scripts of a grown world hold some 50 MB of tables, and their collector has to look at all of them.
constexpr const char* grownTables = R"(
    grown = {}
    for kind = 1, 80 do
        grown[kind] = {}
        for id = 1, 2000 do grown[kind][id] = {id = id, name = kind .. " row " .. id, gains = {id, id + 1, id + 2}} end
    end
)";

class Fight {
public:
    explicit Fight(int monsters) : game(engine::Format("local monsters = {0}\n", monsters) + crowd) {
        game.Enter("Anna", 1);
        CoreEntry::gLuaMgr()->DoString(grownTables);
        game.Until("the crowd",
                   [&] { return std::ssize(CoreEntry::gActorMgr()->GetAllMonsterActors()) >= monsters * 9 / 10; });
        game.role->attributes[eaMaxHp] = game.role->attributes[eaHp] = 1e12;
    }

    void Play(int frames, FrameCosts& costs, std::vector<int64_t>& allocations) {
        for (int i = 0; i < frames; ++i) {
            game.server->Step(step);
            const int64_t before = AllocationsSoFar();
            costs.Measure([&] { Frame(); });
            allocations.push_back(AllocationsSoFar() - before);
            engine::SkipRealTime(step);
        }
        std::ranges::sort(allocations);
        game.log.Take();
    }
    // Only the game's part of a frame, without the server.
    void Frame() {
        game.runtime.Step(step);
#ifdef CLIENT_WINDOW
        engine::Runtime::Scope scope(game.runtime);
        const engine::Camera* camera = engine::Camera::Main();
        if (!list) list.emplace();
        if (camera) list->Collect(*camera, engine::Shared<engine::Ui>().PaintPictures(), &everywhere);
#endif
    }

    SampleGame game;
#ifdef CLIENT_WINDOW
    // The shadows of all of them are in the picture.
    const engine::Frustum everywhere{engine::Matrix4{{}, {}, {}, {0, 0, 0, 1}}};
    std::optional<engine::DrawList> list;
#endif
};

TEST(TwoHundred, FightStaysFastAndLeaksNoMemory) {
    constexpr int minute = 60 * 30;
    Fight fight(200);
    auto heapUsed = [] { return static_cast<double>(engine::Memory::Now().heapUsed); };
    auto play = [&](int minutes) {
        FrameCosts costs;
        std::vector<int64_t> allocations;
        fight.Play(minutes * minute, costs, allocations);
        std::printf("allocations: %d in the middle, %d in one of 100\n",
                    static_cast<int>(allocations[allocations.size() / 2]),
                    static_cast<int>(allocations[allocations.size() * 99 / 100]));
        return costs.PrintSummary("a frame");
    };
    std::printf("scripts hold %.0f MB\n", CoreEntry::gLuaMgr()->GetLuaEnv()->MemoryKilobytes() / 1024);
    play(6);  // until everybody has done everything once, and the pools have seen their worst
    const double before = heapUsed();
    const auto costs = play(10);
    const double now = heapUsed();
    std::printf("memory: %.1f MB, ten minutes later %.1f MB\n", before / 1e6, now / 1e6);
    EXPECT_LT(costs.median, 1);
    EXPECT_LT(costs.percentile99, 4);
    EXPECT_LT(costs.worst, costs.median * 10);
    EXPECT_LT(now, before * 1.1);
}

TEST(TwoHundred, CostGrowsLinearlyWithFighters) {
    auto medianFrame = [](int monsters) {
        Fight fight(monsters);
        FrameCosts costs;
        std::vector<int64_t> allocations;
        fight.Play(600, costs, allocations);
        costs = {};
        fight.Play(1800, costs, allocations);
        return costs.PrintSummary(std::to_string(monsters) + " fighters").median;
    };
    EXPECT_LT(medianFrame(1000), medianFrame(200) * 6);
}

// Ten lines a second for ten minutes, from everybody who plays along, with links in them. Between them lie minutes in
// which nobody says anything, so that whatever else the machine does hits both.
TEST(Thirty, BusyChatCostsLittleAndLeaksNoMemory) {
    Fight fight(30);  // more of them would send more than arrives in time, as this fight runs faster than real time
    constexpr int minute = 60 * 30;
    std::vector<const sample::Role*> speakers;
    fight.game.world->ForEachRole([&](const sample::Role& role) {
        if (role.isGuest) speakers.push_back(&role);
    });
    ASSERT_FALSE(speakers.empty());
    int lineCount = 0;
    std::vector<int64_t> allocations;
    auto play = [&](FrameCosts& costs, bool talks) {
        for (int frame = 0; frame < minute; ++frame) {
            if (talks && frame % 3 == 0) {
                const std::string more(lineCount % 70, 'x');
                sample::SayToWorld(*fight.game.world, *speakers[lineCount++ % speakers.size()],
                                   "Who has {item:2} for me, or {item:3}? " + more);
            }
            fight.Play(1, costs, allocations);
            allocations.clear();
        }
    };
    FrameCosts first, quiet, loud;
    for (int i = 0; i < 4; ++i) play(first, true);  // until the pools have seen their worst
    auto heapUsed = [] { return static_cast<double>(engine::Memory::Now().heapUsed); };
    const double before = heapUsed();
    for (int i = 0; i < 10; ++i) {
        play(quiet, false);
        play(loud, true);
    }
    const double now = heapUsed();
    std::printf("memory: %.1f MB, six thousand lines later %.1f MB\n", before / 1e6, now / 1e6);
    EXPECT_EQ(ChatData::Instance().GetMessages(CHAT_CHANNEL_WORLD)->size(), 100u);
    const auto without = quiet.PrintSummary("nobody says anything"), with = loud.PrintSummary("ten lines a second");
    EXPECT_LT(with.median, without.median + 0.25);
    EXPECT_LT(with.percentile99, without.percentile99 + 1);
    EXPECT_LT(now, before * 1.05);
}

#ifdef CLIENT_WINDOW
// Shows how much of a frame goes into drawing without a graphics card.
TEST(TwoHundred, PrintsDrawingTimeInWindow) {
    engine::Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    Fight fight(200);
    SampleGame& game = fight.game;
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
            engine::SkipRealTime(step);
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
