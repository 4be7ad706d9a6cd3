// A second of a fight brings the same on a slow machine and on a fast one.
#include "Fighters.h"
#include "actor/ActorBuffs.h"
#include "combat/AutoAIMgr.h"
#include "combat/Buff.h"
#include "combat/BuffMgr.h"
#include "combat/Bullet.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/SkillData.h"
#include "scene/MapMgr.h"

namespace QEND {
namespace {

// Runs the same piece of a fight at several simulated frame rates and demands the same outcome, so
// that hits, projectiles, buffs and the automatic fight follow elapsed time and not the number of
// steps. A test sets up skills and monsters once, then hands `Compare` a function that takes a
// rate and steps the runtime by 1 / rate. The runs within one test share the runtime, the player
// and the monsters that stay, so each run must put back whatever the next one depends on.
class FrameRates : public Fighters {
protected:
    // Checks that `measure` returns the same at 10, 30 and 144 frames a second as at 60. Numbers may differ by
    // `tolerance`.
    template <class F>
    void Compare(const char* what, F&& measure, double tolerance = 0) {
        // The run at 60 is the reference and goes first, so `measure` is carried out four times in
        // all: at 60, 10, 30 and 144. Whatever it changes in the scene carries over to the next
        // run.
        const auto expected = measure(60.0);
        for (double rate : {10.0, 30.0, 144.0}) {
            SCOPED_TRACE(engine::Format("{0}, {1} frames a second", what, rate));
            // The default tolerance of 0 demands equal numbers. Texts such as the one from
            // `CountHits` have no distance between them and must match exactly.
            if constexpr (std::is_arithmetic_v<decltype(measure(rate))>)
                EXPECT_NEAR(measure(rate), expected, tolerance);
            else
                EXPECT_EQ(measure(rate), expected);
        }
    }
    // Casts a skill, and returns who was hit in how many frames: "2x1 3x1 ".
    std::string CountHits(int32_t skill, double seconds, double rate) {
        // A target left selected by an earlier run would change where this cast goes.
        player->m_SelectTargetObject = nullptr;
        Cast(skill);
        std::map<int64_t, int> hits;
        // The end is a point in simulated time, not a number of frames: 2 seconds take about 20
        // steps at 10 frames a second and about 288 at 144.
        for (const double end = runtime.Time().time + seconds; runtime.Time().time < end;) {
            // A hit in this frame sets `LastHit` again.
            for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) monster->Hits().LastHit = nullptr;
            runtime.Step(1 / rate);
            // Two hits within one frame count once. The index also enters monsters that were not
            // hit, which then appear as "x0" instead of missing from the summary.
            for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors())
                hits[monster->ServerID] += monster->Hits().LastHit != nullptr;
        }
        // The map is sorted by `ServerID`, so the text does not depend on the order in which the
        // manager lists the monsters.
        std::string summary;
        for (auto [id, count] : hits) summary += engine::Format("{0}x{1} ", id, count);
        return summary;
    }
};

