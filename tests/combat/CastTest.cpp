// A cast from the button to its end, whatever is missing or comes between.
#include "Fighters.h"
#include "actor/ActorCasts.h"
#include "actor/ActorHolds.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "combat/BreakPrepareCell.h"
#include "combat/Buff.h"
#include "combat/BuffMgr.h"
#include "combat/SummonCell.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/ActorState.h"
#include "motion/ControlParams.h"
#include "motion/IActorState.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::IsEmpty;

// Casts skills in a small fight and compares who was hit, and when, with what the skill's
// description says, also when parts are missing or something interrupts. A test calls Begin with
// skill descriptions, table rows and templates, lets actors Enter, starts casts by button,
// directly or as from the server, and lets time pass with Play or Hits. Hits returns a text such
// as "2 at 0.3", which means that actor 2 was hit at 0.3 seconds, and Running counts the casts not
// yet released. The string here is skill 1, one hit after 0.3 seconds all around within 4, which
// many tests share.
const std::string blow = R"(<skill skillID="1" prefabPath="Skill/SkillBase">
    <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>)";

TEST_F(Fighters, SkillHitsTargetsInRangeOnTime) {
    // The repeat adds two hits, 0.2 seconds apart, to the first at 0.2, so skill 2 hits at 0.2,
    // 0.4 and 0.6.
    Begin(blow + R"(<skill skillID="2" prefabPath="Skill/SkillBase">
        <damage type="1" hitTime="0.2" prefabPath="Skill/DamageCell">
            <repeate value="true" diff="0.2" keep="2"/><fun angle="360" radius="4"/></damage></skill>)");
    Enter(2, {2, 0, 0});
    Enter(3, {0, 0, 3});
    // Far beyond the radius of 4, so this one must never turn up among the hits.
    Enter(4, {0, 0, 40});
    Cast(1);
    EXPECT_TRUE(player->IsAttacking()) << "in the frame of the touch";
    runtime.Step(0.02);
    EXPECT_EQ(player->GetCurPlayAction(), "attack001") << "seen in the frame after it";
    EXPECT_EQ(Hits(0.9), "2 at 0.3, 3 at 0.3");
    Play(0.2);
    EXPECT_TRUE(player->IsStanding());
    EXPECT_EQ(Running(), 0u);

    Cast(2);
    EXPECT_EQ(Hits(1), "2 at 0.2, 3 at 0.2, 2 at 0.4, 3 at 0.4, 2 at 0.6, 3 at 0.6");
    EXPECT_THAT(Errors(), IsEmpty());
}

// One part of each skill is missing or wrong. The others work, and the player is free again.
TEST_F(Fighters, SkillsWithMissingPartsStillRunAndEnd) {
    // Skill 3 names a template that doesn't exist, skill 4 one that holds another kind of cell,
    // and skill 5 has the wrong template for the damage itself. Skills 6 to 9 are table rows that
    // point to missing rows, clips or descriptions.
    Begin(blow + R"(
        <skill skillID="3" prefabPath="Skill/SkillBase">
            <immune startTime="0" keepTime="1" prefabPath="Skill/None"/>
            <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>
        <skill skillID="4" prefabPath="Skill/SkillBase">
            <immune startTime="0" keepTime="1" prefabPath="Skill/DamageCell"/>
            <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>
        <skill skillID="5" prefabPath="Skill/SkillBase">
            <damage type="1" hitTime="0.3" prefabPath="Skill/SkillBase"><fun angle="360" radius="4"/></damage></skill>)",
          R"(skill(6, {skillDisplayID = 1, skill_action = "77"})
             skill(7, {skillDisplayID = 1, skill_action = "2", skill_end = 0})
             skill(8, {skillDisplayID = 99})
             t_skill_action[2] = {animation = "none", skilleffect = "Effect/none", remain = "Effect/none"}
             skill(9, {skillDisplayID = 1, effect_1 = 99}))");
    Enter(2, {2, 0, 0});
    const struct {
        int32_t skill;
        const char* missing;
        // Whether the blow still lands. It does when only something beside the damage is missing,
        // and it doesn't when the damage cell, the description or the effect's row is.
        bool hits;
    } cases[] = {{3, "a cell's template", true}, {4, "the right description", true},      {5, "a cell", false},
                 {6, "the action's row", true},  {7, "the clip and its effects", true},   {8, "what it does", false},
                 {9, "the effect's row", false}, {10, "what it does, in the file", false}};
    for (auto [skill, missing, hits] : cases) {
        SCOPED_TRACE(missing);
        Cast(skill);
        EXPECT_EQ(!Hits(1.5).empty(), hits);
        // Checked also for skills that did nothing at all: a cast that can't hit must still end
        // and not leave the player stuck in his attack.
        EXPECT_TRUE(player->IsStanding());
        EXPECT_EQ(Running(), 0u);
    }
    // Messages about the missing parts are expected here, so they are taken out of the log.
    log.Take();
}

TEST_F(Fighters, CastIsReleasedWhenCasterOrTargetLeaves) {
    // Skill 2 consists of a cell attached to its caster, and skill 3 is the common blow with
    // subtype 6, which goes on when its caster dies.
    Begin(blow + R"(<skill skillID="2" prefabPath="Skill/SkillBase">
        <positionCell attachToActor="1" prefabPath="Skill/PositionCell"/></skill>)",
          R"(skill(3, {skillDisplayID = 1, subtype = 6}))");
    // Made once for all cases, so the case that destroys it has to come last.
    MonsterObj* target = Enter(2, {2, 0, 0});
    // The cases capture this variable by reference and so act on the caster of their own round. It
    // is a Ref because one of them destroys the object.
    engine::Ref<MonsterObj> caster;
    const struct {
        const char* end;
        int32_t skill;
        std::function<void()> happens;
        // True when the cast must be gone within 0.1 seconds of the event. Otherwise it may run
        // its normal length, but no longer.
        bool atOnce;
    } cases[] = {
        {"nothing", 1, [] {}, false},
        {"its caster dies", 1, [&] { caster->FallDead(); }, true},
        {"its caster leaves", 1, [&] { caster->RecycleObj(); }, true},
        {"its caster is destroyed", 1, [&] { runtime.Destroy(&caster->Owner()); }, true},
        {"the caster of one that nothing breaks leaves", 2, [&] { caster->RecycleObj(); }, true},
        {"another one that nothing breaks", 3, [&] { caster->FallDead(); }, false},
        {"its target leaves", 1, [&] { runtime.Destroy(&target->Owner()); }, false},
    };
    for (const auto& [end, skill, happens, atOnce] : cases) {
        SCOPED_TRACE(end);
        caster = Enter(9, {0, 0, 1});
        caster->Casts().CastFromServer(skill, 9, 2, 0, 0);
        Play(0.2);
        EXPECT_EQ(Running(), 1u);
        happens();
        Play(0.1);
        EXPECT_EQ(Running(), atOnce ? 0u : 1u);
        // By now 1.5 seconds have passed since the cast began, enough for those that were not
        // released at once to end by themselves.
        Play(1.2);
        EXPECT_EQ(Running(), 0u);
        // A body that died or was recycled still exists and is removed here. One that was
        // destroyed has emptied the reference.
        if (caster) runtime.Destroy(&caster->Owner());
        runtime.Step(0.01);
    }
}

