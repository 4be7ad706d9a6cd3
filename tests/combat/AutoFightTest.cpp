// The automatic fight: one step after another, never for nothing, and never against the player's own will.
#include "Fighters.h"
#include "actor/ActorHolds.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/AutoLeaves.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/SkillData.h"
#include "engine/object/RealSeconds.h"
#include "motion/ActorState.h"
#include "motion/ControlParams.h"
#include "motion/WalkGrid.h"
#include "scene/MapMgr.h"

namespace QEND {
namespace {

using namespace AutoAI;
using engine::Vec3;
using testing::ElementsAre;

// An action that returns `answer`, and counts how often it was started.
struct Step : Action {
    void OnStart() override { ++starts; }
    ActionState Update() override { return answer; }
    int starts = 0;
    // Changed by the test between updates, which decides when a step ends.
    ActionState answer = ActionState::Running;
};

TEST(AutoActions, RunInOrderRepeatAndWait) {
    engine::Runtime runtime;
    auto first = engine::New<Step>(), second = engine::New<Step>();
    auto both = engine::New<SequenceAction>();
    both->AddAction(first);
    both->AddAction(second);
    auto twice = engine::New<RepeatAction>(both, 2, 0.0f);
    twice->Reset();
    twice->SetRun(true);
    // The first update finds the first step still running. In the second it succeeds and the
    // second step starts, but that one is updated in the third, where its Stop ends run 1 and run
    // 2 begins. The fourth and fifth repeat this, and the fifth returns Stop because 2 runs are
    // done.
    EXPECT_EQ(twice->Update(), ActionState::Running);
    first->answer = ActionState::Succeed;
    second->answer = ActionState::Stop;
    EXPECT_EQ(twice->Update(), ActionState::Running);
    EXPECT_EQ(second->starts, 1);
    EXPECT_EQ(twice->Update(), ActionState::Running) << "the end of a run";
    EXPECT_EQ(first->starts, 2) << "the next one begins in the same frame";
    twice->Update();
    EXPECT_EQ(twice->Update(), ActionState::Stop);
    EXPECT_EQ(twice->Count(), 2);

    auto wait = engine::New<WaitAction>(0.5f);
    runtime.Step(0.25);
    // Each update adds the length of the frame, even twice in the same frame: 0.25 is less than
    // 0.5, and 0.25 + 0.25 is enough.
    EXPECT_EQ(wait->Update(), ActionState::Running);
    EXPECT_EQ(wait->Update(), ActionState::Succeed);
}

class AutoFights : public Fighters {
protected:
    AutoFights() {
        // The blow goes all around, so it hits wherever the player looks. Skills 1 and 2 are
        // plain, with priorities 5 and 10; each of the others has something that may rule it out:
        // 3 needs level 9, 4 and 5 have a showtype, and 6 has a negative priority. The map file
        // lists a monster at x 9, z 9 that isn't in the scene.
        Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">
                     <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage>
                 </skill>)",
              R"(t_map = {[5] = {id = 5, type = 1, autoFightRange = 20}}
                 t_skillGroupIndex = {}
                 for group = 1, 9 do t_skillGroupIndex[group] = {bindSkillButtonID = group} end
                 skill(1, {priority = 5, needLvl = 1})
                 skill(2, {skillDisplayID = 1, priority = 10, needLvl = 1})
                 skill(3, {priority = 99, needLvl = 9})
                 skill(4, {priority = 99, needLvl = 1, showtype = 93})
                 skill(5, {priority = 99, needLvl = 1, showtype = 73})
                 skill(6, {priority = -1, needLvl = 1}))",
              {{"Data/MapData/5.xml",
                R"(<root><First><monster><a id="1" modelId="1" wave_index="1" x="9" y="0" z="9" index="1"/>
                                         </monster></First></root>)"}});
        for (int32_t skill = 1; skill <= 6; ++skill) SkillData::Instance().Skills[skill] = skill;
        fighter = CoreEntry::gAutoAIMgr();
        MapMgr::Instance().EnterMapId = 5;
        // Level 1 meets needLvl = 1 but not the 9 of skill 3. Skills, map and level are all set
        // before ReBindSkill.
        PlayerData::Instance().BaseAttr->SetLevel(1);
        player->ReBindSkill();
        player->m_CancelMonsterTargetDis = player->m_SkillSelectDis = 20;
        // The event carries 1 when the fight is told to be on and 0 when it is told to be off.
        CoreEntry::gEventMgr()->AddListener(
            GE_AUTO_FIGHT, EventMgr::EventFunction(
                               [this](GameEvent, EventParameter* told) { fightEvents.push_back(told->intParameter); }));
    }
    // Returns what was told and leaves the list empty, so each check sees the events since the one
    // before.
    std::vector<int32_t> TakeFightEvents() { return std::exchange(fightEvents, {}); }

