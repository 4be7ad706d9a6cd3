// Those whom the server announces: they come one after the other, stand there once, change, and go.
#include "actor/ActorBuffs.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/EntityMgr.h"
#include "actor/MonsterObj.h"
#include "actor/MorphMgr.h"
#include "actor/NpcMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "actor/SceneLoader.h"
#include "combat/Buff.h"
#include "combat/SkillMgr.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "data/DungeonMgr.h"
#include "data/EquipDataMgr.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "data/Tell.h"
#include "engine/behavior/BehaviorAgent.h"
#include "engine/physics/BoxCollider.h"
#include "engine/script/ScriptEnvironment.h"
#include "motion/ActorState.h"
#include "motion/DeathState.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/Activity.h"
#include "net/msg/Skill.h"
#include "res/GameObjPoolMgr.h"
#include "res/ObjectPoolManager.h"
#include "res/PackedContent.h"
#include "res/ResourceLoader.h"
#include "scene/CampObj.h"
#include "scene/CollectionObj.h"
#include "scene/DungeonMono.h"
#include "scene/MapMgr.h"
#include "scene/PortalObj.h"
#include "scene/SceneObjMgr.h"
#include "scene/StatueMgr.h"
#include "scene/StatueObj.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

class Inhabitants : public PackedContent {
protected:
    Inhabitants() {
        const char* body = R"({"children": [{"name": "E_back"}, {"name": "DM_R_Hand"}, {"name": "E_Root"}]})";
        Pack(
            {{"Lua/main.lua", R"(
                local function model(path) return {skl = path, size = 10000, type = 2, san_born = "", castShadow = ""} end
                ConfigData = {NpcConfig = {Model = {
                    [11] = model "Animation/body", [12] = model "Animation/other", [13] = model "Animation/none",
                    [14] = model "Animation/pet",
                    [21] = model "Animation/wing"}},
                    ConstsConfig = {Consts = {}, NameToValue = {}}}
                t_consts = {}
                t_monster = {[1] = {modelId = 11, scale = 2, name = "Wolf", level = 3, hpCount = 0, foot_pfx = "Effect/feet"},
                             [2] = {modelId = 13, scale = 1, name = "Ghost", level = 1, hpCount = 1, foot_pfx = ""}}
                t_npc = {[1] = {look = 11, scale = 1, name = "Smith", potrolId = ""},
                         [2] = {look = 11, scale = 1, name = "Guard", potrolId = "1,1#5,1#5"}}
                t_hero = {[1] = {model1 = 11, scale = 1, rarityHalo = ""},
                          [2] = {model1 = 14, scale = 2, rarityHalo = "Effect/feet"}}
                t_heroshengjie = {[102] = {model1 = 12}}
                t_playerinfo = {[1] = {dress = 2001, arm = 0}}
                t_equip = {[2001] = {vmesh1 = 11}, [2002] = {vmesh1 = 12}, [2003] = {vmesh1 = 13}}
                t_equipstarup = {[3] = {model1 = 11}}
                t_newwing = {[1001] = {modelID = 21}}
                t_collection = {[1] = {modelId = 12, scale = 1, name = "Herb"}}
                local function portal(level, realm)
                    return {modelId = 90, pfx = "Effect/feet", trigger_dist = 2, effect_high = 0, limitLv = level,
                            dianfengLv = realm, type = 1}
                end
                t_portal = {[1] = portal(1, 0), [2] = portal(40, 0), [3] = portal(1, 5), [4] = portal(1, 0)}
                t_portal[4].modelId = 0
                t_change = {[1] = {model_id = 11, scale = 1, scale_hb = 1}}
                t_buff = {[1] = {id = 1, name = "", buff_type = 0, mutex = 0}}
                t_statue = {[1] = {pox = 1, poy = 2, poz = 3, dir = 90, scale = 2},
                            [2] = {pox = 5, poy = 0, poz = 5, dir = 0, scale = 1}}
                t_trap = {[1] = {caster = "Effect/mine", model = "Effect/feet"}}
                t_map = {[7] = {type = 1}, [8] = {type = 31}}
              )"},
             {"Animation/body.template", body},
             {"Animation/other.template", body},
             {"Animation/wing.template", "{}"},
             {"Animation/pet.template",
              R"({"children": [{"name": "E_Root", "children": [{"name": "a"}, {"name": "b"}, {"name": "c"}, {"name": "d"}]}]})"},
             {"Animation/monster/mon012_xueren_pre.template", R"({"name": "snowman"})"},
             {"Animation/player/zhanshi/zhanshi_M_1_pre.template", R"({"name": "warrior"})"},
             {"Effect/feet.template", R"({"name": "feet"})"},
             {"Effect/common/fx_select.template", "{}"},
             {"Effect/mine.template", R"({"name": "mine"})"},
             {"Effect/scence/sf_effect/xianzhi_lv.template", R"({"name": "ours"})"},
             {"Effect/scence/sf_effect/xianzhi_hong.template", R"({"name": "theirs"})"}});
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        CoreEntry::SetgSkillMgr(CoreEntry::CoreRootObj()->AddComponent<SkillMgr>());
        MainRole::Instance().serverID = PlayerData::Instance().RoleID = own;
        manager = CoreEntry::gSceneObjMgr();
        for (int32_t model : {11, 12}) CoreEntry::gObjPoolMgr()->PushToPool(model, 10);
        Tell(GE_AFTER_LOADSCENE);
    }

