// A cast that hits 30 monsters with each of its four cells.
#include "Compare.h"
#include "combat/Fighters.h"
#include "core/LogMgr.h"

namespace QEND {
namespace {

class Casts : public Fighters {
public:
    void TestBody() override {}
    void Set() {
        std::string cells;
        for (int at = 1; at <= 4; ++at)
            cells += R"(<damage type="1" hitTime="0.0)" + std::to_string(2 * at) +
                     R"(" prefabPath="Skill/DamageCell"><fun angle="360" radius="9"/></damage>)";
        Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">)" + cells + "</skill>",
              "skill(1, {skill_end = 100})");
        for (int32_t i = 0; i < 30; ++i)
            Enter(10 + i, {static_cast<float>(i % 6) + 0.01f * static_cast<float>(i), 0, static_cast<float>(1 + i / 6)})
                ->mActorType = AT_AVATAR;
    }
    int64_t CountHits() {
        Cast(1);
        std::string hits = Hits(0.2);
        return std::ranges::count(hits, 'a');
    }
    void CastOnce() {
        Cast(1);
        Play(0.2, 0.05);
    }
    void Rest() { Play(0.2, 0.05); }
};

TEST(Casting, AsksForLittleMemory) {
    Casts game;
    game.Set();
    ASSERT_EQ(game.CountHits(), 120);
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    LogMgr::SetDebugInfo(false);  // its texts would ask for some
    int64_t cast = Allocations([&] { game.CastOnce(); }), rest = Allocations([&] { game.Rest(); });
    std::printf("a cast with 120 hits: %ld allocations, %ld of them without it\n", cast, rest);
    EXPECT_LE(cast - rest, 3) << "none of them for a hit";
    EXPECT_LE(Ratio(
                  "a cast with 120 hits, against standing about", [&] { game.Rest(); }, [&] { game.CastOnce(); }),
              20);
}

}  // namespace
}  // namespace QEND
