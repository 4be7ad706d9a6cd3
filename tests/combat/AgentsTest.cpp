// Characters that follow a behaviour tree: whom they fight, and when they stay with the player.
#include "Fighters.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "combat/ActorAgent.h"
#include "combat/ArenaMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec3;
using Status = ActorAgent::Status;

// Checks agents that steer a character by a behaviour tree, mostly by letting game time pass with
// Play and then looking at casts, lost health or places. The fixture gives skill 1 a single blow,
// which lands after 0.3 s in a cone of 90 degrees and radius 4, and then starts the game. One pet
// test calls the agent's conditions and actions directly, without running its tree.
class Agents : public Fighters {
protected:
    Agents() {
        Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">
                     <damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="90" radius="4"/></damage>
                 </skill>)",
              "t_hero = {} t_skillGroupIndex = {}");
        CoreEntry::SetGameStart(true);
    }
};

TEST_F(Agents, PlayerAgentAttacksUntilDeath) {
    std::vector<int32_t> casts;
    CoreEntry::gEventMgr()->AddListener(
        GE_NOTIFY_CAST_SKILL,
        EventMgr::EventFunction([&](GameEvent, EventParameter* cast) { casts.push_back(cast->intParameter); }));
    player->m_SkillSelectDis = player->m_CancelMonsterTargetDis = 20;
    player->normaAttackNum = 3;
    auto* agent = player->Owner().AddComponent<PlayerAgent>();
    Play(1);
    EXPECT_THAT(casts, testing::IsEmpty()) << "there is nobody";
    LuaMgr::Instance()->DoString("for id = 3000001, 3000003 do skill(id, {skillDisplayID = 1}) end");
    MonsterObj* monster = Enter(2, {3, 0, 0});
    Play(4);
    EXPECT_EQ(agent->m_AttackObj, monster);
    ASSERT_GE(casts.size(), 3u);
    // How many blows fit into 4 s doesn't matter, so the order is compared for the first three.
    // The row begins with 3000002 and comes round to 3000001 at its end.
    casts.resize(3);
    EXPECT_THAT(casts, testing::ElementsAre(3000002, 3000003, 3000001)) << "one blow after another";

    player->FallDead();
    Play(0.2);
    casts.clear();
    player->ForceToRevive();
    Play(2);
    EXPECT_THAT(casts, testing::IsEmpty()) << "the tree has ended with its character";
}

TEST_F(Agents, ArenaFightersTurnAndHitEachOther) {
    LuaMgr::Instance()->DoString(
        "skill(1, {priority = 5, cd = 100, min_dis = 2, min_dispk = 3}) t_effect[1].range = 3");
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(60, 60, 1, std::string(3600, '\0'))));
    PlayerData::Instance().BaseAttr->SetSpeed(4);
    auto* opponent = Enter<OtherPlayer>(2, {});
    opponent->mActorType = AT_PVP_PLAYER;
    ArenaMgr& arena = ArenaMgr::Instance();
    for (size_t i = 0; i < 2; ++i) {
        auto fighter = arena.ArenaFighters[i] = engine::New<MsgData_sResArenaMemVo>();
        fighter->RoleID = 1 + static_cast<int64_t>(i);
        fighter->Atk = 10;
        fighter->SkillIDs = {1};
    }
    arena.SetIsArenaFight(true);
    arena.DoFight();
    for (ActorObj* actor : {static_cast<ActorObj*>(player.Get()), static_cast<ActorObj*>(opponent)})
        actor->Owner().AddComponent<PlayerAgent>();
    // 2 is within min_dispk = 3, so the fighters only have to turn; from 10 they have to walk up
    // to each other as well.
    for (float distance : {2.0f, 10.0f}) {
        SCOPED_TRACE(distance);
        player->SetPosition(Vec3{30, 0, 30});
        // The opponent stands farther along z, yet the player looks at 180 degrees and the
        // opponent at 0, so they start back to back. With a cone of 90 degrees neither can hit
        // before he has turned.
        player->GetTransform().SetAngles({0, 180, 0});
        opponent->SetPosition(Vec3{30, 0, 30 + distance});
        opponent->GetTransform().SetAngles({});
        // Refilled for each distance, and high enough that blows with Atk 10 don't end the fight
        // within 6 s.
        arena.fighterHP = {1000000, 1000000};
        Play(6);
        EXPECT_LT(arena.fighterHP[0], 1000000);
        EXPECT_LT(arena.fighterHP[1], 1000000);
    }
}