TEST_F(FrameRates, SkillsHitEquallyAtAnyRate) {
    auto skill = [](int id, const std::string& cells) {
        return engine::Format("<skill skillID=\"{0}\" prefabPath=\"Skill/SkillBase\">{1}</skill>", id, cells);
    };
    // Five curves of length 2 add up to 10, and the monsters entered below stand at 1, 3, 5, 7 and
    // 9, one for each stretch.
    std::string wave;
    for (int i = 0; i < 5; ++i)
        wave += R"(<curve offsetAngle="0" length="2"><damageCell hitTime="0.2" width="2" length="1.9"/></curve>)";
    // The placeholder takes `bThroughFlag`, the one difference between skills 3 and 4: with 1 the
    // arrow goes on through its targets, with 0 it ends at the first.
    const std::string arrow = R"(<fireFlyAttack flySpeed="2.4" flyTime="0.7" firePosObj="E_Spine" fireTime="0.2"
        neerDistance="0" bThroughFlag="{0}" prefabPath="Skill/FireflyCell"><bullet prefab="Skill/Arrow" num="1" angle="0"/>
        </fireFlyAttack>)";
    // At 10 frames a second a frame lasts 0.1 seconds, so the 0.25 of skill 2 falls between two
    // frames (2.5 frames). Its number of hits must be the same nevertheless.
    Begin(skill(1, R"(<curveDamage prefabPath="Skill/CurveDamageCell">)" + wave + "</curveDamage>") +
              skill(2, R"(<damage type="1" hitTime="0.25" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/>
                          <repeate value="true" diff="0.25" keep="3"/></damage>)") +
              skill(3, engine::Format(arrow, 1)) + skill(4, engine::Format(arrow, 0)) +
              skill(5, R"(<damage type="1" hitTime="0.95" prefabPath="Skill/FocusAttackCell">
                          <fun angle="360" radius="20"/></damage>)"),
          "",
          {{"Skill/Arrow.template", R"({"components": [{"class": "SphereCollider", "isTrigger": true, "radius": 0.3},
                                                       {"class": "Bullet"}]})"},
           {"Skill/FocusAttackCell.template", R"({"components": [{"class": "FocusAttackCell"}]})"}});
    // id * 2 - 3 places monsters 2 to 6 in a row at z = 1, 3, 5, 7 and 9.
    for (int id = 2; id <= 6; ++id) Enter(id, {0, 1, static_cast<float>(id) * 2 - 3});
    // `Compare` would also be content if no rate hit anybody, so this pins down the result itself:
    // each of the five is hit in exactly one frame.
    EXPECT_EQ(CountHits(1, 2, 60), "2x1 3x1 4x1 5x1 6x1 ");
    Compare("a wave", [&](double rate) { return CountHits(1, 2, rate); });
    Compare("several blows", [&](double rate) { return CountHits(2, 2, rate); });
    Compare("an arrow through all", [&](double rate) { return CountHits(3, 2, rate); });
    Compare("an arrow at the first", [&](double rate) { return CountHits(4, 2, rate); });
    Compare("what draws together at the end", [&](double rate) {
        // The skill moves this monster, so it goes back to z = 9 before each run. The result is
        // where it ends up, rounded to a whole unit so that small differences from the step length
        // do not matter.
        ActorObj* last = CoreEntry::gActorMgr()->GetActorByServerID(6);
        last->SetPosition(engine::Vec3{0, 1, 9});
        CountHits(5, 2, rate);
        return std::round(last->GetPosition().z);
    });
}

// A ball of lightning whose target dies also hits the next monster, if it touches that one already.
TEST_F(FrameRates, LightningBallHitsNextMonsterAtAnyRate) {
    Begin(
        R"(<skill skillID="1" prefabPath="Skill/SkillBase"><fireFlyAttack flySpeed="1" flyTime="2" firePosObj="E_Spine"
                 fireTime="0" neerDistance="0" bThroughFlag="1" TanTanLeCount="2" TanTanLeDis="2" prefabPath="Skill/FireflyCell">
                 <bullet prefab="Skill/Ball" num="1" angle="0"/></fireFlyAttack></skill>)",
        "",
        {{"Skill/Ball.template",
          R"({"components": [{"class": "SphereCollider", "isTrigger": true, "radius": 0.5}, {"class": "TanTanLe"}]})"}});
    player->m_CancelMonsterTargetDis = 20;
    // This monster stays for all runs, between the player and the target at z = 4.
    MonsterObj* next = Enter(2, {0, 1, 1});
    int64_t id = 2;
    Compare("blows", [&](double rate) {
        // The target dies in each run, so each run enters a new one under the next id: 3, 4, 5 and
        // 6.
        MonsterObj* first = Enter(++id, {0, 1, 4});
        player->SelectTarget(first);
        Cast(1);
        // The ball has a radius of 0.5, so once its centre is beyond z = 0.5 its front reaches z =
        // 1, where `next` stands.
        auto isThere = [&] {
            const auto balls = runtime.FindComponents(engine::TypeOf<TanTanLe>());
            return !balls.empty() && balls[0]->GetTransform().Position().z > 0.5f;
        };
        // The limit of 200 steps makes a ball that never arrives fail the check below instead of
        // looping for ever.
        for (int frames = 0; frames < 200 && !isThere(); ++frames) runtime.Step(1 / rate);
        EXPECT_TRUE(isThere());
        // Cleared just before the target dies, so that only a hit after the death counts.
        next->Hits().LastHit = nullptr;
        first->ForceDeathState();
        Play(1, 1 / rate);
        const bool hit = next->Hits().LastHit != nullptr;
        EXPECT_TRUE(hit);
        // Gives the ball, with its `flyTime` of 2, time to end. `isThere` looks at the first ball
        // it finds, and one left over would mislead the next run.
        Play(2, 1 / rate);
        return hit;
    });
}