    template <class T>
    static T Record(EnEntType kind, int64_t id, int32_t config = 1) {
        T record;
        record.ObjType = kind;
        record.Guid = id;
        if constexpr (requires { record.ConfigID; }) record.ConfigID = config;
        return record;
    }
    static MsgData_sSceneObjectEnterMonster Monster(int64_t id, int32_t config = 1) {
        auto monster = Record<MsgData_sSceneObjectEnterMonster>(EnEntType_Monster, id, config);
        monster.MaxHp = monster.CurHp = 10;
        return monster;
    }
    static MsgData_sSceneObjectEnterHuman Player(int64_t id, int32_t dress = 2001) {
        auto player = Record<MsgData_sSceneObjectEnterHuman>(EnEntType_Player, id);
        player.Prof = 1;
        player.Dress = dress;
        player.Speed = 4000;
        player.MaxHp = player.CurHp = 10;
        player.Wing = 1;
        return player;
    }
    // As the message does.
    template <class T>
    static void Announce(const T& record) {
        NetWriteBuffer out;
        record.pack(out);
        auto in = engine::New<NetReadBuffer>(out.Written());
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(in);
        Tell(GE_OBJ_ENTER_SCENE, parameter);
    }
    static void Leave(int64_t id, EnEntType kind) {
        auto leave = engine::New<MsgData_sSceneObjectLeaveNotify>();
        leave->ObjectID = static_cast<uint64_t>(id);
        leave->ObjectType = static_cast<int8_t>(kind);
        Tell(GE_OBJ_LEAVE_SCENE, EventParameter::Get(engine::Ptr<MsgData>(leave)));
    }
    static void Kill(int64_t id) {
        auto death = engine::New<MsgData_sObjDeadInfo>();
        death->ID = id;
        Tell(GE_SC_OBJ_DEAD, EventParameter::Get(engine::Ptr<MsgData>(death)));
    }
    static void Revive(int64_t id, double x = 0) {
        auto revive = engine::New<MsgData_sRevive>();
        revive->RoleID = id;
        revive->PosX = x;
        Tell(GE_SC_REVIVE, EventParameter::Get(engine::Ptr<MsgData>(revive)));
    }
    static void Change(int64_t id, int32_t look, int32_t value) {
        auto change = engine::New<MsgData_sPlayerShowChanged>();
        change->RoleID = id;
        change->Type = look;
        change->Value = value;
        Tell(GE_SC_PLAYER_SHOW_CHANGED, EventParameter::Get(engine::Ptr<MsgData>(change)));
    }
    static void AddBuff(int64_t target, int64_t id, int32_t life = 0) {
        auto buff = engine::New<MsgData_sAddBuffer>();
        buff->TargetID = target;
        buff->BufferInstanceID = id;
        buff->BufferTemplateID = 1;
        buff->Life = life;
        Tell(GE_SC_ADDBUFF, EventParameter::Get(engine::Ptr<MsgData>(buff)));
    }
    static std::vector<int64_t> BuffsOf(int64_t id) {
        std::vector<int64_t> buffs;
        for (const auto& buff : Find(id)->Buffs().List) buffs.push_back(buff->mBuffId);
        return buffs;
    }
    void Frames(int count, double step = 0.02) {
        while (count-- > 0) runtime.Step(step);
    }
    // Long enough for everybody who is announced, in a world whose models are loaded.
    void Settle() { Frames(20); }
    static std::vector<int64_t> Here() {
        std::vector<int64_t> ids;
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) ids.push_back(actor ? actor->ServerID : -1);
        return ids;
    }
    template <class T = ActorObj>
    static Ref<T> Find(int64_t id) {
        return dynamic_cast<T*>(CoreEntry::gActorMgr()->GetActorByServerID(id));
    }

    static constexpr int64_t own = 5;
    Ref<SceneObjMgr> manager;
};

