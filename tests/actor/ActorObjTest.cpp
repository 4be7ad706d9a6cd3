// A character from the time when it gets a body until it gives it back: limits, fights, buffs and equipment, and that
// nothing of them stays in the body.
#include "actor/ActorBuffs.h"
#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorDisplayMgr.h"
#include "actor/ActorHealth.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/MonsterObj.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "combat/Buff.h"
#include "combat/SkillMgr.h"
#include "config/GameDBMgr.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/GuildData.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "fx/SceneEfxPool.h"
#include "fx/SettingManager.h"
#include "motion/ActorState.h"
#include "motion/ControlParams.h"
#include "motion/IActorState.h"
#include "net/msg/Player.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

class Characters : public PackedContent {
protected:
    Characters() {
        Pack({{"Lua/main.lua", R"(
                ConfigData = {NpcConfig = {Model = {
                    [11] = {skl = "Animation/body", size = 20000, type = 2, san_born = "born", castShadow = ""},
                    [21] = {skl = "Animation/wing", size = 10000, castShadow = ""},
                    [22] = {skl = "Animation/wing2", size = 10000, castShadow = ""},
                    [23] = {skl = "Animation/none", size = 10000, castShadow = ""},
                    [24] = {skl = "Animation/horse", size = 10000, castShadow = ""}}}}
                t_zhenfa = {[1] = {ui_show_sen = 5}}
                t_model = {[5] = {skl = "Animation/wing"}}
                t_horse = {[1] = {model1 = 24}, [2] = {model1 = 23}, [3] = {model1 = 22}}
                local function skill(row)
                    row.e_type_1, row.e_type_2, row.e_type_3 = row.e_type_1 or 0, 0, 0
                    row.effect_1, row.effect_2, row.effect_3 = row.effect_1 or 0, 0, 0
                    return row
                end
                t_skill = {[1] = skill {showtype = 2, min_dis = 3.7, cd = 999, group_cd_id = 4, faction_limit = 4},
                           [2] = skill {showtype = 3, min_dis = 3, cd = 1000, group_cd_id = 4, e_type_1 = 1, effect_1 = 5}}
                t_effect = {[5] = {range = 5, distance = 10, angle = 0, max_num = 3}}
                t_buff = {[1] = {id = 1, name = "", buff_type = 4, mutex = 7},
                          [2] = {id = 2, name = "", buff_type = 4, mutex = 7},
                          [3] = {id = 3, name = "", buff_type = 8, mutex = 0}}
                ConfigData.ConstsConfig = {Consts = {}, NameToValue = {}}
                t_consts = {[404] = {fval = 2}, [405] = {fval = 3}})"},
              {"Animation/body.template",
               R"({"name": "body", "children": [
                   {"name": "E_back"}, {"name": "DM_R_Hand"}, {"name": "DM_mount", "position": [0, 1, 0]}]})"},
              {"Animation/horse.template", R"({"name": "horse", "children": [{"name": "Horse_E_back"}]})"},
              {"Animation/wing.template", R"({"name": "wing"})"},
              {"Animation/wing2.template", R"({"name": "wing2"})"}});
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        CoreEntry::SetgSkillMgr(CoreEntry::CoreRootObj()->AddComponent<SkillMgr>());
    }

    template <class T = MonsterObj>
    T* Enter(int64_t id, Vec3 at = {}) {
        SceneObject* body = CoreEntry::gSceneLoader()->CreateGameObject(11);
        T* actor = body->GetOrAddComponent<T>();
        actor->Init(11, 1, id, "", false);
        actor->SetPosition(at);
        CoreEntry::gActorMgr()->AddActorObj(actor);
        return actor;
    }
    // Notes these events from now on, and returns the list of them.
    std::vector<GameEvent>& RecordEvents(std::initializer_list<GameEvent> events) {
        for (GameEvent event : events) {
            CoreEntry::gEventMgr()->AddListener(
                event, EventMgr::EventFunction([this](GameEvent ge, EventParameter*) { raisedEvents.push_back(ge); }));
        }
        return raisedEvents;
    }
    static void SetHealth(ActorObj& actor, double value, EStatType attribute = eaHp) {
        auto attr = engine::New<MsgData_sClientAttr>();
        attr->AttrType = attribute;
        attr->AttrValue = value;
        actor.UpdateAttr({attr});
    }
    static engine::Ptr<BuffData> MakeBuff(int64_t id, int32_t type, int32_t life = 0) {
        auto data = engine::New<BuffData>();
        data->BufferInstanceID = id;
        data->buffType = type;
        data->Life = life;
        return data;
    }
    static engine::Ptr<BehitParam> MakeHit(ActorObj* attacker, int32_t hp, bool isClient = false) {
        auto hit = engine::New<BehitParam>();
        hit->hp = hp;
        hit->displayType = DDT_NORMAL;
        hit->damgageInfo = engine::New<DamageParam>();
        hit->damgageInfo->skillID = 1;
        hit->damgageInfo->IsClient = isClient;
        hit->damgageInfo->attackActor = attacker;
        return hit;
    }

    std::vector<GameEvent> raisedEvents;
};