    engine::Ref<AutoAIMgr> fighter;
    std::vector<int32_t> fightEvents;
};

TEST_F(AutoFights, SkillChoiceFollowsPriorityAndSettings) {
    auto attack = engine::New<AutoAIAttackTarget>();
    // Skills 2 and 1 take turns, the higher priority first. Skills 3, 4 and 5 have priority 99 and
    // would win at once if level or showtype didn't hold them back.
    EXPECT_EQ(attack->ChooseSkill(), 2);
    EXPECT_EQ(attack->ChooseSkill(), 1);
    EXPECT_EQ(attack->ChooseSkill(), 2);
    fighter->Config()->SetUseSpecialSkill(true);
    // The setting lets in showtype 73 but not 93: skill 4 has the same priority and isn't the one
    // chosen.
    EXPECT_EQ(attack->ChooseSkill(), 5);
    EXPECT_TRUE(AutoAIConfig::LoadConfig()->UseSpecialSkill()) << "it is kept";

    // 100 beats the priorities of all other skills, so what holds skill 6 back now is the kind of
    // fight.
    LuaMgr::Instance()->DoString("t_skill[6].priority = 100");
    fighter->StartStrikingBack();
    EXPECT_NE(attack->ChooseSkill(), 6) << "he only defends himself";
    fighter->SetAutoFight(true);
    EXPECT_EQ(attack->ChooseSkill(), 6);
}

TEST_F(AutoFights, SuspendedFightResumesAfterAllHoldsEnd) {
    fighter->SetPausedByScripts(true);
    fighter->SetPausedByScripts(false);
    EXPECT_THAT(TakeFightEvents(), testing::IsEmpty());
    fighter->SetAutoFight(true);
    fighter->SetAutoFight(true);
    EXPECT_THAT(TakeFightEvents(), ElementsAre(1));
    fighter->SetPausedByScripts(true);
    // A pause by scripts is told as off and then on, so whoever goes by the last event still takes
    // the fight as on.
    EXPECT_THAT(TakeFightEvents(), ElementsAre(0, 1));
    MonsterObj* monster = Enter(2, {2, 0, 0});
    Play(3);
    EXPECT_TRUE(player->IsStanding());
    // The film's hold begins before the scripts' hold is lifted, and the fight stays suspended
    // until both are gone.
    fighter->SetPaused(AutoAIMgr::Film, true);
    fighter->SetPausedByScripts(false);
    EXPECT_TRUE(fighter->IsSuspend()) << "each lets go for himself";
    fighter->SetPaused(AutoAIMgr::Film, false);
    Play(0.9);
    EXPECT_NE(player->m_SelectTargetObject, monster) << "a moment of patience";
    Play(2);
    EXPECT_EQ(player->m_SelectTargetObject, monster);
    fighter->SetAutoFight(false);
    EXPECT_THAT(TakeFightEvents(), ElementsAre(0));
}

TEST_F(AutoFights, PeaceModePreventsStrikingBackAtPlayers) {
    auto* other = Enter<OtherPlayer>(2, {3, 0, 0});
    auto* pet = Enter<PetObj>(3, {1, 0, 0});
    // The pet is nearer, at 1 against 3, and targets the player too, yet the one he strikes back
    // at is its master.
    pet->SetMaster(other);
    for (auto [mode, expectedTarget] :
         {std::pair<int32_t, ActorObj*>(PKMode::PK_MODE_PEACE, nullptr), {PKMode::PK_MODE_ALL, other}}) {
        PlayerData::Instance().CurPKMode = mode;
        for (ActorObj* attacker : std::initializer_list<ActorObj*>{other, pet}) attacker->m_SelectTargetObject = player;
        engine::SkipRealTime(6);  // he has his hands off the game
        auto damage = CoreEntry::gSkillMgr()->NewDamage(1, other, player.Get());
        damage->Damage = 1;
        CoreEntry::gSkillMgr()->OnSkillDamage(damage);
        EXPECT_EQ(fighter->AutoFight(), expectedTarget != nullptr) << "or he would be told that he strikes back";
        // The first check was on what the hit itself starts. Now striking back is started by hand:
        // in peace mode it finds nobody and is over within 0.3 s.
        player->SelectTarget(nullptr);
        fighter->StartStrikingBack();
        Play(0.3);
        EXPECT_EQ(player->m_SelectTargetObject, expectedTarget);
        EXPECT_EQ(fighter->AutoFight(), expectedTarget != nullptr);
    }
}

TEST_F(AutoFights, SwitchingOffDuringTargetSearchStopsFight) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(60, 60, 1, std::string(3600, '\0'))));
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    player->SetPosition(Vec3{10, 0, 10});
    // The monster is 9 away, beyond the blow's radius of 4, so the step after the search would be
    // to walk there. A player who still stands shows that it didn't begin.
    MonsterObj* monster = Enter(2, {19, 0, 10});
    // Switches the fight off from inside the search, as soon as there is a target. Events that
    // tell of a cleared target are passed over.
    CoreEntry::gEventMgr()->AddListener(GE_SELECT_TARGET, EventMgr::EventFunction([this](GameEvent, EventParameter*) {
                                            if (player->m_SelectTargetObject) fighter->SetAutoFight(false);
                                        }));
    fighter->SetAutoFight(true);
    Play(1);
    EXPECT_FALSE(fighter->AutoFight());
    EXPECT_TRUE(player->IsStanding());
    // A 0 without a 1 before it: the first search runs inside SetAutoFight, and when it returns
    // there is no fight left to announce.
    EXPECT_THAT(TakeFightEvents(), ElementsAre(0));

    // A monster that comes later is found in an update. That must not begin the next step either.
    monster->SetToRecycle();
    fighter->SetAutoFight(true);
    // Enters after the switching on, so the search inside SetAutoFight finds nobody and a later
    // update has to.
    Enter(3, {19, 0, 10});
    Play(1.5);
    EXPECT_FALSE(fighter->AutoFight());
    EXPECT_TRUE(player->IsStanding());
}