TEST_F(Inhabitants, OneAFrame) {
    Frames(5);
    for (int64_t id : {21, 22, 23}) Announce(Monster(id));
    Frames(1, 0.1);
    EXPECT_THAT(Here(), IsEmpty()) << "the first look measures the time before";
    Frames(2);
    EXPECT_THAT(Here(), ElementsAre(21, 22));
    Frames(4, 0.1);
    EXPECT_THAT(Here(), ElementsAre(21, 22)) << "frames that take too long";
    Frames(3, 0.1);
    EXPECT_THAT(Here(), ElementsAre(21, 22, 23)) << "but nobody waits for ever";
    for (int64_t id : {24, 25, 26}) {
        auto monster = Monster(id);
        monster.PosX = id == 24 ? 90'000 : 1000;
        Announce(monster);
    }
    Frames(1, 0.1);
    EXPECT_THAT(Here(), ElementsAre(21, 22, 23, 25, 26)) << "as many as in short frames, the nearest first";

    auto wolf = Find<MonsterObj>(21);
    EXPECT_EQ(wolf->mBaseAttr->Name, "Wolf");
    EXPECT_EQ(wolf->GetTransform().LocalScale().x, 2);
    EXPECT_EQ(wolf->curHp(), 10);
    EXPECT_TRUE(wolf->GetTransform().FindChild("feet(Clone)"));
}

TEST_F(Inhabitants, WhoIsGoneDoesNotCome) {
    const std::function<void()> ends[] = {
        [] { Leave(21, EnEntType_Monster); },
        [] { Kill(21); },
        [] {
            auto gone = engine::New<MsgData_sSceneObjectDISAPPEA>();
            gone->ObjectID = {21};
            Tell(GE_OBJ_Disapper, EventParameter::Get(engine::Ptr<MsgData>(gone)));
        },
        [] { Tell(GE_OBJ_CLEAR); },
        [] {
            Tell(GE_BEGIN_LOADSCENE);
            Tell(GE_AFTER_LOADSCENE);
        },
    };
    for (size_t i = 0; i < std::size(ends); ++i) {
        for (bool loading : {false, true}) {  // in the queue, and while its model loads
            CoreEntry::gObjPoolMgr()->ReleaseObjectPool();
            CoreEntry::gResLoader()->ClearPrefabs();
            loads->Clear();
            Announce(Monster(21));
            if (loading) StepUntil([&] { return manager->GetCacheNumber(EnEntType_Monster) == 0; });
            ASSERT_THAT(Here(), IsEmpty());
            ends[i]();
            Announce(Monster(22));
            StepUntil([&] { return Find(22); });
            EXPECT_THAT(Here(), ElementsAre(22)) << "case " << i << ", loading: " << loading;
            Tell(GE_OBJ_CLEAR);
        }
    }
}

TEST_F(Inhabitants, EverybodyStandsThereOnce) {
    auto npc = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 31);
    auto guard = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33);
    pet.Owner = 34;
    pet.Job = 1;
    auto herb = Record<MsgData_sSceneObjectEnterCollection>(EnEntType_GatherObj, 35);
    auto portal = Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 36);
    auto trap = Record<MsgData_sSceneObjectEnterTrap>(EnEntType_Trap, 37);
    auto all = [&] {
        Announce(Monster(21));
        Announce(npc);
        Announce(guard);
        Announce(pet);
        Announce(Player(34));
        Announce(herb);
        Announce(portal);
        Announce(trap);
    };
    auto placed = CoreEntry::gEntityMgr();
    auto check = [&](const char* when) {
        Settle();
        auto here = Here();
        std::ranges::sort(here);
        EXPECT_THAT(here, ElementsAre(21, 31, 32, 33, 34)) << when;
        EXPECT_THAT(placed->GetAllEntities(), SizeIs(3)) << when;
        EXPECT_EQ(Find<PetObj>(33)->m_MasterActor, Find(34)) << when;
    };
    all();
    all();
    check("announced twice");
    Ref<ActorObj> wolf = Find(21);
    auto hurt = Monster(21);
    hurt.CurHp = 4;
    hurt.PosX = 3000;
    Announce(hurt);
    all();
    check("announced again");
    EXPECT_TRUE(wolf) << "and nobody was made anew";
    Tell(GE_OBJ_CLEAR);
    EXPECT_THAT(Here(), IsEmpty());
    EXPECT_THAT(placed->GetAllEntities(), IsEmpty());
    all();
    check("after a reconnection");

    // One who goes his rounds by himself is not taken away.
    for (auto [id, kind] : {std::pair(31, EnEntType_NPC),
                            {32, EnEntType_NPC},
                            {33, EnEntType_Pet},
                            {34, EnEntType_Player},
                            {21, EnEntType_Monster},
                            {35, EnEntType_GatherObj},
                            {36, EnEntType_StaticObj},
                            {37, EnEntType_Trap}})
        Leave(id, kind);
    EXPECT_THAT(Here(), ElementsAre(32));
    EXPECT_THAT(placed->GetAllEntities(), IsEmpty());
}