TEST_F(Characters, RecycledBodyKeepsNoState) {
    MonsterObj* actor = Enter(1);
    auto* skin = actor->Owner().AddComponent<engine::SkinnedMeshRenderer>();
    auto material = engine::New<engine::Material>(engine::Shader::Find("Diffuse"));
    skin->SetSharedMaterials({material});
    actor->Init(11, 1, 1, "", false);

    actor->m_TeamType = 3;
    MonsterObj* master = Enter(2);
    master->m_TeamType = 1;
    actor->Hits().LastAttacker = master;
    auto charm = engine::New<CharmParam>();
    charm->keepTime = 1;
    actor->Holds().Charm(charm);
    EXPECT_EQ(actor->m_TeamType, 1);
    auto disarm = engine::New<DisarmParam>();
    disarm->keepTime = 5;
    actor->Holds().Disarm(disarm);
    actor->Holds().ForbidSkills();
    actor->ReqirueCanNotBeControlledByInput();
    actor->SetBehaviorPause(true);
    actor->Buffs().Add(MakeBuff(9, 1), nullptr, false);
    actor->Outfit().ChangeWing(21);
    StepUntil([&] { return actor->Outfit().HasWing(); });
    Ref<SceneObject> wing = &actor->GetTransform().FindChild("E_back")->Child(0)->Owner();
    skin->OwnMaterial()->SetMainColor({1, 0, 0, 1});
    actor->Cooldowns().Scale = 3;
    Ref<engine::AudioSource> voice = actor->AudioSource1;
    Ref<SceneObject> wound = SceneEfxPool::Play("Animation/wing2", {}, 60);
    wound->GetTransform().SetParent(&actor->GetTransform());
    actor->RecycleObj();
    runtime.Step(0.1);
    EXPECT_FALSE(wing);
    EXPECT_FALSE(wound->ActiveSelf());
    EXPECT_NE(wound->Parent(), &actor->Owner());

    MonsterObj* next = Enter(3);
    ASSERT_EQ(next, actor) << "the same body";
    next->m_TeamType = 3;
    runtime.Step(2);
    EXPECT_EQ(next->m_TeamType, 3) << "nobody's charm ends here";
    EXPECT_TRUE(next->Casts().IsSkillReady(1));
    EXPECT_TRUE(next->TestCanDo(2));
    EXPECT_TRUE(next->CanBeControlledByInput);
    EXPECT_GT(next->GetBehaviorDeltaTime(), 0);
    EXPECT_THAT(next->Buffs().List, IsEmpty());
    EXPECT_EQ(next->Outfit().Wing.wantedID, 0);
    EXPECT_EQ(next->Cooldowns().Scale, 1);
    EXPECT_EQ(skin->SharedMaterial(), material);
    EXPECT_TRUE(voice) << "it is not silent";
    next->Outfit().ChangeWing(21);
    StepUntil([&] { return next->Outfit().HasWing(); });
}