// A monster that gets the body of a caster, in the frame in which that one leaves, doesn't go on with his cast.
TEST_F(Fighters, ReusedBodyDoesNotContinueOldCast) {
    // Skill 2 starts its animation only after 0.1 seconds. Such a delayed start could reach the
    // body after it has changed hands.
    Begin(blow + R"(<skill skillID="2" prefabPath="Skill/SkillBase">
        <actionCell name="attack001" delayTime="0.1" prefabPath="Skill/ActionCell"><setStartTime value="0"/>
        <speed value="3"/></actionCell></skill>)",
          "", {{"Skill/ActionCell.template", R"({"components": [{"class": "ActionCell"}]})"}});
    for (int32_t skill : {1, 2}) {
        // The caster leaves in the frame of the cast, about when the delayed action is due, and
        // when it is already playing.
        for (double after : {0.0, 0.1, 0.2}) {
            engine::Ref<MonsterObj> caster = Enter(9, {0, 0, 1});
            caster->Casts().CastFromServer(skill, 9, 1, 0, 0);
            Play(after);
            caster->RecycleObj();
            const engine::Ref<MonsterObj> next = Enter(10, {0, 0, 1});
            // If the pool gave another body, the checks below would pass without showing anything,
            // so the test stops here.
            ASSERT_EQ(next, caster) << "the same body";
            // Looks at each of six frames, 0.3 seconds in all, because an action left over from
            // the old cast might play only briefly.
            for (int frame = 0; frame < 6; ++frame) {
                runtime.Step(0.05);
                EXPECT_EQ(next->GetCurPlayAction(), "stand") << skill << " after " << after;
            }
            // Gives the body back so that the next round gets the same one again.
            next->RecycleObj();
        }
    }
}

// A thousand casts of four cells each on 30 monsters leave no objects or components behind.
TEST_F(Fighters, RepeatedCastsLeakNoObjects) {
    std::string cells;
    // Makes hit times of 0.02, 0.04, 0.06 and 0.08. The digit is put behind "0.0", so this works
    // only up to four cells: a fifth would give 0.010, earlier than the others.
    for (int at = 1; at <= 4; ++at)
        cells += R"(<damage type="1" hitTime="0.0)" + std::to_string(2 * at) +
                 R"(" prefabPath="Skill/DamageCell"><fun angle="360" radius="9"/></damage>)";
    // Skill 1 covers many hits of one kind of cell, and skill 2 one each of several other kinds,
    // including bullets and a part that casts skill 1.
    Begin(
        R"(<skill skillID="1" prefabPath="Skill/SkillBase">)" + cells + R"(</skill>
            <skill skillID="2" prefabPath="Skill/SkillBase">
                <immune startTime="0" keepTime="0.1" prefabPath="Skill/ImmuneCell"/>
                <curveDamage prefabPath="Skill/CurveDamageCell">
                    <curve offsetAngle="0" length="1"><damageCell hitTime="0.05" width="9" length="9"/></curve>
                </curveDamage>
                <colliderDamage prefabPath="Skill/CollideDamageCell"/>
                <fireFlyAttack flySpeed="1" flyTime="0.1" firePosObj="E_Spine" fireTime="0" neerDistance="0"
                    bThroughFlag="1" TanTanLeCount="3" TanTanLeDis="9" prefabPath="Skill/FireflyCell">
                    <bullet prefab="Skill/Ball" num="1" angle="0"/></fireFlyAttack>
                <compositedSkillCell prefabPath="Skill/CompositedSkillCell">
                    <subSkillDesc skillId="1" delayTime="0"/></compositedSkillCell></skill>)",
        "skill(1, {skill_end = 200}) skill(2, {skill_end = 300})",
        {{"Skill/Ball.template",
          R"({"components": [{"class": "SphereCollider", "isTrigger": true, "radius": 0.3}, {"class": "TanTanLe"}]})"}});
    // AT_AVATAR: these don't bleed. One of five kinds of blood would appear by chance, and change the number of
    // objects.
    for (int32_t i = 0; i < 30; ++i)
        Enter(10 + i, {static_cast<float>(i % 6) + 0.01f * static_cast<float>(i), 0, static_cast<float>(1 + i / 6)})
            ->mActorType = AT_AVATAR;
    // Plays longer than the skill lasts, 0.4 seconds for one of 0.2 and 0.6 for one of 0.3, so
    // each cast is over before the next begins.
    auto castOnce = [&](int32_t skill = 1) {
        Cast(skill);
        Play(skill == 1 ? 0.4 : 0.6, 0.1);
    };
    Cast(1);
    std::string hits = Hits(0.4);
    // Each hit is written with one "at", and no other part of the text has an a, so the letters
    // count the hits: 4 cells times 30 monsters make 120.
    EXPECT_EQ(std::ranges::count(hits, 'a'), 120);
    // The first casts may fill pools with objects that are kept for later. The count is taken only
    // after them, so that afterwards any growth is a leak.
    for (int i = 0; i < 5; ++i) castOnce();
    size_t objects = runtime.ObjectCount(), components = runtime.ComponentCount();
    for (int i = 0; i < 1000; ++i) castOnce();
    EXPECT_EQ(runtime.ObjectCount(), objects);
    EXPECT_EQ(runtime.ComponentCount(), components);
    EXPECT_EQ(Running(), 0u);

    // Skill 2 uses other cells and bullets, so its pools are filled anew before the second count.
    for (int i = 0; i < 20; ++i) castOnce(2);
    objects = runtime.ObjectCount(), components = runtime.ComponentCount();
    for (int i = 0; i < 1000; ++i) castOnce(2);
    EXPECT_EQ(runtime.ObjectCount(), objects);
    EXPECT_EQ(runtime.ComponentCount(), components);
    EXPECT_EQ(Running(), 0u);
}