TEST_F(FrameRates, BuffsLastEquallyLongAtAnyRate) {
    Begin("", "t_buff[1] = {id = 1, name = '', buff_type = 0, action_type = 0, mutex = 0}");
    MonsterObj* monster = Enter(2, {3, 0, 0});
    int64_t last = 0;
    Compare(
        "five seconds",
        [&](double rate) {
            auto data = engine::New<BuffData>();
            // Each run adds its buff under a new instance id, 1 to 4, so none can be taken for an
            // earlier one.
            data->BufferInstanceID = ++last;
            data->buffType = 1;
            // In milliseconds: 5000 are the five seconds named above.
            data->Life = 5000;
            CoreEntry::gBuffMgr()->AddBuff(data, monster);
            // The end of the buff is noticed only after a whole step, so the measured time can be
            // up to one frame too long. At 10 frames a second that is 0.1 seconds, which is the
            // tolerance given below.
            const double start = runtime.Time().time;
            while (!monster->Buffs().List.empty()) runtime.Step(1 / rate);
            return runtime.Time().time - start;
        },
        0.1);
}

// The automatic fight strikes as often at each frame rate. No server answers here, so nothing cools down: only the
// length of a blow counts.
TEST_F(FrameRates, AutoFightAttacksEquallyOftenAtAnyRate) {
    Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">
                 <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>)",
          R"(t_map = {[5] = {id = 5, type = 1, autoFightRange = 20}}
             t_skillGroupIndex = {[1] = {bindSkillButtonID = 1}}
             skill(1, {priority = 5, needLvl = 1, stiff_time = 330, skill_end = 700, cd = 0}))");
    // The player gets skill 1, a map with an `autoFightRange` of 20, and level 1, which meets the
    // skill's `needLvl`, before the skills are bound to buttons.
    SkillData::Instance().Skills[1] = 1;
    MapMgr::Instance().EnterMapId = 5;
    PlayerData::Instance().BaseAttr->SetLevel(1);
    player->ReBindSkill();
    player->m_CancelMonsterTargetDis = player->m_SkillSelectDis = 20;
    MonsterObj* monster = Enter(2, {2, 0, 0});
    int casts = 0;
    // Counts the casts themselves, not their hits. The counter lives outside the measurement, so
    // the last run's number can still be checked at the end.
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL,
                                        EventMgr::EventFunction([&](GameEvent, EventParameter*) { ++casts; }));
    // One cast more or less is allowed, because a cast near either end of the six seconds may fall
    // just inside or just outside them.
    Compare(
        "casts in 6 seconds",
        [&](double rate) {
            // Refilled in each run, so that the monster outlives the blows of all four.
            monster->mBaseAttr->SetMaxHP(1000000);
            monster->SetcurHp(1000000);
            CoreEntry::gAutoAIMgr()->SetAutoFight(true);
            // The first second is not counted, so that counting begins with the fight already
            // under way.
            Play(1, 1 / rate);
            casts = 0;
            Play(6, 1 / rate);
            CoreEntry::gAutoAIMgr()->SetAutoFight(false);
            // With the automatic fight off, a blow already begun can run out before the next rate
            // is measured.
            Play(1, 1 / rate);
            return casts;
        },
        1);
    // Holds the count of the last run, at 144. Without this check, rates that all cast nothing
    // would pass as equal.
    EXPECT_GT(casts, 5);
}

}  // namespace
}  // namespace QEND