TEST_F(Characters, LimitsForbidStatesAndSkills) {
    MonsterObj* actor = Enter(1);
    constexpr ACTOR_STATE run = AS_RUN, attack = AS_ATTACK, toAttack = AS_RUN_TO_ATTACK;
    struct {
        int32_t kind;
        ACTOR_STATE state;
        int32_t skill;
        bool allowed;
    } cases[] = {{7, attack, 2, false}, {7, attack, 1, true}, {5, attack, 1, false},  {5, attack, 2, true},
                 {7, attack, 99, true}, {4, run, 0, false},   {4, toAttack, 0, true}, {0, run, 0, true}};
    for (const auto& each : cases) {
        auto limit = engine::New<LimitParam>();
        limit->iState = each.kind;
        actor->Holds().AddLimit(limit);
        EXPECT_EQ(actor->TestCanDo(StateParameter(each.state, each.skill)), each.allowed)
            << each.kind << " " << each.state << " " << each.skill;
        actor->Holds().RemoveLimit(limit);
    }
    EXPECT_FALSE(actor->ChangeState(AS_NONE));
    EXPECT_TRUE(actor->IsStanding());
    actor->IsProtectedBeforeSkillWhenBeHit = true;
    EXPECT_FALSE(actor->RequestChangeState(StateParameter(AS_BEHIT, 2)));
    EXPECT_EQ(actor->Hits().LastSkillID, 2) << "it knows all the same";
}

TEST_F(Characters, HealthChangesOnlyByServer) {
    MonsterObj* actor = Enter(1);
    MonsterObj* enemy = Enter(2);
    actor->SetmaxHp(100);
    SetHealth(*actor, 100);
    auto& raised = RecordEvents({GE_EVENT_CURE, GE_EVENT_DIE, GE_DAMAGE_CHANGE, GE_HPBAR_UPDATE});
    EXPECT_TRUE(actor->Hits().RaiseDamageEvents(-5, 1, MakeHit(enemy, -5)));
    EXPECT_THAT(std::exchange(raised, {}), ElementsAre(GE_EVENT_CURE, GE_DAMAGE_CHANGE));
    EXPECT_TRUE(actor->Hits().RaiseDamageEvents(60, 1, MakeHit(enemy, 60)));
    EXPECT_TRUE(actor->Hits().RaiseDamageEvents(60, 1, MakeHit(enemy, 60, true)));
    EXPECT_EQ(actor->curHp(), 100);
    EXPECT_THAT(std::exchange(raised, {}), ElementsAre(GE_DAMAGE_CHANGE)) << "it lives until the server says otherwise";
    SetHealth(*actor, 200, eaMaxHp);
    EXPECT_THAT(std::exchange(raised, {}), ElementsAre(GE_HPBAR_UPDATE)) << "half of what it could have";
    SetHealth(*actor, 100, eaMaxHp);

    // The message about its health comes before or after the one about the hit.
    for (bool healthComesFirst : {true, false}) {
        SetHealth(*actor, 40);
        raised.clear();
        if (healthComesFirst) SetHealth(*actor, 0);
        actor->Hits().RaiseDamageEvents(40, 1, MakeHit(enemy, 40));
        if (!healthComesFirst) SetHealth(*actor, 0);
        EXPECT_EQ(std::ranges::count(raised, GE_EVENT_DIE), 1);

        // A hit takes all its health at once, in its next life.
        actor->Recover(false);
        raised.clear();
        if (healthComesFirst) SetHealth(*actor, 0);
        actor->Hits().RaiseDamageEvents(100, 1, MakeHit(enemy, 100));
        if (!healthComesFirst) SetHealth(*actor, 0);
        EXPECT_EQ(std::ranges::count(raised, GE_EVENT_DIE), 1);
    }
    raised.clear();
    EXPECT_FALSE(actor->Hits().RaiseDamageEvents(40, 1, MakeHit(nullptr, 40)));
    actor->Holds().ProtectFromDamage(1);
    EXPECT_FALSE(actor->Hits().RaiseDamageEvents(40, 1, MakeHit(enemy, 40)));
    EXPECT_THAT(raised, IsEmpty());
}