// When the player presses the button before his last cast is over, and faster than any server answers, one cast follows
// the other.
TEST_F(Fighters, RapidPressesCastOncePerStiffTime) {
    Begin(blow, "skill(1, {stiff_time = 500})");
    Enter(2, {2, 0, 0});
    std::string hits;
    // Sixty presses 0.05 seconds apart make three seconds. With a stiff time of 0.5 the blows land
    // at about 0.3, 0.8, 1.3, 1.8, 2.3 and 2.8, which gives six stars.
    for (int press = 0; press < 60; ++press) {
        casts->CastSkill(1);
        if (std::string hit = Hits(0.05, 0.05); !hit.empty()) hits += '*';
    }
    EXPECT_EQ(hits, "******") << "in three seconds, one each half second";
    // Without further presses the casts must run out. Waiting presses must not pile up and go on
    // afterwards.
    Play(1.2);
    EXPECT_EQ(Running(), 0u);
}

TEST_F(Fighters, SkillPressedDuringAttackIsCastAfterwards) {
    // The rows give skill 2 the description of skill 1, so the same blow can be cast under two
    // ids. Only the first has showtype 2, that of the plain blow.
    Begin(blow, "skill(1, {stiff_time = 330, showtype = 2}) skill(2, {skillDisplayID = 1, stiff_time = 330})");
    Enter(2, {2, 0, 0});
    casts->CastSkill(1);
    Play(0.1);
    // Both presses come 0.1 seconds into a stiff time of 0.33, so neither is cast now. Only one
    // can wait, and the later plain blow must not push out the skill.
    casts->CastSkill(2);
    casts->CastSkill(1);
    EXPECT_EQ(player->Casts().CurrentSkillID, 1);
    Play(0.3);
    EXPECT_EQ(player->Casts().CurrentSkillID, 2) << "not the plain blow, which was pressed later";
    // Two seconds are enough for the waiting skill and for a wrong second cast of it to show.
    Play(2);
    EXPECT_EQ(player->curActorState(), AS_STAND) << "once";
}

// A player who presses the key five times a second doesn't strike the air when his target is dead and the next monster
// stands farther away.
TEST_F(Fighters, RapidPressesNeverAttackDistantTarget) {
    // Skill 1 is the plain blow with a short reach. Skill 2 has showtype 63, the magic key, and no
    // group cooldown, so the blow before it doesn't hold it back.
    Begin(blow, R"(skill(1, {min_dis = 2, min_dispk = 3, stiff_time = 500, showtype = 2})
                   skill(2, {min_dis = 2, min_dispk = 3, showtype = 63, cd = 1000, group_cd = 0}))");
    player->m_SkillSelectDis = player->m_CancelMonsterTargetDis = 30;
    MonsterObj* first = Enter(2, {0, 0, 2});
    const engine::Ref<MonsterObj> next = Enter(3, {0, 0, 7});
    // Presses every 0.2 seconds and returns one character for each interval with a hit. It takes
    // the first character of the hit, which is the whole id only for ids below 10.
    const auto pressRepeatedly = [&](int presses) {
        std::string hits;
        for (int press = 0; press < presses; ++press) {
            casts->CastSkill(1);
            if (std::string hit = Hits(0.2, 0.05); !hit.empty()) hits += hit[0];
        }
        return hits;
    };
    // Ten presses take two seconds, with hits at about 0.3, 0.8, 1.3 and 1.8.
    EXPECT_EQ(pressRepeatedly(10), "2222") << "one each half second";
    first->FallDead();
    // Lets the blow that was running at the death come to its end. What it returns doesn't matter
    // here.
    pressRepeatedly(3);
    for (int press = 0; press < 10; ++press) {
        pressRepeatedly(1);
        EXPECT_FALSE(player->IsAttacking()) << "he strikes the air";
    }
    // Now the second monster is 2 away instead of 7 and can be struck, which shows that it was
    // only the distance that held him back.
    player->SetPosition(Vec3{0, 0, 5});
    EXPECT_EQ(pressRepeatedly(5), "33");

    // A skill of the magic key is cast beside the running blow and doesn't end it, wherever the target has gone.
    Play(0.6);
    next->SetPosition(Vec3{0, 0, 12});
    // The case means something only while the blow still runs but its stiff time is over, so this
    // is made sure first.
    ASSERT_TRUE(player->IsAttacking() && !player->IsInEndure());
    casts->CastSkill(2);
    EXPECT_TRUE(player->IsAttacking());
    EXPECT_EQ(player->Casts().CurrentSkillID, 1);
}

TEST_F(Fighters, TargetDependsOnFacingDistanceAndDoors) {
    Begin("");
    player->m_SkillSelectDis = player->m_CancelMonsterTargetDis = 30;
    player->SetPosition(Vec3{10, 0, 10});
    player->GetTransform().SetForwardAxis({0, 0, 1});
    engine::Ref<MonsterObj> behind = Enter(2, {10, 0, 8}), ahead = Enter(3, {11, 0, 18});
    // Drops the old selection first, since otherwise the target might simply be kept and the
    // choice not made anew.
    const auto selectTarget = [&] {
        player->SelectTarget(nullptr);
        return player->CheckSkillTarget();
    };
    // Actor 3 is about 8 away but in front of him, actor 2 only 2 away but behind. No grid of the
    // ground has been set yet.
    EXPECT_EQ(selectTarget(), ahead.Get());
    // An enemy close behind him comes first, unless a shut door is between them.
    SceneDataMgr& ground = SceneDataMgr::Instance();
    // A ground of 30 by 30 cells of size 1, so the data needs 900 bytes.
    ground.SetGrid(Grid(GridFile(30, 30, 1, std::string(900, '\0'))));
    EXPECT_EQ(selectTarget(), behind.Get());
    engine::SceneObject& door = *runtime.Create("door");
    // Blocks the strip from z 9 to 10 over the whole width of 30, so that there is no way round
    // between the player at 10 and the monster at 8.
    ground.BlockArea(door, engine::Rect{0, 9, 30, 1});
    EXPECT_EQ(selectTarget(), ahead.Get());
    ground.UnblockArea(door);
    // One unit farther back, 3 away instead of 2, and the one behind no longer comes first.
    behind->SetPosition(Vec3{10, 0, 7});
    EXPECT_EQ(selectTarget(), ahead.Get()) << "they are about as near";
    // This time the strip, from z 13 to 14, cuts off the monster in front at 18.
    ground.BlockArea(door, engine::Rect{0, 13, 30, 1});
    EXPECT_EQ(selectTarget(), behind.Get()) << "he can't get to the other one";
    ground.UnblockArea(door);
    ahead->RecycleObj();
    EXPECT_EQ(selectTarget(), behind.Get());
}