TEST_F(AutoFights, PlayerSelectionAndMovementTakePrecedence) {
    MonsterObj *near = Enter(2, {2, 0, 0}), *picked = Enter(3, {9, 0, 0});
    player->SelectTarget(picked);
    fighter->SetAutoFight(true);
    EXPECT_EQ(player->m_SelectTargetObject, picked);
    Play(0.2);

    // He walks somewhere, and the fight waits for him.
    RaiseMessageEvent(GE_CC_MyTakeAction, engine::Ptr<MsgData>());
    player->SelectTarget(nullptr);
    player->SetAutoPathFind(true);
    Play(5);
    EXPECT_EQ(player->m_SelectTargetObject, nullptr);
    EXPECT_TRUE(fighter->AutoFight());
    player->SetAutoPathFind(false);
    // The fight waits about a second after the walk: no target at 0.9 s, the nearest monster by
    // 1.2 s.
    Play(0.9);
    EXPECT_EQ(player->m_SelectTargetObject, nullptr);
    Play(0.3);
    EXPECT_EQ(player->m_SelectTargetObject, near);
}

TEST_F(AutoFights, SelectedPlayerStaysTargetUntilMonsterAppears) {
    player->m_CancelPlayerTargetDis = 20;
    auto* other = Enter<OtherPlayer>(4, {1, 0, 0});
    fighter->SetAutoFight(true);
    Play(1);
    player->SelectTarget(other);
    Play(5);
    EXPECT_EQ(player->m_SelectTargetObject, other);
    // The monster is farther away than the other player, 2 against 1, and still takes over as
    // target.
    MonsterObj* monster = Enter(2, {2, 0, 0});
    Play(3);
    EXPECT_EQ(player->m_SelectTargetObject, monster);
}

