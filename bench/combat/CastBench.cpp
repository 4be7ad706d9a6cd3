// A cast that hits 30 monsters with each of its four cells.
#include "Compare.h"
#include "combat/Fighters.h"
#include "core/LogMgr.h"

namespace QEND {
namespace {

class Casts : public Fighters {
public:
    // Empty, so that a test can create the fixture as a local object and call its methods itself.
    void TestBody() override {}
    void BeginFight() {
        std::string cells;
        // Gives the hit times 0.02, 0.04, 0.06 and 0.08. The digit is appended to "0.0", so this
        // works for one digit only: a fifth cell would get 0.010.
        for (int at = 1; at <= 4; ++at)
            cells += R"(<damage type="1" hitTime="0.0)" + std::to_string(2 * at) +
                     R"(" prefabPath="Skill/DamageCell"><fun angle="360" radius="9"/></damage>)";
        // Skill 1 consists of the four equal cells. Skill 2 mixes the other kinds of damage: a
        // blow with a dizzy state and a camera shake, a lightning chain, a collision and a curve.
        // The templates are passed along as JSON text, so the fight needs no files for them.
        Begin(
            R"(<skill skillID="1" prefabPath="Skill/SkillBase">)" + cells +
                R"(</skill><skill skillID="2" prefabPath="Skill/SkillBase">
                <damage type="1" hitTime="0.02" prefabPath="Skill/DamageCell"><dizzyState keepTime="0.05"/>
                    <fun angle="360" radius="9"/><cameraShake prefabPath="Skill/Shake"/></damage>
                <damage type="1" hitTime="0.03" prefabPath="Skill/LightningChainCell"><fun angle="360" radius="9"/></damage>
                <colliderDamage prefabPath="Skill/CollideDamageCell"/>
                <curveDamage prefabPath="Skill/CurveDamageCell">
                    <curve offsetAngle="0" length="0"><damageCell hitTime="0.05" width="20" length="9"/></curve>
                </curveDamage></skill>)",
            "for id = 1, 2 do skill(id, {skill_end = 100, pfx_hurt = 'Effect/skill/hurt/fx_hit', behitEfxPos = 2}) end",
            {{"Effect/skill/hurt/fx_hit.template", R"({"components": [{"class": "CurveAnimation", "duration": 0.1}]})"},
             {"Skill/Shake.template",
              R"({"components": [{"class": "CameraShake", "m_animationCurve": [[0, 0], [0.1, 0]]}]})"},
             {"Effect/skill/buff/fx_bf_xuanyun.template", "{}"},
             {"Skill/Cell/frameStop.template", R"({"components": [{"class": "FrameStopCell"}]})"},
             {"Effect/scence/fx_shandianlian.template", R"({"components": [{"class": "EfxLightningChain"}]})"},
             {"Effect/scence/fx_shandian.template", R"({"components": [{"class": "LineRenderer"}]})"}});
        // Ids 10 to 39 in five rows of six. The extra 0.01 per monster keeps all x values
        // distinct; the last one stands at x 5.29, z 5, about 7.3 from the origin and so within a
        // radius of 9.
        for (int32_t i = 0; i < 30; ++i)
            Enter(10 + i,
                  {static_cast<float>(i % 6) + 0.01f * static_cast<float>(i), 0, static_cast<float>(1 + i / 6)});
    }
    // Counts the letter a in the record of hits that 0.2 of play after the cast returns.
    int64_t CountHits() {
        Cast(1);
        std::string hits = Hits(0.2);
        return std::ranges::count(hits, 'a');
    }
    void CastAndPlay(int32_t skill = 1) {
        Cast(skill);
        Play(0.2, 0.05);
    }
    // Plays with the same arguments as CastAndPlay, so that the two differ by the cast alone.
    void PlayIdle() { Play(0.2, 0.05); }
};

TEST(Casting, AllocatesNoMoreThanIdleFrames) {
    Casts game;
    game.BeginFight();
    // 30 monsters times four cells. If fewer were hit, the costs below would describe a smaller
    // fight, so the test stops here.
    ASSERT_EQ(game.CountHits(), 120);
    // Swallows log messages, whose output would otherwise be part of the measured time.
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    LogMgr::SetDebugInfo(false);                      // its texts would ask for memory
    for (int i = 0; i < 40; ++i) game.CastAndPlay();  // until all five kinds of blood have appeared
    // The casts are counted first, then the idle play. The idle count is the limit for both skills
    // below.
    int64_t cast = CountAllocations([&] { game.CastAndPlay(); }), rest = CountAllocations([&] { game.PlayIdle(); });
    std::printf("a cast with 120 hits: %ld allocations, %ld of them without it\n", cast, rest);
    EXPECT_LE(cast, rest);
    // Warms up skill 2 as well, since the casts so far used only skill 1.
    for (int i = 0; i < 40; ++i) game.CastAndPlay(2);
    cast = CountAllocations([&] { game.CastAndPlay(2); });
    std::printf("a cast with a blow that stuns, lightning, a wave and a collision: %ld allocations\n", cast);
    EXPECT_LE(cast, rest);
    FrameCosts costs;
    // Alternates skills 1 and 2, 250 casts each. One entry covers a whole cast with its play, not
    // a single frame.
    for (int i = 0; i < 500; ++i) costs.Measure([&] { game.CastAndPlay(i % 2 + 1); });
    const auto costsOfCast = costs.PrintSummary("a cast from its first blow to the last");
    // With 500 entries this allows at most five casts to take 8 ms or more, and the next line
    // allows none to reach 20 ms.
    EXPECT_LT(costsOfCast.percentile99, 8);
    EXPECT_LT(costsOfCast.worst, 20);
    EXPECT_LE(
        MeasureRatio(
            "a cast with 120 hits, against standing about", [&] { game.PlayIdle(); }, [&] { game.CastAndPlay(); }),
        45);
}

}  // namespace
}  // namespace QEND