TEST_F(Fighters, AttackSwitchesSelectionFromFriendToEnemy) {
    Begin(blow, "skill(2, {skillDisplayID = 1, faction_limit = 2})");
    player->m_SkillSelectDis = player->m_CancelMonsterTargetDis = player->m_CancelPlayerTargetDis = 30;
    // The enemy stands behind the player and the friend in front, 9 away. The friend is thus
    // outside the radius of the blow and can't appear among the hits.
    MonsterObj* enemy = Enter(2, {0, 0, -2});
    auto* other = Enter<OtherPlayer>(3, {0, 0, 9});
    player->SelectTarget(other);
    casts->CastSkill(2);
    EXPECT_EQ(player->m_SelectTargetObject, other) << "it is for friends";
    Play(2);
    // The same blow, but for enemies: the selected friend can't be its target, so the selection
    // itself has to move to the monster.
    casts->CastSkill(1);
    EXPECT_EQ(player->m_SelectTargetObject, enemy);
    EXPECT_EQ(Hits(1), "2 at 0.3");
}

// The player runs to his target to cast a skill. If he presses the button again when he is near enough, it is cast
// once.
TEST_F(Fighters, PressWhileRunningToTargetCastsOnce) {
    // With a skill_end of 600 milliseconds the two seconds watched below leave room for a second
    // cast, if the first press were still remembered.
    Begin(blow, "skill(1, {min_dis = 2, min_dispk = 3, skill_end = 600})");
    MonsterObj* target = Enter(2, {0, 0, 8});
    player->m_SelectTargetObject = target;
    player->m_CancelMonsterTargetDis = 20;
    // The target is 8 away, so this press makes him run and leaves the cast waiting.
    casts->CastSkill(1);
    EXPECT_FALSE(player->IsAttacking());
    // Puts him 3.2 from the target, which is near enough, so the second press casts at once and
    // has to drop the waiting one.
    player->SetPosition(Vec3{0, 0, 4.8f});
    casts->CastSkill(1);
    EXPECT_TRUE(player->IsAttacking());
    EXPECT_EQ(Hits(2), "2 at 0.3");
    // He must not go on running to the target after the cast that took the place of the run.
    EXPECT_EQ(player->GetPosition(), Vec3(0, 0, 4.8f));
    EXPECT_TRUE(player->IsStanding());
}

// A blow that waits, until its target is near or another blow has ended, is forgotten when the player dies or a story
// begins.
TEST_F(Fighters, DeathOrCutSceneCancelsWaitingSkill) {
    Begin(blow,
          "skill(1, {min_dis = 2, min_dispk = 3, stiff_time = 330, showtype = 2}) skill(2, {skillDisplayID = 1})");
    player->m_SelectTargetObject = Enter(2, {0, 0, 8});
    player->m_CancelMonsterTargetDis = 20;
    // Each of these happens while a blow waits for the target to come within reach. After the
    // death he is revived, so that he could strike again if the blow were remembered.
    const std::function<void()> interruptions[] = {
        [&] {
            player->FallDead();
            Play(0.1);
            player->EnterState(StateParameter::ForRevival());
        },
        [&] { QEND::RaiseEvent(GE_JOYSTICK_STATE, 1); },
    };
    for (const auto& interrupt : interruptions) {
        SCOPED_TRACE(&interrupt - interruptions);
        // Back to 8 away from the target, out of reach, so that the next press has to wait again.
        player->SetPosition(Vec3{});
        casts->CastSkill(1);
        Play(0.1);
        interrupt();
        // Now the target is only 1 away. A blow that was not forgotten would land within the next
        // two seconds.
        player->SetPosition(Vec3{0, 0, 7});
        EXPECT_EQ(Hits(2), "");
    }
    // He is near the target now, so this blow begins at once, and the press of skill 2 after it is
    // the one that waits. The story cancels only that second one.
    casts->CastSkill(1);
    Play(0.1);
    casts->CastSkill(2);
    QEND::RaiseEvent(GE_JOYSTICK_STATE, 1);
    EXPECT_NE(Hits(0.4), "") << "what has begun goes on";
    EXPECT_EQ(Hits(2), "");
}