TEST_F(Inhabitants, ANewBeginningInAnOldBody) {
    Announce(Monster(21));
    Settle();
    Ref<SceneObject> body = &Find(21)->Owner();
    Find(21)->Outfit().ChangeWing(21);
    SceneObject* mark = CoreEntry::gSkillMgr()->GetSelectTag(true);
    ASSERT_TRUE(mark);
    mark->GetTransform().SetParent(&body->GetTransform());
    Leave(21, EnEntType_Monster);
    EXPECT_FALSE(mark->GetTransform().Parent());
    EXPECT_FALSE(body->ActiveInHierarchy());
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33);
    pet.Job = 1;
    Announce(pet);
    Settle();
    EXPECT_EQ(&Find<PetObj>(33)->Owner(), body.Get());
    EXPECT_THAT(body->GetComponents<ActorObj>(), SizeIs(1));
    EXPECT_FALSE(body->GetTransform().FindChild("feet(Clone)"));
    EXPECT_FALSE(Find(33)->Outfit().HasWing());
    EXPECT_EQ(body->GetTransform().LocalScale().x, 1);
}

TEST_F(Inhabitants, PetsWearOneHalo) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    CoreEntry::gObjPoolMgr()->PushToPool(14, 10);
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33, 2);
    pet.Job = 1;
    pet.Owner = own;
    for (int stay = 0; stay < 2; ++stay) {
        Announce(pet);
        Settle();
        ASSERT_TRUE(Find(33));
        auto halos = Find(33)->GetTransform().FindChild("E_Root")->Owner().Children();
        ASSERT_THAT(halos, SizeIs(1));
        EXPECT_EQ(halos[0]->Name(), "feet(Clone)");
        EXPECT_TRUE(Find(33)->m_actorAI && Find(33)->m_actorAI->Enabled()) << "nobody thinks for it in stay " << stay;
        Leave(33, EnEntType_Pet);
    }
}

TEST_F(Inhabitants, WhatIsMissing) {
    Problems();
    Announce(Monster(21, 2));
    Announce(Monster(22, 9));
    Announce(Monster(23));
    StepUntil([&] { return Find(23) && Find(21); });
    EXPECT_EQ(Find(21)->Owner().Name(), "snowman(Clone)");
    EXPECT_EQ(Find(21)->mActorType, AT_BOSS);
    EXPECT_FALSE(Find(22));
    EXPECT_THAT(Problems(), testing::AllOf(testing::Contains(HasSubstr("model 13")).Times(1),
                                           testing::Contains(HasSubstr("t_monster has no row 9")).Times(1)));
}

TEST_F(Inhabitants, OnlySoManyPlayers) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    for (int64_t id = 41; id <= 47; ++id) Announce(Player(id));
    Announce(Player(47));
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("guid:47")));
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 42, 43, 44, 45));
    manager->UpdateObjMove(46, 4000, 5000, 0);
    Change(46, MODEL_CHANGE_DRESS, 2002);
    Leave(47, EnEntType_Player);
    Leave(42, EnEntType_Player);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 43, 44, 45, 46));
    EXPECT_EQ(Find(46)->GetPosition(), (Vec3{4, 0, 5}));
    EXPECT_EQ(Find(46)->resid, 12) << "he has changed his clothes while he waited";
}

TEST_F(Inhabitants, RoomForTheOwnTeam) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    for (int64_t id = 41; id <= 47; ++id) Announce(Player(id));
    // The server tells of the team after its members.
    auto mate = engine::New<MsgData_sTeamRole>();
    mate->RoleID = 47;
    TeamData::Instance().TeamID = 1;
    TeamData::Instance().Members = {mate};
    Tell(GE_TEAM_INFO);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 42, 43, 44, 45, 47));
}

TEST_F(Inhabitants, BuffsFindTheirBearer) {
    AddBuff(21, 1);
    Announce(Monster(21));
    AddBuff(21, 2);
    AddBuff(21, 3);
    auto ended = engine::New<MsgData_sDelBuffer>();
    ended->TargetID = 21;
    ended->BufferInstanceID = 3;
    Tell(GE_SC_DELBUFF, EventParameter::Get(engine::Ptr<MsgData>(ended)));
    AddBuff(22, 4);
    Announce(Monster(22));
    Leave(22, EnEntType_Monster);
    Announce(Monster(22));
    Settle();
    EXPECT_THAT(BuffsOf(21), ElementsAre(1, 2));
    EXPECT_THAT(BuffsOf(22), IsEmpty()) << "that was his life before";

    // And they stay with him in another body.
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    PlayerData::Instance().SetJob(1);
    PlayerData::Instance().BaseAttr->Dress = 2002;
    Announce(Player(41));
    Settle();
    for (int64_t id : {int64_t{41}, own}) {
        AddBuff(id, id, 5000);
        Frames(50);
        Change(id, MODEL_CHANGE_DRESS, 2002);
        Settle();
        EXPECT_EQ(Find(id)->resid, 12);
        ASSERT_THAT(BuffsOf(id), ElementsAre(id));
        EXPECT_LT(Find(id)->Buffs().List[0]->BuffLife, 4000) << "its time does not begin anew";
    }
}