TEST_F(Characters, PlayerRevivesAtMapSpawnPoint) {
    auto* player = Enter<PlayerObj>(1, {4, 0, 4});
    player->mActorType = AT_LOCAL_PLAYER;
    auto point = engine::New<SpawnPlayer>();
    CoreEntry::gGameDBMgr()->SetPlayerSpawnPoint(point);
    player->Recover(true);
    EXPECT_EQ(player->GetPosition(), (Vec3{4, 0, 4})) << "its file names no place";
    point->pos = {10, 0, 20};
    CurrentMap::Instance().PvpType = PVP_TYPE_ARENA;
    player->Recover(true);
    EXPECT_EQ(player->GetPosition(), (Vec3{10, 0, 18})) << "before the others";
}

TEST_F(Characters, NewRankRecreatesHealthBar) {
    struct Ranked : MonsterObj {
        static void Describe(engine::Type<Ranked>& type) { type.Base<MonsterObj>(); }
        void OnUpdateOtherAttr(int8_t, double value) override { mBaseAttr->Lord = static_cast<int32_t>(value); }
    };
    ActorObj* actor = Enter<Ranked>(1);
    auto& raised = RecordEvents({GE_HPBAR_UPDATE, GE_HPBAR_CREATE});
    std::vector<engine::Ptr<MsgData_sClientAttr>> attrs;
    for (int8_t type : {int8_t{eaHp}, int8_t{100}}) {
        attrs.push_back(engine::New<MsgData_sClientAttr>());
        attrs.back()->AttrType = type;
        attrs.back()->AttrValue = 5;
    }
    actor->UpdateAttr(attrs);
    EXPECT_THAT(raised, ElementsAre(GE_HPBAR_UPDATE, GE_HPBAR_CREATE));
}

TEST_F(Characters, RevivedCharacterCanDieAgain) {
    MonsterObj* actor = Enter(1);
    actor->SetmaxHp(100);
    SetHealth(*actor, 100);
    auto& raised = RecordEvents({GE_EVENT_DIE});
    CoreEntry::gEventMgr()->AddListener(
        GE_EVENT_DIE, EventMgr::EventFunction([&](GameEvent, EventParameter*) { actor->Recover(false); }));
    for (size_t deaths : {1, 2, 3}) {
        SetHealth(*actor, 0);
        EXPECT_EQ(actor->curHp(), 100);
        EXPECT_EQ(raised.size(), deaths);
    }
}

TEST_F(Characters, RecycledCharacterTakesNoHit) {
    ActorObj* attacker = Enter(1);
    ActorObj* victim = Enter(2);
    CoreEntry::gEventMgr()->AddListener(
        GE_DAMAGE_CHANGE, EventMgr::EventFunction([&](GameEvent, EventParameter*) { victim->RecycleObj(); }));
    victim->Hits().ApplyHit(MakeHit(attacker, 5));
    EXPECT_EQ(victim->curActorState(), AS_NONE);
    EXPECT_FALSE(victim->Hits().LastHit);
}