// A player who runs to strike his target still strikes it, or forgets it, depending on what happens on his way.
TEST_F(Fighters, AttackAfterRunDependsOnInterruptions) {
    // Besides the skills this adds buff rows 2 to 5, whose id equals their limitType. The kind of
    // a limit can then serve as the type of its buff below.
    Begin(blow,
          "skill(1, {min_dis = 2, min_dispk = 3}) skill(2, {skillDisplayID = 1, min_dis = 2, min_dispk = 3, "
          "faction_limit = 2}) skill(19, {skillDisplayID = 1}) skill(20, {min_dis = 2}) "
          "for limit = 2, 5 do t_buff[limit] = {id = limit, name = '', buff_type = 2, action_type = 4, mutex = 0, "
          "buff_param = '', buff_param3 = '', buff_param4 = 0, limitType = limit} end");
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(30, 30, 1, std::string(900, '\0'))));
    // With a speed of 4 the half second before each event takes him from z 2 to about z 4, which
    // is the 4 in the stops column.
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    player->m_CancelMonsterTargetDis = player->m_CancelPlayerTargetDis = 30;
    MonsterObj* next = Enter(4, {5, 0, 14});
    auto* friendly = Enter<OtherPlayer>(3, {5, 0, 12});
    engine::Ptr<LimitParam> silence;
    auto fear = engine::New<FearParam>();
    fear->keepTime = 900;
    fear->iState = 1;
    // Uses the number of the kind both as buff type and as instance id. That is enough as long as
    // no two buffs of one kind are given at once.
    const auto limit = [&](LimitParam::Kind kind, int32_t life) {
        auto buff = engine::New<BuffData>();
        buff->BufferInstanceID = buff->buffType = kind;
        buff->Life = life;
        CoreEntry::gBuffMgr()->AddBuff(buff, player.Get());
    };
    const struct {
        const char* what;
        int32_t skill;
        std::function<void()> happens;
        // The farthest z he may reach. It is 9 when he runs until he is 3 from the target at 12,
        // about 4 when he stops where the event met him, and 20, beyond all he can reach, when it
        // doesn't matter.
        float stops;
        bool strikes;
    } cases[] = {
        {"nothing", 1, [] {}, 9, true},
        {"a mate has killed it", 1, [&] { player->m_SelectTargetObject->FallDead(); }, 4, false},
        {"he looks at a friend", 1, [&] { player->SelectTarget(friendly); }, 4, false},
        {"he helps a friend", 2, [&] { player->SelectTarget(friendly); }, 9, true},
        {"frightened", 1, [&] { player->Holds().EnterFear(fear); }, 20, false},
        {"he goes elsewhere", 1,
         [&] {
             // The target goes as well, so the order to walk to z 1 is all that may move him.
             player->m_SelectTargetObject->SetToRecycle();
             player->MoveToPos(Vec3{5, 0, 1}, true);
         },
         1, false},
        {"silenced", 1, [&] { silence = player->Holds().ForbidSkills(); }, 9, false},
        {"another blow comes first, in place of a third", 1, [&] { Cast(20); }, 4, true},
        {"held for a moment, and disarmed for longer, while it comes to him", 1,
         [&] {
             // The target comes within reach while he can neither move nor strike. The blow has to
             // wait until the longer limit, 1.5 seconds, is over and is then still cast.
             limit(LimitParam::Stopped, 500);
             limit(LimitParam::Disarmed, 1500);
             player->m_SelectTargetObject->SetPosition(player->GetPosition() + Vec3{0, 0, 1});
         },
         4, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        player->SetPosition(Vec3{5, 0, 2});
        // Each round gets a new target, since some cases kill it, move it or send it away.
        player->SelectTarget(Enter(2, {5, 0, 12}));
        casts->CastSkill(each.skill);
        Play(0.5);
        each.happens();
        bool strikes = false;
        // Watches five seconds frame by frame, as an attack may begin and end between two looks
        // farther apart. This is much longer than the run and the longest limit.
        for (int frame = 0; frame < 100; ++frame) {
            strikes |= player->IsAttacking();
            Play(0.05);
        }
        EXPECT_EQ(strikes, each.strikes);
        // The 0.3 allows for a frame of running, which is 0.2 at this speed.
        EXPECT_LE(player->GetPosition().z, each.stops + 0.3f);
        // Before the case that silences him this is still empty, and later rounds pass the same
        // limit once more, so RemoveLimit has to accept both.
        player->Holds().RemoveLimit(silence);
        // A new selection must not wake an attack that belonged to the old target, so he has to
        // stay exactly where he is.
        player->SelectTarget(next);
        const Vec3 place = player->GetPosition();
        Play(2);
        EXPECT_EQ(player->GetPosition(), place) << "he only looks at the next one";
        EXPECT_TRUE(player->IsStanding());
    }
}

// A skill whose cast the server hasn't answered yet counts as cooling down, with its group.
TEST_F(Fighters, UnansweredCastCountsAsCoolingDown) {
    // Skill 2 has no cooldown of its own, so only the group it shares with skill 1 can hold it
    // back.
    Begin(blow,
          "skill(1, {cd = 3000, group_cd = 1000, group_cd_id = 4, skill_end = 200})"
          "skill(2, {cd = 0, group_cd = 0, group_cd_id = 4, skillDisplayID = 1, skill_end = 200})");
    Enter(2, {2, 0, 0});
    // Waits 0.4 seconds after the press, longer than the 0.2 of either skill, so a later refusal
    // comes from the cooldown and not from a cast still running.
    auto castsNow = [&](int32_t skill) {
        Cast(skill);
        bool began = player->IsAttacking();
        Play(0.4);
        return began;
    };
    // Answers the cast of skill 1 as the server does when nothing comes of it. The cooldown that
    // was assumed has to be dropped then.
    auto refuse = [&] {
        auto refusal = engine::New<MsgData_sCastMagic>();
        refusal->SkillID = 1;
        RaiseMessageEvent(GE_SC_CASTSKILL, refusal);
    };
    EXPECT_TRUE(castsNow(1));
    EXPECT_FALSE(castsNow(1)) << "it would have to cool down";
    EXPECT_FALSE(castsNow(2)) << "so would its group";
    refuse();
    EXPECT_TRUE(castsNow(1)) << "nothing came of it";
    // Since the last cast of skill 1 began, 0.4 and 0.7 seconds have passed. That is past the
    // group's 1.0 but well short of its own 3.0, so skill 2 is free and skill 1 is not.
    Play(0.7);
    EXPECT_TRUE(castsNow(2)) << "its group is ready in any case";
    EXPECT_FALSE(castsNow(1));
    // Brings the time since that cast to 3.9 seconds, so the assumed cooldown has run out without
    // an answer.
    Play(2);
    EXPECT_TRUE(castsNow(1)) << "an answer that never comes does not keep it";
}

// A skill that the player may not cast now doesn't end his present cast, even if it would otherwise interrupt it.
TEST_F(Fighters, RefusedCastKeepsCurrentCast) {
    // The skills differ in what might let them break into a cast: a priority of -1, showtype 73
    // and showtype 63. Skill 2 is the plain case.
    Begin(blow,
          "skill(2, {}) skill(3, {priority = -1}) skill(4, {showtype = 73}) skill(5, {showtype = 63, cd = 0, group_cd "
          "= 0})");
    Enter(2, {2, 0, 0});
    // Kept, because the same limit is lifted for a moment and then put back.
    const engine::Ptr<LimitParam> silence = player->Holds().ForbidSkills();
    for (int32_t skill : {2, 3, 4, 5}) {
        casts->CastSkill(skill);
        EXPECT_EQ(player->Casts().CurrentSkillID, 0) << skill;
    }
    player->Holds().RemoveLimit(silence);
    Cast(1);
    // The silence comes only after skill 1 has begun. It forbids new casts and must not end the
    // one that runs.
    player->Holds().AddLimit(silence);
    for (int32_t skill : {2, 3, 4, 5}) {
        casts->CastSkill(skill);
        EXPECT_EQ(player->Casts().CurrentSkillID, 1) << skill;
    }
    EXPECT_EQ(Hits(0.9), "2 at 0.3");
    player->Holds().RemoveLimit(silence);
    // Without the silence skill 4 does break in at once, so above it was really the silence that
    // kept it out.
    casts->CastSkill(4);
    EXPECT_EQ(player->Casts().CurrentSkillID, 4);
}