TEST_F(Inhabitants, OtherClothes) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    Announce(Player(41));
    Settle();
    Ref<OtherPlayer> player = Find<OtherPlayer>(41);
    StepUntil([&] { return player->Outfit().HasWing(); });
    CoreEntry::gActorMgr()->MainPlayer->SelectTarget(player.Get());

    Change(41, MODEL_CHANGE_DRESS, 2003);  // a model that cannot be had
    std::vector<std::string> problems;
    StepUntil([&] {
        if (problems.empty()) problems = Problems();
        return !problems.empty();
    });
    EXPECT_EQ(Find(41), player);
    EXPECT_EQ(player->resid, 11);

    player->SetPosition(Vec3{3, 0, 4});
    player->mBaseAttr->SetCurHP(7);
    Change(41, MODEL_CHANGE_DRESS, 2002);
    Settle();
    Ref<ActorObj> changed = Find(41);
    EXPECT_EQ(changed->resid, 12);
    EXPECT_EQ(changed->GetPosition(), (Vec3{3, 0, 4}));
    EXPECT_EQ(changed->curHp(), 7);
    StepUntil([&] { return changed->Outfit().HasWing(); });
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->m_SelectTargetObject, changed);
    EXPECT_THAT(Here(), ElementsAre(own, 41));

    // The main player's body changes at once, and stays when there is no other. Who is with him or after him follows.
    PlayerData& data = PlayerData::Instance();
    data.SetJob(1);
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 31);
    pet.Owner = own;
    pet.Job = 1;
    Announce(pet);
    Settle();
    changed->m_SelectTargetObject = CoreEntry::gActorMgr()->MainPlayer;
    for (auto [dress, model] : {std::pair(2002, 12), {2003, 12}}) {
        data.BaseAttr->Dress = dress;
        Change(own, MODEL_CHANGE_DRESS, dress);
        ASSERT_TRUE(CoreEntry::gActorMgr()->MainPlayer);
        EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, model);
        EXPECT_THAT(CoreEntry::gActorMgr()->GetAllPlayerActors(), SizeIs(2));
        EXPECT_EQ(Find<PetObj>(31)->m_MasterActor, CoreEntry::gActorMgr()->MainPlayer);
        EXPECT_EQ(changed->m_SelectTargetObject, CoreEntry::gActorMgr()->MainPlayer);
    }
    // The star that he shows may be told later than that his looks have changed.
    MsgData_sEquipPosStarSelect selected;
    selected.star = 3;
    EquipDataMgr::Instance().onEquipStarSelect(selected);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, 11);
}

TEST_F(Inhabitants, DeathAndReturn) {
    Announce(Monster(21));
    Settle();
    Ref<ActorObj> first = Find(21);
    Find(21)->ChangeState(AS_STONE);
    Kill(21);
    Leave(21, EnEntType_Monster);
    EXPECT_TRUE(first->IsDeath());
    EXPECT_EQ(Find(21), first) << "its body stays until its death is over";
    Announce(Monster(21));
    Settle();
    EXPECT_NE(Find(21), first);
    EXPECT_FALSE(Find(21)->IsDeath());
    first->GetComponent<DeathState>()->DeathEnd();
    Frames(2);
    EXPECT_THAT(Here(), ElementsAre(21));
    EXPECT_FALSE(Find(21)->IsDeath());

    Kill(50);  // of somebody who comes later, and has risen by then
    Announce(Monster(50));
    Settle();
    EXPECT_FALSE(Find(50)->IsDeath());
}

TEST_F(Inhabitants, WhatHappensToThoseOnTheirWay) {
    for (int64_t id : {41, 42}) {
        Announce(Player(id));
        Kill(id);
    }
    int deaths = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_DEATH, [&](GameEvent, EventParameter*) { ++deaths; });
    Revive(42, 3);
    auto hurt = Player(43);
    hurt.CurHp = 0;
    Announce(hurt);
    Revive(43);
    Announce(Record<MsgData_sSceneObjectEnterCollection>(EnEntType_GatherObj, 35));
    auto owner = EventParameter::Get(static_cast<int32_t>(CollectionType::ENEMY));
    owner->longParameter = 35;
    Tell(GE_COLLECTION_UPDATE, owner);
    Settle();
    EXPECT_TRUE(Find(41) && Find(41)->IsDeath());
    EXPECT_EQ(deaths, 1);
    ASSERT_TRUE(Find(42) && Find(43));
    EXPECT_FALSE(Find(42)->IsDeath());
    EXPECT_NEAR(Find(42)->GetPosition().x, 3, 0.001f);
    EXPECT_FALSE(Find(43)->IsDeath());
    auto* herb = dynamic_cast<CollectionObj*>(CoreEntry::gEntityMgr()->GetCollectionByServerID(35));
    ASSERT_TRUE(herb);
    EXPECT_EQ(herb->Type(), CollectionType::ENEMY);
    Revive(41);
    EXPECT_FALSE(Find(41)->IsDeath());
    Change(41, MODEL_CHANGE_DRESS, 2002);
    Settle();
    EXPECT_EQ(Find(41)->resid, 12);
    EXPECT_FALSE(Find(41)->IsDeath());
}