TEST_F(Characters, BuffsEndByTimeRemovalOrConflict) {
    MonsterObj* actor = Enter(1);
    auto ids = [&] {
        std::vector<int64_t> found;
        for (const auto& buff : actor->Buffs().List) found.push_back(buff->mBuffId);
        return found;
    };
    actor->Buffs().Add(MakeBuff(0, 1), actor, true);
    actor->Buffs().Add(MakeBuff(5, 99), actor, true);
    EXPECT_THAT(ids(), IsEmpty()) << "without an id or a row";
    actor->Buffs().Add(MakeBuff(5, 1), actor, true);
    actor->Buffs().Add(MakeBuff(5, 1), actor, true);
    actor->Buffs().Add(MakeBuff(6, 3, 1000), actor, true);
    EXPECT_THAT(ids(), ElementsAre(5, 5, 6));
    EXPECT_TRUE(actor->Buffs().RestartSameAndEndMutexBuffs(1, nullptr, 8)) << "it has this one";
    EXPECT_EQ(actor->Buffs().Find(5)->TempParameter, 8);
    EXPECT_TRUE(actor->Buffs().Remove(5));
    EXPECT_FALSE(actor->Buffs().Remove(7));
    runtime.Step(0.6);
    EXPECT_THAT(ids(), ElementsAre(6)) << "told twice, ended once";
    runtime.Step(0.6);
    EXPECT_THAT(ids(), IsEmpty()) << "its time is over";

    for (int64_t id : {1, 2, 3}) actor->Buffs().Add(MakeBuff(id, 2), actor, true);
    EXPECT_FALSE(actor->Buffs().RestartSameAndEndMutexBuffs(1, nullptr, 0));
    EXPECT_THAT(ids(), IsEmpty()) << "they do not go together";
    for (int64_t id : {1, 2, 3}) actor->Buffs().Add(MakeBuff(id, 2), actor, true);
    EXPECT_TRUE(actor->Buffs().RemoveOldestOfKinds(4, 1));
    runtime.Step(0.1);
    EXPECT_THAT(ids(), ElementsAre(3)) << "one more than asked for";
    EXPECT_FALSE(actor->Buffs().RemoveOldestOfKinds(4, 1));
}

// Scripts find the buffs and cooldowns of a character as members of the character itself.
TEST_F(Characters, ScriptsAccessBuffsAndCooldowns) {
    MonsterObj* actor = Enter(1);
    for (int64_t id : {5, 6, 7}) actor->Buffs().Add(MakeBuff(id, 2), actor, false);
    LuaMgr::Instance()->Globals()->Set("actor", engine::ToValue(actor));
    auto results = LuaMgr::Instance()->DoString(R"(
        local buffs = actor.buffList
        buffs[1].TempParameter = 8
        actor.SkillCDScale = actor.SkillCDScale / 2
        actor:SetShareCoolDownTime(1, 4, 1250)
        return #buffs, actor:GetBuff(5).TempParameter, actor:RemoveBuff(4, 5), actor:RemoveBuff(9),
            actor:GetSkillCDTime(1), actor:GetSkillCDTime(actor:GetCurSkillDesc(2)), actor:QueryShareCDOverTime(2))");
    ASSERT_EQ(results.size(), 7u);
    EXPECT_EQ(results[0].ToNumber(), 3);
    EXPECT_EQ(results[1].ToNumber(), 8);
    EXPECT_FALSE(results[2].Bool() || results[3].Bool());
    EXPECT_EQ(results[4].ToNumber(), 499);
    EXPECT_EQ(results[5].ToNumber(), 500);
    EXPECT_EQ(results[6].ToNumber(), 1250);
    runtime.Step(0.1);
    EXPECT_THAT(actor->Buffs().List, IsEmpty());
}

