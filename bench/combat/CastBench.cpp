// A cast that hits 30 monsters with each of its four cells.
#include "Compare.h"
#include "combat/Fighters.h"

namespace QEND {
namespace {

class Casts : public Fighters {
public:
    void TestBody() override {}
    void Set() {
        std::string cell =
            R"(<damage type="1" hitTime="0.05" prefabPath="Skill/DamageCell"><fun angle="360" radius="9"/></damage>)";
        Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">)" + cell + cell + cell + cell + "</skill>",
              "skill(1, {skill_end = 100, faction_limit = 0})");
        for (int32_t i = 0; i < 30; ++i)
            Enter(10 + i, {static_cast<float>(i % 6), 0, static_cast<float>(1 + i / 6)})->mActorType = AT_MECHANICS;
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
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    int64_t cast = Allocations([&] { game.CastOnce(); }), rest = Allocations([&] { game.Rest(); });
    std::printf("a cast with 120 hits: %ld allocations, %ld of them without it\n", cast, rest);
    EXPECT_LE(Ratio(
                  "a cast with 120 hits, against standing about", [&] { game.Rest(); }, [&] { game.CastOnce(); }),
              20);
}

}  // namespace
}  // namespace QEND