TEST_F(Inhabitants, ClothesUnderAnotherShape) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    PlayerData& data = PlayerData::Instance();
    data.SetJob(1);
    data.BaseAttr->Dress = 2001;
    auto shapes = CoreEntry::gMorphMgr();
    Tell(GE_AFTER_LOADSCENE);
    shapes->DoMorphing(own, 1);
    const int32_t shape = CoreEntry::gActorMgr()->MainPlayer->resid;
    data.BaseAttr->Dress = 2002;
    Change(own, MODEL_CHANGE_DRESS, 2002);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, shape);
    shapes->DoMorphingFinish(own);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, 12);

    // A copy of a player wears what one says, too.
    auto copy = Record<MsgData_sSceneObjectEnterVirtualPlayer>(EntType_VirtualPlayer, 51);
    copy.Job = 1;
    copy.Dress = 2001;
    copy.HP = 10;
    Announce(copy);
    Settle();
    Change(51, MODEL_CHANGE_DRESS, 2002);
    Settle();
    ASSERT_TRUE(Find(51));
    EXPECT_EQ(Find(51)->resid, 12);
    EXPECT_EQ(Find(51)->mActorType, AT_PVP_PLAYER);
}

TEST_F(Inhabitants, ShapesOfOthers) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    auto shapes = CoreEntry::gMorphMgr();
    Announce(Player(41, 2002));
    Settle();
    shapes->DoMorphing(41, 1);
    Settle();
    ASSERT_EQ(Find(41)->resid, 11);
    // Nobody tells of the end while he is out of sight.
    Leave(41, EnEntType_Player);
    Announce(Player(41, 2002));
    Settle();
    EXPECT_EQ(Find(41)->resid, 12);
    StepUntil([&] { return Find(41)->Outfit().HasWing(); });

    // Who hides does so in other clothes, too.
    Find(41)->OnStealthState(true, false);
    Change(41, MODEL_CHANGE_DRESS, 2001);
    Settle();
    EXPECT_EQ(Find(41)->resid, 11);
    EXPECT_TRUE(Find(41)->m_bStealthState);

    // It may begin while he still has to wait.
    for (int64_t id : {42, 43, 44, 45, 46}) Announce(Player(id, 2002));
    Settle();
    ASSERT_FALSE(Find(46));
    shapes->DoMorphing(46, 1);
    Leave(42, EnEntType_Player);
    Settle();
    ASSERT_TRUE(Find(46));
    EXPECT_EQ(Find(46)->resid, 11);

    // And he may dress while his body is loading.
    Leave(43, EnEntType_Player);
    CoreEntry::gObjPoolMgr()->ReleaseObjectPool();
    Announce(Player(47));
    StepUntil([&] { return manager->GetCacheNumber(EnEntType_Player) == 0; });
    Change(47, MODEL_CHANGE_DRESS, 2002);
    StepUntil([&] { return Find(47) && Find(47)->resid == 12; });
}

TEST_F(Inhabitants, AskedForTwice) {
    auto pet = engine::New<MsgData_sSceneObjectEnterPet>(Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 31, 2));
    pet->Job = 1;
    for (int i = 0; i < 2; ++i) CoreEntry::gSceneLoader()->LoadPetAsync(pet);
    ASSERT_FALSE(Find(31)) << "its model is still loading";
    StepUntil([&] { return Find(31); });
    Settle();
    EXPECT_THAT(Here(), ElementsAre(31));
}

TEST_F(Inhabitants, WhoWalksMeanwhile) {
    auto walk = [](int64_t id, int32_t x) {
        auto move = engine::New<MsgData_sOtherMoveTo>();
        move->RoleID = id;
        move->DestX = x;
        Tell(GE_OTHER_MOVE_TO, EventParameter::Get(engine::Ptr<MsgData>(move)));
    };
    for (int64_t id : {41, 42}) {
        Announce(Player(id));
        walk(id, 3000);
    }
    manager->UpdateObjMove(42, 1000, 0, 0);
    Frames(100);
    EXPECT_NEAR(Find(41)->GetPosition().x, 3, 0.01f);
    EXPECT_NEAR(Find(42)->GetPosition().x, 1, 0.01f) << "he has stopped there before he came";
}

