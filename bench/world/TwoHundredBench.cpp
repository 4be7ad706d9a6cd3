// The thick of it: 200 monsters and five other players fight around the player, in the sample world with everything
// switched on. What a frame costs on one core, what it asks for, and whether memory stays level.
#include <ctime>

#include "Compare.h"
#include "actor/ActorMgr.h"
#include "combat/SkillMgr.h"
#include "engine/diagnostics/Memory.h"
#include "sample/SampleGame.h"
#include "server/Fight.h"

namespace QEND {
namespace {

void Replace(const std::string& file, std::string_view old, std::string_view now) {
    std::string text = engine::files::ReadText(file);
    size_t at = text.find(old);
    if (at == std::string::npos) throw std::runtime_error(file + " has no " + std::string(old));
    engine::files::Write(file, text.replace(at, old.size(), now));
}

void FillTheMeadow(const std::string& data) {
    Replace(data + "/maps.json", "\"things\": [",
            R"("things": [{"kind": "EnEntType_Monster", "config": 101, "at": [30, 30], "count": 200, "spread": 9},)");
    // They live for ever, and see everybody.
    Replace(data + "/monsters.json", "\"sees\": 5, \"leash\": 16", "\"sees\": 50, \"leash\": 100");
    Replace(data + "/monsters.json", "\"eaMaxHp\": 300", "\"eaMaxHp\": 1e9");
    std::string guests = "[";
    for (int i = 0; i < 5; ++i)
        guests += engine::Format(
            R"({0}{"name": "Guest{1}", "job": {2}, "map": 1001, "at": [{3}, 31], "facing": 0, "routine": [{"fight": 1000}]})",
            i ? "," : "", i, i % 4 + 1, 28 + i);
    engine::files::Write(data + "/guests.json", guests + "]");
}

double Processor() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

TEST(World, TwoHundredMonstersAndFivePlayers) {
    SampleGame game(&FillTheMeadow);
    game.Enter("Anna", 1);
    auto Others = [] { return CoreEntry::gActorMgr()->GetAllMonsterActors().size(); };
    game.Until("the crowd", [&] { return Others() >= 200; });
    game.role->attributes[eaMaxHp] = game.role->attributes[eaHp] = 1e12;

    const bool fights = !std::getenv("QUIET");
    auto Frames = [&](int count) {
        std::vector<double> costs;
        std::vector<int64_t> allocations;
        for (int i = 0; i < count; ++i) {
            game.server->Step(1.0 / 30);
            const double start = Processor();
            const int64_t before = AllocationsSoFar();
            game.runtime.Step(1.0 / 30);
            allocations.push_back(AllocationsSoFar() - before);
            costs.push_back(Processor() - start);
        }
        std::sort(costs.begin(), costs.end());
        std::sort(allocations.begin(), allocations.end());
        const size_t half = costs.size() / 2;
        std::printf("a frame: %.2f ms in the middle, %.2f at worst; allocations: %d in the middle, %d at least\n",
                    costs[half], costs.back(), static_cast<int>(allocations[half]),
                    static_cast<int>(allocations.front()));
        return costs[half];
    };
    (void)fights;
    for (int round = 0; round < 5; ++round) Frames(600);
    const size_t heap = engine::Memory::Now().heapUsed;
    for (int round = 0; round < 5; ++round) Frames(600);
    std::printf("memory: %.1f MB, then %.1f MB\n", static_cast<double>(heap) / 1e6,
                static_cast<double>(engine::Memory::Now().heapUsed) / 1e6);
    for (const std::string& line : game.log.Take()) std::printf("%s\n", line.c_str());
}

}  // namespace
}  // namespace QEND