TEST_F(Characters, LastChosenPartIsShownWhenLoaded) {
    MonsterObj* actor = Enter(1);
    engine::Transform* back = actor->GetTransform().FindChild("E_back");
    auto worn = [&] { return back->ChildCount() == 0 ? "" : back->Child(0)->Owner().Name(); };
    actor->Outfit().ChangeWing(21);
    actor->Outfit().ChangeWing(22);
    StepUntil([&] { return actor->Outfit().HasWing(); });
    for (int i = 0; i < 20; ++i) runtime.Step(0.01);
    EXPECT_EQ(worn(), "wing2(Clone)") << "the last wish counts";
    EXPECT_EQ(back->ChildCount(), 1);

    actor->Outfit().ChangeWing(23);
    StepUntil([&] { return actor->Outfit().Wing.wantedID == 22; });
    EXPECT_EQ(worn(), "wing2(Clone)") << "the new one cannot be had";
    actor->Outfit().Show(actor->Outfit().Wing, false);
    EXPECT_FALSE(back->Child(0)->Owner().ActiveSelf());
    actor->Outfit().Show(actor->Outfit().Wing, true);
    EXPECT_TRUE(back->Child(0)->Owner().ActiveSelf());

    actor->Outfit().ChangeWing(21);
    actor->Outfit().ChangeWing(0);
    for (int i = 0; i < 20; ++i) runtime.Step(0.01);
    EXPECT_EQ(worn(), "") << "taken off while it was loading";

    actor->Outfit().ChangeDisc(1);
    StepUntil([&] { return actor->Outfit().Disc.model.Alive(); });
    Ref<SceneObject> disc = actor->Outfit().Disc.model;
    actor->Outfit().ChangeDisc(1);
    for (int i = 0; i < 20; ++i) runtime.Step(0.01);
    EXPECT_EQ(actor->Outfit().Disc.model, disc) << "the same one turns on";
    actor->Outfit().ChangeDisc(0);
    EXPECT_FALSE(actor->Outfit().Disc.model);
}

TEST_F(Characters, RiderIsAttachedToMountUntilDismounting) {
    PlayerData::Instance().SetJob(1);
    MonsterObj* actor = Enter(1);
    engine::Transform* bone = actor->GetTransform().FindChild("DM_mount");
    actor->Outfit().Ride(1);
    StepUntil([&] { return actor->Outfit().IsRiding(); });
    Ref<SceneObject> horse = &bone->Parent()->Parent()->Owner();
    EXPECT_EQ(horse->Name(), "horse(Clone)");
    EXPECT_EQ(bone->LocalPosition(), Vec3());
    actor->Outfit().Show(actor->Outfit().Mount, false);
    actor->Outfit().Ride(1);
    EXPECT_FALSE(horse->ActiveSelf()) << "he sits on it already";
    actor->Outfit().Ride(0);
    EXPECT_FALSE(actor->Outfit().IsRiding());
    EXPECT_EQ(bone->LocalPosition(), (Vec3{0, 1, 0}));
    actor->Outfit().Ride(1);
    EXPECT_TRUE(actor->Outfit().IsRiding()) << "without loading it again";
    EXPECT_EQ(&bone->Parent()->Parent()->Owner(), horse.Get());
    EXPECT_FALSE(horse->ActiveSelf()) << "he is still hidden";

    actor->Outfit().Ride(3);
    EXPECT_FALSE(actor->Outfit().IsRiding()) << "on his feet until the next one is there";
    actor->Outfit().Show(actor->Outfit().Mount, true);
    EXPECT_FALSE(horse && horse->ActiveSelf());
    StepUntil([&] { return actor->Outfit().IsRiding(); });
    actor->Outfit().Ride(2);  // a model that cannot be had
    for (int i = 0; i < 20; ++i) runtime.Step(0.01);
    EXPECT_FALSE(actor->Outfit().IsRiding());
    EXPECT_EQ(bone->Parent(), &actor->GetTransform());
    actor->Outfit().Ride(1);
    StepUntil([&] { return actor->Outfit().IsRiding(); });

    MonsterObj* fallen = Enter(2);
    fallen->FallDead();
    fallen->Outfit().Ride(1);
    for (int i = 0; i < 20; ++i) runtime.Step(0.01);
    EXPECT_FALSE(fallen->Outfit().IsRiding());
    EXPECT_TRUE(fallen->GetTransform().FindChild("DM_mount"));

    Ref<SceneObject> body = &actor->Owner();
    actor->RecycleObj();
    runtime.Step(0.1);
    EXPECT_FALSE(horse);
    EXPECT_EQ(body->GetTransform().ChildCount(), 3) << "the bone is back";
}