TEST_F(AutoFights, StrikingBackTargetsOnlyAttackers) {
    // The monster at 1 targets nobody, the one at 2 targets the player. Striking back goes by
    // that, not by distance.
    MonsterObj *near = Enter(2, {1, 0, 0}), *attacker = Enter(3, {2, 0, 0});
    attacker->m_SelectTargetObject = player;
    fighter->StartStrikingBack();
    Play(0.3);
    EXPECT_EQ(player->m_SelectTargetObject, attacker);
    runtime.Destroy(&attacker->Owner());
    Play(3);
    EXPECT_FALSE(fighter->AutoFight());
    EXPECT_NE(player->m_SelectTargetObject, near);

    // He attacks a monster rather than a player who has hit him: the player's blow may have been meant for the monster.
    PlayerData::Instance().CurPKMode = PKMode::PK_MODE_ALL;
    auto* other = Enter<OtherPlayer>(4, {1, 0, 0});
    attacker = Enter(5, {3, 0, 0});
    for (ActorObj* enemy : std::initializer_list<ActorObj*>{other, attacker}) enemy->m_SelectTargetObject = player;
    fighter->StartStrikingBack();
    Play(0.3);
    EXPECT_EQ(player->m_SelectTargetObject, attacker);
    for (ActorObj* enemy : std::initializer_list<ActorObj*>{other, attacker}) runtime.Destroy(&enemy->Owner());
    Play(3);
    EXPECT_FALSE(fighter->AutoFight());

    // Switching the automatic fight on while he only strikes back makes it a full one at once, which doesn't end with
    // the attacker.
    fighter->StartStrikingBack();
    fighter->MoorPhSetAuto(false);
    fighter->MoorPhSetAuto(true);
    EXPECT_FALSE(fighter->StrikesBack());
    fighter->SetAutoFight(false);
    fighter->StartStrikingBack();
    fighter->SetAutoFight(true);
    Play(3);
    // Nobody attacks the player now, so a fight that only strikes back would be over after 3 s, as
    // above. This one goes on and takes the idle monster.
    EXPECT_TRUE(fighter->AutoFight());
    EXPECT_EQ(player->m_SelectTargetObject, near);
}

TEST_F(AutoFights, DeathEndsStrikingBackButNotAutoFight) {
    Enter(2, {1, 0, 0})->m_SelectTargetObject = player;
    for (const bool onlyStrikesBack : {true, false}) {
        onlyStrikesBack ? fighter->StartStrikingBack() : fighter->SetAutoFight(true);
        Play(0.3);
        player->RequestChangeState(StateParameter(AS_DEATH, 2));
        Play(3);
        EXPECT_EQ(fighter->AutoFight(), !onlyStrikesBack);
        player->ForceToRevive();
        // No time passes after ForceToRevive, so the target has to be there as soon as it returns,
        // even where striking back has ended.
        EXPECT_TRUE(player->m_SelectTargetObject) << "a second life fights on";
    }
}

TEST_F(AutoFights, FightWaitsUntilFearEnds) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(60, 60, 1, std::string(3600, '\0'))));
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    // At 2 the monster is within the blow's radius from the start; at 15 the player is on his way
    // when the fear begins and has to walk again afterwards.
    for (const float distance : {2, 15}) {
        player->SetPosition(Vec3{30, 0, 30});
        MonsterObj* monster = Enter(2, {30, 0, 30 + distance});
        fighter->SetAutoFight(true);
        Play(0.3);
        const Vec3 place = player->GetPosition();
        auto fear = engine::New<FearParam>();
        // 1900 ms outlast the loop below, whose 36 frames of 0.05 s make 1.8 s.
        fear->keepTime = 1900;
        fear->iState = 1;
        player->Holds().EnterFear(fear);
        float farthest = 0;  // a step or some, and maybe back
        for (int frame = 0; frame < 36; ++frame) {
            // Neither a stop in each frame nor a switch of the fight in every third may end the
            // flight. 36 / 3 = 12 switches is an even number, so the fight is on again at the end.
            player->PlayerStopMove();
            if (frame % 3 == 0) fighter->SetAutoFight(!fighter->AutoFight());
            Play(0.05);
            farthest = std::max(farthest, engine::Distance(player->GetPosition(), place));
        }
        EXPECT_GT(farthest, 0.8f);
        bool strikes = false;
        // 120 frames are 6 s. From 15 away at speed 4 the way into the radius of 4 takes about 11
        // / 4 = 2.75 s. An attack shows in some of the frames, so the answers are gathered.
        for (int frame = 0; frame < 120; ++frame) {
            Play(0.05);
            strikes |= player->IsAttacking();
        }
        EXPECT_TRUE(strikes) << "he goes on";
        fighter->SetAutoFight(false);
        Play(2);
        monster->RecycleObj();
    }
}