TEST_F(Agents, PetFollowsPlayerAndSkipsArenaFights) {
    PetObj* pet = Enter<PetObj>(7, {0, 0, -4});
    pet->InitPetAgent();
    auto* agent = pet->GetComponent<PetAgent>();
    ASSERT_TRUE(agent && agent->Enabled());
    agent->InitData();
    EXPECT_EQ(agent->FollowPlayer(), Status::Success);
    MonsterObj* monster = Enter(2, {3, 0, 0});
    pet->m_SelectTargetObject = monster;
    EXPECT_EQ(agent->CanAttack(AT_MONSTER), Status::Success);
    auto fighter = ArenaMgr::Instance().ArenaFighters[0] = engine::New<MsgData_sResArenaMemVo>();
    fighter->RoleID = player->ServerID;
    ArenaMgr::Instance().SetIsArenaFight(true);
    EXPECT_EQ(agent->CanAttack(AT_MONSTER), Status::Failure) << "nobody helps there";
    ArenaMgr::Instance().SetIsArenaFight(false);
    // Without a target, 6 from the player at the origin is too far and the pet sets out; with one,
    // the same distance is accepted.
    agent->m_AttackObj = nullptr;
    pet->SetPosition({0, 0, -6});
    EXPECT_EQ(agent->FollowPlayer(), Status::Running);
    agent->m_AttackObj = monster;
    EXPECT_EQ(agent->FollowPlayer(), Status::Success) << "who fights may be farther away";
    // At 21 a target no longer excuses the pet: a single call puts it 3 from the player, without
    // time passing.
    pet->SetPosition({0, 0, -21});
    agent->FollowPlayer();
    EXPECT_NEAR(engine::Length(pet->GetPosition()), 3, 0.01f) << "nobody is left behind";

    // InitPetAgent switches off an agent that the body has already.
    pet->InitPetAgent();
    EXPECT_FALSE(agent->Enabled());
}

TEST_F(Agents, ScriptsSelectBehaviorTree) {
    PetObj* pet = Enter<PetObj>(7, {0, 0, -4});
    pet->InitPetAgent();
    auto* agent = pet->GetComponent<PetAgent>();
    LuaMgr::Instance()->Globals()->Set("agent", engine::ToValue(agent));
    auto choose = [](const std::string& tree) {
        // The tree is loaded when the component is enabled, so a new name takes effect by
        // switching the agent off and on. The script hands the result back in its global loaded.
        LuaMgr::Instance()->DoString("agent.m_behaviorTree = '" + tree +
                                     "' agent.enabled = false agent.enabled = true loaded = agent.m_btLoadResult");
        return LuaMgr::Instance()->Globals()->Get<bool>("loaded");
    };
    auto distance = [&] { return engine::Length(pet->GetPosition()); };
    EXPECT_TRUE(choose("player"));
    // The pet tree fetches its character back from this far, as the end of this test shows, so
    // staying at 25 proves that the player tree is the one running.
    pet->SetPosition({0, 0, -25});
    Play(0.1);
    EXPECT_NEAR(distance(), 25, 0.01f) << "goes its own way";
    EXPECT_FALSE(choose("nobody"));
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("load bt tree failed! nobody")));
    EXPECT_TRUE(choose("pet"));
    Play(0.1);
    EXPECT_NEAR(distance(), 3, 0.01f) << "follows";
}

}  // namespace
}  // namespace QEND