TEST_F(Fighters, CompositeSkillCastsItsSubSkills) {
    // Skill 1 has no damage of its own: it casts skill 2 at 0 and at 0.5 seconds. As that one hits
    // after 0.2, the hits come at 0.2 and 0.7.
    Begin(
        R"(<skill skillID="1" prefabPath="Skill/SkillBase"><compositedSkillCell prefabPath="Skill/CompositedSkillCell">
            <subSkillDesc skillId="2" delayTime="0"/><subSkillDesc skillId="2" delayTime="0.5"/></compositedSkillCell></skill>
        <skill skillID="2" prefabPath="Skill/SkillBase">
            <damage type="1" hitTime="0.2" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>)",
        "skill(1, {skill_end = 1500}) skill(2, {skill_end = 400})");
    Enter(2, {2, 0, 0});
    Cast(1);
    EXPECT_EQ(Hits(1.2), "2 at 0.2, 2 at 0.7");
    // At 1.2 seconds both parts are over, the second since 0.9, but skill 1 itself lasts 1.5.
    EXPECT_TRUE(player->IsAttacking()) << "the whole goes on";
    Play(0.5);
    EXPECT_TRUE(player->IsStanding());
    EXPECT_EQ(Running(), 0u);
    Cast(1);
    Play(0.1);
    auto stun = engine::New<DizzyParam>();
    stun->keepTime = 1;
    // The stun comes at 0.1 seconds, before the first part has hit and before the second has
    // begun. Neither may hit afterwards.
    player->Holds().EnterStun(stun);
    EXPECT_EQ(Hits(1.2), "") << "a stun breaks its parts, too";

    MonsterObj* other = Enter(9, {0, 0, 5});
    // At 0.2 seconds a boss has two casts running, the whole and its first part. For another
    // player only the whole runs here, since his parts would otherwise be cast twice.
    for (auto [type, casts] : {std::pair(AT_BOSS, 2u), {AT_REMOTE_PLAYER, 1u}}) {
        SCOPED_TRACE(type);
        other->mActorType = type;
        other->Casts().CastFromServer(1, 9, 0, 0, 0);
        Play(0.2);
        EXPECT_EQ(Running(), casts) << "the server tells what other players cast";
        Play(2);
        EXPECT_EQ(Running(), 0u);
        EXPECT_TRUE(other->IsStanding());
    }
}

TEST_F(Fighters, SkillsThatCastEachOtherEnd) {
    // Skill 1 casts skill 2 and skill 2 casts skill 1, both without delay, so following them
    // without a limit would never end.
    Begin(
        R"(<skill skillID="1" prefabPath="Skill/SkillBase"><compositedSkillCell prefabPath="Skill/CompositedSkillCell">
            <subSkillDesc skillId="2" delayTime="0"/></compositedSkillCell></skill>
        <skill skillID="2" prefabPath="Skill/SkillBase"><compositedSkillCell prefabPath="Skill/CompositedSkillCell">
            <subSkillDesc skillId="1" delayTime="0"/></compositedSkillCell>
            <damage type="1" hitTime="0.2" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>)");
    const size_t objects = runtime.ObjectCount();
    // Loading ahead follows the same references, so it has to stop at the circle as well. The
    // bound of 50 is only there to tell a few objects from endlessly many.
    CoreEntry::gObjPoolMgr()->PreLoadSkill(1);
    EXPECT_LT(runtime.ObjectCount(), objects + 50);
    Enter(2, {2, 0, 0});
    Cast(1);
    // Skill 2 hits once, so the skill 1 inside it did not cast it a second time.
    EXPECT_EQ(Hits(1.5), "2 at 0.2");
}

TEST_F(Fighters, EnoughDamageInterruptsPreparedAttack) {
    // The attack is prepared for 0.8 seconds, and 1000 damage within that time breaks it. The
    // warning on the ground is set to the same length, 800 milliseconds.
    Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">
        <prepareStage open="true" keepTime="0.8"/>
        <attackBreak stage="0" breakDamageHP="1000" prefabPath="Skill/BreakPrepareCell"/>
        <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>)",
          "t_effect[1].delay = 800", {{"Effect/skill/remain/fx_yujing_yuan.template", "{}"}});
    MonsterObj* boss = Enter(2, {2, 0, 0});
    boss->mActorType = AT_BOSS;
    auto warnings = [this] { return runtime.FindComponents(engine::TypeOf<EfxAttachActionPool>()).size(); };
    for (bool breaks : {false, true}) {
        boss->Casts().CastFromServer(1, 2, 1, 0, 0);
        Play(0.2);
        EXPECT_EQ(warnings(), 1u);
        // The damage adds up over several hits: 300, 300 and 399 make 999, one too few, while 300,
        // 300 and 500 make 1100.
        for (int32_t damage : {300, 300, breaks ? 500 : 399}) {
            auto hit = engine::New<MsgData_sCastEffect>();
            hit->CasterID = 1;
            hit->TargetID = 2;
            hit->SkillID = 1;
            hit->Damage = damage;
            RaiseMessageEvent(GE_SC_SKILLEFFECT, hit);
        }
        // At 0.6 seconds the preparation is still going on, so a warning that has gone by now was
        // taken away by the break.
        Play(0.4);
        EXPECT_EQ(warnings(), breaks ? 0u : 1u) << "nobody fears what does not come";
        EXPECT_EQ(boss->curActorState(), breaks ? AS_STAND : AS_ATTACK);
        // At 1.0 second the preparation is over, and only an attack that was not broken goes on to
        // its animation.
        Play(0.4);
        EXPECT_EQ(boss->GetCurPlayAction() == "attack001", !breaks) << "and then he strikes";
        Play(2);
        // Puts the pose back, so that the next round doesn't take the animation of this one for
        // its own.
        boss->PlayAction("stand", false);
    }
}