// A rooted player keeps his target when it moves out of reach, unless another monster comes near him.
TEST_F(AutoFights, RootedPlayerKeepsTargetUntilMonsterComesNear) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(60, 60, 1, std::string(3600, '\0'))));
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    LuaMgr::Instance()->DoString("for id = 1, 6 do t_skill[id].min_dis, t_skill[id].min_dispk = 2, 3 end");
    player->SetPosition(Vec3{10, 0, 10});
    // This monster is 6 away and out of reach, but nearer than the target will be at 12. So the
    // target isn't kept for lack of another one.
    Enter(4, {16, 0, 10});
    PlayerData::Instance().CurPKMode = PKMode::PK_MODE_ALL;
    Enter<OtherPlayer>(5, {28, 0, 10});
    // The run without a close monster comes first, because that monster isn't removed at the end
    // of a run.
    for (const bool hasCloseMonster : {false, true}) {
        MonsterObj* far = Enter(2, {10, 0, 12});
        player->SelectTarget(far);
        fighter->SetAutoFight(true);
        Play(0.5);
        auto root = engine::New<LimitParam>();
        root->keepTime = 3000;
        root->iState = LimitParam::Rooted;
        player->Holds().EnterLimit(root);
        far->SetPosition(Vec3{10, 0, 22});
        Play(1);
        MonsterObj* closeMonster = hasCloseMonster ? Enter(3, player->GetPosition() + Vec3{1, 0, 0}) : nullptr;
        // 1 s before and 1.9 s here make 2.9 s, just less than the 3 s of the root, so these hits
        // are struck while the player can't move.
        EXPECT_EQ(Hits(1.9) != "", hasCloseMonster);
        Play(1);
        EXPECT_EQ(player->m_SelectTargetObject, hasCloseMonster ? closeMonster : far);
        fighter->SetAutoFight(false);
        far->SetToRecycle();
        player->SetPosition(Vec3{10, 0, 10});
    }
}

// A rooted player doesn't ask the server for the place of the next monster: he would ask again and again.
TEST_F(AutoFights, RootedPlayerDoesNotRequestMonsterPosition) {
    AutoAIFindTarget::SetWildQuery(true);
    // The free run comes first: the root lasts 3 s and would still hold in a run after it.
    for (const bool rooted : {false, true}) {
        auto root = engine::New<LimitParam>();
        root->keepTime = 3000;
        root->iState = LimitParam::Rooted;
        if (rooted) player->Holds().EnterLimit(root);
        log.Take();
        fighter->SetAutoFight(true);
        Play(0.5);
        // With no monster in the scene, the search turns to the map's entry at x 9, z 9, which is
        // sent in thousandths with z as y. Exactly one request in 0.5 s shows that it isn't
        // repeated in each update.
        EXPECT_THAT(log.Take(),
                    testing::Contains("L SendQueryMonsterByPosition x: 9000 y: 9000").Times(rooted ? 0 : 1));
        fighter->SetAutoFight(false);
    }
}

TEST_F(AutoFights, RootedPlayerAttacksTargetInRange) {
    LuaMgr::Instance()->DoString("for id = 1, 6 do t_skill[id].min_dis, t_skill[id].min_dispk = 7, 11 end");
    // At 8 the monster is beyond min_dis = 7 but within min_dispk = 11. The rooted player can't
    // step closer, and attacks from where he stands.
    Enter(2, {0, 0, 8});
    auto root = engine::New<LimitParam>();
    root->keepTime = 3000;
    root->iState = LimitParam::Rooted;
    player->Holds().EnterLimit(root);
    fighter->SetAutoFight(true);
    Play(0.5);
    EXPECT_TRUE(player->IsAttacking());
}

TEST_F(AutoFights, PlayerLeavesDeadTargetForNextMonster) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(60, 60, 1, std::string(3600, '\0'))));
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    player->SetPosition(Vec3{10, 0, 20});
    // The target is 18 away up the z axis and the next monster 12 away down it, so the direction
    // of the walk tells whom the player is after.
    MonsterObj *target = Enter(2, {10, 0, 38}), *next = Enter(3, {10, 0, 8});
    player->SelectTarget(target);
    fighter->SetAutoFight(true);
    Play(1);
    // 1 s at speed 4 leads from 20 to about 24. Going on towards the dead target would lead to
    // about 28 in the next second; turning back leads below 22 again.
    EXPECT_GT(player->GetPosition().z, 22);
    target->FallDead();
    Play(1);
    EXPECT_EQ(player->m_SelectTargetObject, next);
    EXPECT_LT(player->GetPosition().z, 22);
}