TEST_F(Characters, EventsReachOnlyConcernedCharacters) {
    MonsterObj *first = Enter(1), *second = Enter(2), *gone = Enter(3);
    gone->RecycleObj();
    for (MonsterObj* actor : {first, second}) actor->Run();
    auto parameter = EventParameter::Get();
    parameter->goParameter = &first->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(GE_ACTOR_MOVE_END, parameter);
    EXPECT_TRUE(first->IsStanding());
    EXPECT_TRUE(second->IsRunning());
    first->m_nNavIndex = second->m_nNavIndex = gone->m_nNavIndex = 5;
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_MOVE_BEGIN, EventParameter::Get());
    EXPECT_EQ(first->m_nNavIndex + second->m_nNavIndex, -2);
    EXPECT_EQ(gone->m_nNavIndex, 5);
    first->SetmaxHp(10);
    first->ForceDeathState();
    CoreEntry::gEventMgr()->TriggerEvent(GE_PVP_PLAYER_RECOVER, EventParameter::Get(second->EntityID));
    EXPECT_TRUE(first->IsDeath());
    CoreEntry::gEventMgr()->TriggerEvent(GE_PVP_PLAYER_RECOVER, EventParameter::Get(first->EntityID));
    EXPECT_TRUE(first->IsStanding());
    EXPECT_EQ(first->curHp(), 10);
}

TEST_F(Characters, SkillSelectsTargetAndNearestCharacters) {
    MonsterObj* caster = Enter(1);
    MonsterObj* target = Enter(2, {0, 0, 5});
    std::vector<MonsterObj*> others;
    for (float z : {9.0f, 6.0f, 7.0f, 30.0f}) others.push_back(Enter(10 + static_cast<int64_t>(z), {0, 0, z}));
    caster->SetTarget(target);
    caster->Casts().Targets = {99};
    caster->Casts().RefreshTargets();
    EXPECT_THAT(caster->Casts().Targets, IsEmpty()) << "nothing is being cast";
    caster->Casts().Cast(2);
    EXPECT_THAT(caster->Casts().Targets, ElementsAre(2, 16, 17)) << "the target and the two nearest to it";
    others[1]->FallDead();
    caster->Casts().RefreshTargets();
    EXPECT_THAT(caster->Casts().Targets, ElementsAre(2, 17, 19));
    EXPECT_EQ(caster->Casts().ReachOf(1, target), 4.2f);
}

TEST_F(Characters, SkillsOfGroupShareCooldown) {
    MonsterObj* actor = Enter(1);
    actor->Cooldowns().StartGroup(1, 4, 1250);
    runtime.Step(1.25);
    EXPECT_TRUE(actor->Cooldowns().IsGroupCooling(2)) << "of the same group";
    EXPECT_EQ(actor->Cooldowns().GroupMillisecondsLeft(2), 0);
    runtime.Step(0.1);
    EXPECT_FALSE(actor->Cooldowns().IsGroupCooling(1));
    actor->Cooldowns().Scale = 0.5f;
    EXPECT_EQ(actor->Cooldowns().ConfiguredMillisecondsOf(1), 499);
    int32_t step = 2;
    actor->normaAttackNum = 3;
    EXPECT_EQ(actor->Casts().NextNormalAttack(step), 3000001);
    EXPECT_EQ(step, 0);
}

TEST_F(Characters, HealthBarHidesAfterDelayUnlessTargeted) {
    MonsterObj* actor = Enter(1);
    auto& raised = RecordEvents({GE_HPBAR_CREATE, GE_HPBAR_DESTORY});
    actor->Health->ShowHPBar(5);
    runtime.Step(1);
    actor->Health->ShowHPBar(5);
    actor->Health->OnRemoveHPBar(false);
    runtime.Step(4.5);
    EXPECT_THAT(raised, ElementsAre(GE_HPBAR_CREATE, GE_HPBAR_CREATE));
    runtime.Step(1);
    EXPECT_EQ(raised.size(), 3u);
    auto* player = Enter<PlayerObj>(2);
    CoreEntry::gActorMgr()->MainPlayer = player;
    player->m_CancelMonsterTargetDis = 18;
    player->SetTarget(actor);
    actor->Health->ShowHPBar(1);
    runtime.Step(2);
    EXPECT_EQ(raised.back(), GE_HPBAR_CREATE) << "the target keeps its bar";
}