TEST_F(Fighters, DpsBarPrefersBossesOverMonsters) {
    Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase"><prepareStage open="true" keepTime="3"/>
        <attackBreak stage="0" breakDamageHP="500" prefabPath="Skill/BreakPrepareCell"><UI used="true"/></attackBreak>
        </skill>)");
    // Rises with each show and falls with each hide, so it must be back at 0 after every cast. A
    // hide without a show would make it negative.
    int shown = 0;
    EventToUI::RegisterEvent("EU_DPSBAR_SHOW", [&] { ++shown; });
    EventToUI::RegisterEvent("EU_DPSBAR_HIDE", [&] { --shown; });
    MonsterObj* wolf = Enter(2, {2, 0, 0});
    MonsterObj* boss = Enter(3, {4, 0, 0});
    // Reads the count before the cast is broken, since the break hides the bar, and returns it
    // after checking that nothing is left.
    auto countBarsDuringCast = [&](MonsterObj* caster) {
        caster->Casts().CastFromServer(1, caster->ServerID, 1, 0, 0);
        Play(0.2);
        const int barsDuringCast = shown;
        caster->Casts().BreakCurrentCastByHit(0);
        Play(0.2);
        EXPECT_EQ(shown, 0);
        return barsDuringCast;
    };
    EXPECT_EQ(countBarsDuringCast(wolf), 1);
    boss->mActorType = AT_BOSS;
    // The boss doesn't cast anything here. That he is there and alive is enough to keep the wolf's
    // bar away.
    EXPECT_EQ(countBarsDuringCast(wolf), 0);
    MonsterObj* second = Enter(4, {6, 0, 0});
    second->mActorType = AT_BOSS;
    EXPECT_EQ(countBarsDuringCast(boss), 1);
    EXPECT_EQ(countBarsDuringCast(second), 1);
    // Both are casting now, the second boss last, so the bar has to change over to him.
    for (MonsterObj* caster : {boss, second}) caster->Casts().CastFromServer(1, caster->ServerID, 1, 0, 0);
    Play(0.2);
    EXPECT_EQ(EventToUI::GetArg(Arg3), engine::ToValue(second->EntityID));
    // The first one's end must not hide a bar that has passed to the second.
    boss->Casts().BreakCurrentCastByHit(0);
    Play(0.2);
    EXPECT_EQ(shown, 1) << "the bar is for whoever began last";
    second->Casts().BreakCurrentCastByHit(0);
    Play(0.2);
    boss->FallDead();
    EXPECT_EQ(countBarsDuringCast(wolf), 0) << "the second one lives";
    // With both bosses dead the wolf gets his bar again.
    second->FallDead();
    EXPECT_EQ(countBarsDuringCast(wolf), 1);
}

TEST_F(Fighters, BossWarningMatchesAttackArea) {
    // The warning has to be drawn from the numbers of the effect's row, the same that decide who
    // is hit.
    Begin(blow, "t_effect[1] = {range = 4, distance = 2, angle = 8, max_num = 1, delay = 800}",
          {{"Effect/skill/remain/fx_yujing_changfang.template", "{}"}});
    MonsterObj* boss = Enter(2, {});
    boss->mActorType = AT_BOSS;
    boss->Casts().CastFromServer(1, 2, 0, 0, 0);
    Play(0.2);
    auto warnings = runtime.FindComponents(engine::TypeOf<EfxAttachActionPool>());
    // Stops here if there is no warning, because the first one is used below.
    ASSERT_EQ(warnings.size(), 1u);
    // The template of the warning is a rectangle of 1 by 1, so its scale is its size.
    const Vec3 size = warnings[0]->GetTransform().LocalScale();
    engine::Transform& place = runtime.Create("place")->GetTransform();
    for (const Vec3 position : {Vec3{0, 0, 7}, {0.9f, 0, 1}, {3, 0, 1}, {0, 0, 9}}) {
        place.SetPosition(position);
        // The rectangle is centred on the boss in width but begins at him in length, so x is
        // compared with half its size and z with the whole. What is drawn and what counts as hit
        // must agree for every point, inside or out.
        EXPECT_EQ(std::abs(position.x) < size.x / 2 && position.z < size.z,
                  CoreEntry::gSkillMgr()->IsSkillDamageRange(1, &boss->GetTransform(), &place, 0))
            << position.x << ", " << position.z;
    }
}

TEST_F(Fighters, InterruptedCasterPlaysHitAnimation) {
    Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase"><prepareStage open="true" keepTime="3"/>
        <attackBreak stage="0" breakDamageHP="500" prefabPath="Skill/BreakPrepareCell"><behitAction action="hit001"/>
        </attackBreak></skill>)");
    MonsterObj* boss = Enter(2, {2, 0, 0});
    boss->Casts().CastFromServer(1, 2, 1, 0, 0);
    Play(0.5);
    auto hit = engine::New<MsgData_sCastEffect>();
    hit->CasterID = 1;
    hit->TargetID = 2;
    hit->Damage = 600;
    RaiseMessageEvent(GE_SC_SKILLEFFECT, hit);
    auto end = engine::New<MsgData_sCastEnd>();
    end->CasterID = 2;
    end->SkillID = 1;
    // Arrives right after the breaking hit, when the hit animation has just begun. It must neither
    // stop that nor leave him in it for good.
    RaiseMessageEvent(GE_SC_OTHER_CASTSKILL_END, end);
    Play(0.3);
    EXPECT_EQ(boss->GetCurPlayAction(), "hit001") << "the server's end does not cut it off";
    Play(0.8);
    EXPECT_EQ(boss->curActorState(), AS_STAND);
}

TEST_F(Fighters, ServerSetsSkillAndGroupCooldowns) {
    Begin(blow, "for id = 1, 2 do t_skill[id].group_cd_id = 4 end");
    std::vector<int32_t> castSkills;
    // Records each cast that is really begun. A press refused by a cooldown doesn't appear.
    CoreEntry::gEventMgr()->AddListener(
        GE_NOTIFY_CAST_SKILL,
        EventMgr::EventFunction([&](GameEvent, EventParameter* cast) { castSkills.push_back(cast->intParameter); }));
    auto cooldown = engine::New<MsgData_sCooldown>();
    cooldown->CasterID = 1;
    cooldown->SkillID = 1;
    cooldown->CD = 3000;
    cooldown->GroupID = 4;
    cooldown->GroupCD = 1000;
    // The cooldowns come from the message and not from the table: 3 seconds for skill 1 alone and
    // 1 second for group 4, to which skill 2 belongs too. Skill 3 is in neither.
    RaiseMessageEvent(GE_SKILL_MAGICCOLLDOWN, cooldown);
    double begin = runtime.Time().time;
    struct Row {
        double after;
        bool first, second, third;  // whether each is free
    };
    for (auto [after, first, second, third] :
         {Row{0.5, false, false, true}, Row{1.5, false, true, true}, Row{3.5, true, true, true}}) {
        // Waits until a time counted from the message, not from the last row, so what earlier rows
        // used up doesn't add to it.
        Play(begin + after - runtime.Time().time);
        castSkills.clear();
        for (int32_t id : {1, 2, 3}) casts->CastSkill(id);
        std::vector<int32_t> expected;
        if (first) expected.push_back(1);
        if (second) expected.push_back(2);
        if (third) expected.push_back(3);
        EXPECT_EQ(castSkills, expected) << after;
    }
    // A cooldown of 0 frees the skill itself at once, but the message still carries one second for
    // the group, which therefore begins anew.
    cooldown->CD = 0;
    RaiseMessageEvent(GE_SKILL_MAGICCOLLDOWN, cooldown);
    EXPECT_FALSE(casts->IsInCoolDownTime(1)) << "free at once";
    EXPECT_TRUE(casts->IsInShareCDTime(2));
    // Removes the group's cooldown well before its second is over, so nothing of it passes on to
    // the next user.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(casts->IsInShareCDTime(2));
}