// In a dungeon they come with its beginning, as they are by then.
TEST_F(Inhabitants, WhoWaitsForADungeon) {
    MapMgr& maps = MapMgr::Instance();
    auto waiting = [] {
        std::vector<int64_t> ids;
        for (const auto& monster : DungeonMgr::Instance().monsterList) ids.push_back(monster ? monster->Guid : 0);
        return ids;
    };
    auto arrive = [&](int32_t map) {
        maps.EnterMapId = map;
        Tell(GE_BEGIN_LOADSCENE);
        CoreEntry::Switches().gCurrentMapDesc = ConfigManager::Instance().Map().GetMapConfig(map);
        maps.Arrive();
        Tell(GE_AFTER_LOADSCENE);
    };
    auto leaveFor = [&](int32_t map) {
        auto entry = engine::New<MsgData_sEnterScene>();
        entry->MapID = map;
        Tell(GE_SC_ENTER_SCENE, EventParameter::Get(engine::Ptr<MsgData>(entry)));
    };
    maps.Init();
    leaveFor(8);
    Announce(Monster(20));  // he is told of the first one on his way there
    arrive(8);
    for (int64_t id : {21, 22, 23, 24, 25}) Announce(Monster(id));
    Settle();
    EXPECT_THAT(Here(), IsEmpty());
    EXPECT_THAT(waiting(), ElementsAre(20, 21, 22, 23, 24, 25));

    Leave(21, EnEntType_Monster);
    Kill(22);
    auto gone = engine::New<MsgData_sSceneObjectDISAPPEA>();
    gone->ObjectID = {23};
    Tell(GE_OBJ_Disapper, EventParameter::Get(engine::Ptr<MsgData>(gone)));
    auto move = engine::New<MsgData_sMonsterMoveTo>();
    move->RoleID = 24;
    move->DestX = 3000;
    Tell(GE_MONSTER_MOVE_TO, EventParameter::Get(engine::Ptr<MsgData>(move)));
    DungeonMgr::Instance().monsterList[0] = nullptr;  // a script has let that one in
    Leave(99, EnEntType_Monster);
    EXPECT_THAT(waiting(), ElementsAre(0, 24, 25));
    auto* dungeon = runtime.Create()->AddComponent<DungeonMono>();
    dungeon->delTime = -1;
    dungeon->LoadMonsterLate();
    Settle();
    EXPECT_THAT(Here(), UnorderedElementsAre(24, 25));
    EXPECT_NEAR(Find(24)->GetPosition().x, 3, 0.01f);

    // The server shows everybody anew.
    dungeon->bStart = false;
    Announce(Monster(26));
    Tell(GE_OBJ_CLEAR);
    EXPECT_THAT(waiting(), IsEmpty());
    // In an ordinary map they do not wait, however early they are told of.
    leaveFor(7);
    Announce(Monster(27));
    arrive(7);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(27));
}

TEST_F(Inhabitants, GroundOfSomebody) {
    auto told = [](GameEvent event, int64_t id, int32_t whose) {
        auto parameter = EventParameter::Get(whose);
        parameter->longParameter = id;
        parameter->intParameter1 = 2000;
        parameter->floatParameter = 3;
        Tell(event, parameter);
    };
    auto placed = CoreEntry::gEntityMgr();
    told(GE_CAMP_ENER, 61, static_cast<int32_t>(CampType::NEUTRAL));
    told(GE_CAMP_ENER, 61, static_cast<int32_t>(CampType::NEUTRAL));
    ASSERT_THAT(placed->GetAllCamps(), SizeIs(1));
    auto* camp = dynamic_cast<CampObj*>(placed->GetCampByServerID(61));
    EXPECT_EQ(camp->GetPosition(), (Vec3{2, 0, 0}));
    EXPECT_EQ(camp->EffectSize, (Vec3{3, 3, 3}));
    const std::pair<CampType, std::string> marks[] = {{CampType::ENEMY, "theirs(Clone)"},
                                                      {CampType::NEUTRAL, ""},
                                                      {CampType::ME, "ours(Clone)"},
                                                      {CampType::FRIEND, "ours(Clone)"}};
    for (const auto& [whose, mark] : marks) {
        told(GE_CAMP_UPDATE, 61, static_cast<int32_t>(whose));
        auto effect = camp->CampEffect();
        EXPECT_EQ(effect ? effect->Name() : "", mark);
        if (effect) {
            EXPECT_EQ(effect->GetTransform().LocalScale(), (Vec3{3, 3, 1}));
        }
    }
    told(GE_CAMP_LEAVE, 61, 0);
    told(GE_CAMP_LEAVE, 61, 0);
    EXPECT_THAT(placed->GetAllCamps(), IsEmpty());
}