TEST_F(Characters, CharactersAreFoundByIds) {
    ActorMgr& actors = *CoreEntry::gActorMgr();
    MonsterObj* first = Enter(5);
    MonsterObj* second = Enter(5);
    actors.AddActorObj(first);
    EXPECT_EQ(actors.GetAllMonsterActors().size(), 2u) << "each once";
    EXPECT_EQ(actors.GetActorByServerID(5), first);
    EXPECT_EQ(actors.GetMonsterActorByEntityID(second->EntityID), second);
    EXPECT_EQ(actors.GetActorByConfigID(1), first);
    EXPECT_EQ(actors.GetActorByConfigID(0), nullptr);
    EXPECT_TRUE(actors.RemoveActorByServerID(5));
    EXPECT_EQ(actors.GetActorByServerID(5), second);
    EXPECT_EQ(actors.GetPlayerActorByServerID(5), nullptr);
    runtime.DestroyNow(&second->Owner());
    EXPECT_THAT(actors.GetAllMonsterActors(), IsEmpty());
    EXPECT_FALSE(actors.RemoveActor(first));
}

TEST_F(Characters, IdsChangedByScriptsCanBeFound) {
    Enter(1);
    MonsterObj* actor = Enter(2);
    Enter(3);
    for (auto [id, value] : {std::pair("ServerID", 77), {"entityid", 78}, {"ConfigID", 79}})
        engine::TypeOf<Entity>().Find(id)->Write(static_cast<engine::Object*>(actor), engine::ToValue(value));
    ActorMgr& actors = *CoreEntry::gActorMgr();
    EXPECT_EQ(actors.GetActorByServerID(2), nullptr);
    EXPECT_EQ(actors.GetActorByServerID(77), actor);
    EXPECT_EQ(actors.GetActorByEntityID(78), actor);
    EXPECT_EQ(actors.GetActorByConfigID(79), actor);
    EXPECT_EQ(actors.GetAllMonsterActors()[1], actor) << "in his place";
}

TEST_F(Characters, DisplayLimitPrefersTeamAndGuild) {
    std::vector<OtherPlayer*> players;
    for (int64_t id : {1, 2, 3, 4}) players.push_back(Enter<OtherPlayer>(id));
    players[3]->mActorType = AT_MECHANICS;
    auto mate = engine::New<MsgData_sTeamRole>();
    mate->RoleID = 3;
    TeamData::Instance().Members = {mate};
    auto shown = [&] {
        std::string all;
        for (OtherPlayer* player : players) all += player->Visiable ? '+' : '-';
        return all;
    };
    SettingManager::Instance().SetActorDisplayNum(3);
    ActorDisplayMgr::Instance().Init();
    CoreEntry::gEventMgr()->TriggerEvent(GE_TEAM_INFO);
    EXPECT_EQ(shown(), "+-++") << "two besides the main player, his team first; carts are always there";
    GuildData& guild = GuildData::Instance();
    guild.GuildInfo = engine::New<MsgData_sQueryMyGuildInfo>();
    guild.GuildInfo->GuidId = 1;
    guild.MemberList = {engine::New<MsgData_sRespGuildMemsVo>()};
    guild.MemberList[0]->Gid = 2;
    CoreEntry::gEventMgr()->TriggerEvent(GE_GUILD_MEMBER_LIST);
    EXPECT_EQ(shown(), "-+++") << "then his guild, as soon as he knows who is in it";
    CoreEntry::SetbModelShow(false);
    EXPECT_EQ(shown(), "---+");
}

}  // namespace
}  // namespace QEND