TEST_F(Fighters, ServerDamageIsReportedForItsTarget) {
    Begin(blow);
    MonsterObj *wolf = Enter(2, {2, 0, 0}), *other = Enter(3, {3, 0, 0});
    std::vector<std::pair<int32_t, int32_t>> damages;
    CoreEntry::gEventMgr()->AddListener(GE_DAMAGE_CHANGE,
                                        EventMgr::EventFunction([&](GameEvent, EventParameter* damage) {
                                            damages.emplace_back(damage->intParameter, damage->intParameter2);
                                        }));
    auto hit = [&](int64_t from, int64_t to, double damage) {
        auto effect = engine::New<MsgData_sCastEffect>();
        effect->CasterID = from;
        effect->TargetID = to;
        effect->SkillID = 1;
        effect->Damage = damage;
        RaiseMessageEvent(GE_SC_SKILLEFFECT, effect);
    };
    // The fraction is cut off and not rounded: 120.9 is reported as 120.
    hit(1, 2, 120.9);
    hit(3, 1, 30);
    // An unknown attacker, and next an unknown target, give no report at all.
    hit(99, 2, 5);
    hit(2, 99, 5);
    // Not a number can't be turned into an integer, so it has to be reported as 0.
    hit(2, 3, std::numeric_limits<double>::quiet_NaN());
    std::vector<std::pair<int32_t, int32_t>> expected{
        {wolf->EntityID, 120}, {player->EntityID, 30}, {other->EntityID, 0}};
    EXPECT_EQ(damages, expected);
}

// Only the server knows whether a blow has hit: its word may come before the blow is seen, or after it.
TEST_F(Fighters, StunStartsOnlyAfterServerConfirmsHit) {
    Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">
        <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell">
            <fun angle="360" radius="4"/><dizzyState keepTime="1"/></damage></skill>)");
    MonsterObj* target = Enter(2, {2, 0, 0});
    // A miss must not stun, whether the server says so before or after the blow is seen.
    for (auto [type, stuns] : {std::pair(DDT_NORMAL, true), {DDT_MISS, false}}) {
        for (bool answersFirst : {true, false}) {
            auto answer = engine::New<MsgData_sCastEffect>();
            answer->CasterID = 1;
            answer->TargetID = 2;
            answer->SkillID = 1;
            answer->DamagaType = static_cast<decltype(answer->DamagaType)>(type);
            Cast(1);
            Play(0.1);
            if (answersFirst) RaiseMessageEvent(GE_SC_SKILLEFFECT, answer);
            // At 0.1 seconds the answer may be there already, but the blow is seen only at 0.3, so
            // nobody is stunned yet.
            EXPECT_NE(target->curActorState(), AS_DIZZY);
            // Now 0.5 seconds have passed and the blow has been seen, so from here on only the
            // answer can be lacking.
            Play(0.4);
            if (!answersFirst) {
                EXPECT_NE(target->curActorState(), AS_DIZZY) << "nobody knows yet";
                RaiseMessageEvent(GE_SC_SKILLEFFECT, answer);
            }
            EXPECT_EQ(target->curActorState() == AS_DIZZY, stuns) << "told early: " << answersFirst;
            // Longer than the stun of one second, so the target is free again before the next
            // round.
            Play(2);
        }
    }
}

TEST_F(Fighters, LateCastEndKeepsNextCast) {
    Begin(blow);
    MonsterObj* caster = Enter(2, {2, 0, 0});
    auto begin = engine::New<MsgData_sCastBegan>();
    begin->CasterID = 2;
    begin->SkillID = 1;
    auto end = engine::New<MsgData_sCastEnd>();
    end->CasterID = 2;
    end->SkillID = 1;
    RaiseMessageEvent(GE_SC_OTHER_CASTSKILL_BEGIN, begin);
    Play(0.3);
    // The second cast begins before the end of the first has been told. Ends carry only caster and
    // skill, which are the same for both, so they have to be matched by their order.
    RaiseMessageEvent(GE_SC_OTHER_CASTSKILL_BEGIN, begin);
    Play(0.1);
    RaiseMessageEvent(GE_SC_OTHER_CASTSKILL_END, end);
    EXPECT_TRUE(caster->IsAttacking()) << "that was the first one's";
    // The second end belongs to the cast that is running and stops it, long before it would be
    // over by itself.
    RaiseMessageEvent(GE_SC_OTHER_CASTSKILL_END, end);
    EXPECT_FALSE(caster->IsAttacking());
}

TEST_F(Fighters, ScriptsCallMethodsOnClassOrInstance) {
    Begin(blow);
    // The same method is called with a colon on an object and with a dot on its class, and both
    // ways have to give the same result. The third value checks a call on a manager that returns
    // an object.
    auto skills = LuaMgr::Instance()->DoString(R"(
        return Native.QEND.CoreEntry.gActorMgr.MainPlayer:SwitchNormalAttack(1),
            Native.QEND.ActorObj.SwitchNormalAttack(1), Native.QEND.CoreEntry.gSkillMgr:GetSkillActon(1) ~= nil)");
    EXPECT_EQ(skills[0].ToNumber(), 3000002);
    EXPECT_EQ(skills[1].ToNumber(), 3000002);
    EXPECT_TRUE(skills[2].Bool());
}

}  // namespace
}  // namespace QEND