TEST_F(Inhabitants, PortalsAreNotForEverybody) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    player->SetPosition(Vec3{50, 0, 50});
    auto* body = player->Owner().AddComponent<engine::BoxCollider>();
    for (int32_t config : {1, 2, 3})
        Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 70 + config, config));
    Announce(Monster(21));
    Settle();
    PlayerData::Instance().BaseAttr->SetLevel(39);
    auto enter = [&](int32_t config, engine::Collider& who) {
        Problems();
        Entity* portal = CoreEntry::gEntityMgr()->GetPortalByServerID(70 + config);
        portal->OnTriggerEnter(who);
        auto lines = Problems();
        std::erase_if(lines, [](const std::string& line) { return line.find("客户端主动判断") == line.npos; });
        return lines;
    };
    EXPECT_THAT(enter(1, *body), IsEmpty());
    EXPECT_THAT(enter(2, *body), ElementsAre(HasSubstr("97")));
    EXPECT_THAT(enter(3, *body), ElementsAre(HasSubstr("104")));
    EXPECT_THAT(enter(2, *Find(21)->Owner().AddComponent<engine::BoxCollider>()), IsEmpty()) << "a monster";

    // One that opens around him has no effect until he has left it.
    Leave(72, EnEntType_StaticObj);
    player->SetPosition(Vec3{1, 0, 0});
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 72, 2));
    Settle();
    EXPECT_THAT(enter(2, *body), IsEmpty());
    CoreEntry::gEntityMgr()->GetPortalByServerID(72)->OnTriggerExit(*body);
    EXPECT_THAT(enter(2, *body), SizeIs(1));

    // Somebody from elsewhere was there before it: he has come to go through.
    Leave(72, EnEntType_StaticObj);
    MapMgr::Instance().PlayerInitPos = {50, 50};
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 72, 2));
    Settle();
    EXPECT_THAT(enter(2, *body), SizeIs(1));
    MapMgr::Instance().PlayerInitPos = {};
}

TEST_F(Inhabitants, APortalWithoutAModelIsItsEffect) {
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 74, 4));
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 75, 9));
    Settle();
    EXPECT_THAT(CoreEntry::gEntityMgr()->GetAllPortals(), SizeIs(1));
    auto* portal = dynamic_cast<PortalObj*>(CoreEntry::gEntityMgr()->GetPortalByServerID(74));
    ASSERT_TRUE(portal);
    EXPECT_TRUE(portal->EffectObj());
}

TEST_F(Inhabitants, StatuesStandOnce) {
    StatueMgr& statues = StatueMgr::Instance();
    auto tell = [&](int32_t type, int32_t dress) {
        auto hero = engine::New<MsgData_sSceneStatueData>();
        hero->Type = type;
        hero->RoleId = 80 + type;
        hero->Name = "Hero";
        hero->Prof = 1;
        hero->Dress = dress;
        statues.SetMsgData(hero);
    };
    auto loader = CoreEntry::gSceneLoader();
    tell(1, 2001);
    tell(2, 2003);  // a model that cannot be had
    SceneObject* body = loader->LoadStatueGameObject(statues.GetStatueData(1));
    ASSERT_TRUE(body);
    auto* statue = body->GetComponent<StatueObj>();
    EXPECT_EQ(statue->GetPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(statue->GetTransform().LocalScale().x, 2);
    EXPECT_EQ(statue->mBaseAttr->Name, "Hero");
    EXPECT_FALSE(Find(81)) << "nobody fights a stone";
    for (int pass = 0; pass < 3; ++pass) loader->LoadStatue();
    EXPECT_EQ(statues.GetStatueCount(), 1) << "however often the other one is missing";
}

TEST_F(Inhabitants, Rounds) {
    NpcMgr& rounds = NpcMgr::Instance();
    rounds.GetConfigPathData("1,2#3,4#5", 2);
    rounds.InitMovePath(2);
    EXPECT_EQ(rounds.GetMovePath(2), (Vec3{1, 0, 2}));
    EXPECT_EQ(rounds.GetMovePath(2), (Vec3{3, 0, 4}));
    EXPECT_EQ(rounds.GetMovePath(2), Vec3()) << "a number alone is no point";
    rounds.AddQueneMovePath(2);
    EXPECT_EQ(rounds.GetMovePath(2), (Vec3{1, 0, 2})) << "the next lap";
    rounds.GetConfigPathData("7,7", 2);
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("不要重复添加")));
    rounds.Clear();

    AddActorTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    scripts.Run(R"(local rounds = Native.QEND.NpcMgr.Instance
                   assert(rounds:isAutoMove(2) and not rounds:isAutoMove(1) and not rounds:IsHaveNpc(2)))");

    // Who has died or was taken away comes again.
    auto guard = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
    for (int64_t next : {32, 33, 33}) {
        guard.Guid = next;
        Announce(guard);
        Settle();
        ASSERT_TRUE(Find(next)) << next;
        EXPECT_FALSE(Find(next)->IsDeath());
        EXPECT_TRUE(rounds.IsHaveNpc(2));
        Kill(next);
        EXPECT_FALSE(rounds.IsHaveNpc(2));
    }
}

}  // namespace
}  // namespace QEND