TEST_F(AutoFights, PlayerStopsNearApproachingArenaOpponent) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(60, 60, 1, std::string(3600, '\0'))));
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    PlayerData::Instance().CurPKMode = PKMode::PK_MODE_ALL;
    player->SetPosition(Vec3{30, 0, 10});
    auto* opponent = Enter<OtherPlayer>(2, {30, 0, 28});
    ArenaMgr::Instance().ArenaEnemyIds = engine::New<MsgData_sResEnterArena>();
    ArenaMgr::Instance().ArenaEnemyIds->guidVirtualPlayer = 2;
    fighter->SetAutoFight(true);
    Play(1);
    // By now the player is near 14 and heading for 28. He has to notice the new place and stop 3
    // short of it, at 15; walking on to the old one would bring him to about 26 by the end.
    opponent->SetPosition(Vec3{30, 0, 18});
    Play(3);
    EXPECT_NEAR(player->GetPosition().z, 15, 0.3f);
}

TEST_F(AutoFights, GivenUpTargetsAreRetriedLater) {
    auto find = engine::New<AutoAIFindTarget>();
    MonsterObj *near = Enter(2, {2, 0, 0}), *far = Enter(3, {9, 0, 0});
    // Does one search without an update: SetRun(true) looks for a target as it starts, and
    // SetRun(false) ends the action before a next step. Reset lets the same action start again.
    auto selectTarget = [&] {
        find->Reset();
        find->SetRun(true);
        find->SetRun(false);
        return player->m_SelectTargetObject.Get();
    };
    EXPECT_EQ(selectTarget(), near);
    find->GiveUpTarget();
    EXPECT_EQ(selectTarget(), far);
    find->GiveUpTarget();
    EXPECT_EQ(selectTarget(), nullptr);
    // Nothing is called to forget the targets given up; 11 s are enough for that to lapse.
    Play(11);
    EXPECT_EQ(selectTarget(), near) << "it may be possible by now";
}

TEST_F(AutoFights, GivenUpTargetIsRetriedOnceReachable) {
    SceneDataMgr& scene = SceneDataMgr::Instance();
    std::string cells(3600, '\0');
    // The cell in row 20, column 19 of a grid that is 60 cells wide.
    cells[20 * 60 + 19] = 1;  // a stone
    scene.SetGrid(Grid(GridFile(60, 60, 1, cells)));
    auto* door = runtime.Create("door");
    const struct {
        const char* what;
        bool isReachable;
        std::function<void(MonsterObj&)> change;
    } cases[] = {
        {"the door opens", true, [&](MonsterObj&) { scene.UnblockArea(*door); }},
        {"it comes out", true,
         [](MonsterObj& monster) {
             // This is on the player's side of the closed strip, which covers z from 12 to 13.
             monster.SetPosition(Vec3{10, 0, 17});
         }},
        {"the stone lies close beside the line between them, and there is no way around it", false,
         [](MonsterObj& monster) {
             monster.SetPosition(Vec3{26.1f, 0, 21.9f});
         }},
        {"nothing", false, [](MonsterObj&) {}},
    };
    for (const auto& [what, isReachable, change] : cases) {
        SCOPED_TRACE(what);
        // Closes a strip over the full width of 60 between the player at z 20.9 and the monster at
        // z 8. It is closed anew for each case, because the first one opens it.
        scene.BlockArea(*door, engine::Rect{0, 12, 60, 1});
        player->SetPosition(Vec3{10.9f, 0, 20.9f});
        MonsterObj *invulnerable = Enter(2, {10, 0, 18}), *unreachable = Enter(3, {10, 0, 8});
        auto find = engine::New<AutoAIFindTarget>();
        auto selectTarget = [&] {
            find->Reset();
            find->SetRun(true);
            find->SetRun(false);
            return player->m_SelectTargetObject.Get();
        };
        // The order follows the distance: the first is about 3 away from the player, the second
        // about 13.
        for (MonsterObj* each : {invulnerable, unreachable}) {
            EXPECT_EQ(selectTarget(), each);
            find->GiveUpTarget();
        }
        EXPECT_EQ(selectTarget(), nullptr);
        change(*unreachable);
        // The invulnerable one is nearer and had a free way all along, so a change in the way to
        // the other must not bring it back.
        EXPECT_EQ(selectTarget(), isReachable ? unreachable : nullptr) << "never the one whom nothing hurts";
        for (MonsterObj* each : {invulnerable, unreachable}) each->SetToRecycle();
        player->SelectTarget(nullptr);
    }
}

}  // namespace
}  // namespace QEND
