// A small world in which the server announces people, monsters and things.
#pragma once

#include "actor/ActorBuffs.h"
#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "actor/SceneLoader.h"
#include "combat/Buff.h"
#include "combat/SkillMgr.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/Skill.h"
#include "res/PackedContent.h"
#include "scene/MapMgr.h"
#include "scene/SceneObjMgr.h"

namespace QEND {

// Builds a tiny game world out of packed text and plays the server in it. The constructor packs
// Lua tables and templates, installs the pool and skill managers, gives the player his id and
// reports a loaded scene. After that a test fills in a record, raises the event that stands for a
// server message, and steps the runtime until the managers have acted on it. Here and Find then
// look into the actor manager for who has appeared. The state lies in the game's singletons, so
// the helpers are static except Frames and Settle, which step the runtime.
class Inhabitants : public PackedContent {
protected:
    Inhabitants() {
        // Models 11 and 12 share this tree, so a character who changes from one to the other keeps
        // the same nodes, such as E_back, under which a test looks for a wing left behind.
        const char* body = R"({"children": [{"name": "E_back"}, {"name": "DM_R_Hand"}, {"name": "E_Root"}]})";
        // The rows form chains that the tests follow: clothes 2001 lead through t_equip to model
        // 11 and 2002 to model 12, so resid tells what a player wears. Model 13 names a template
        // that isn't packed, so it can't be loaded from here. Monster 2 uses it.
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
             {"Animation/wing.template",
              R"({"components": [{"class": "ClipPlayer", "clips": ["Animation/stand.clip"]}]})",
              {"Animation/stand.clip"}},
             {"Animation/stand.clip", R"({"length": 1, "wrap": "Loop"})"},
             {"Animation/pet.template",
              R"({"children": [{"name": "E_Root", "children": [{"name": "a"}, {"name": "b"}, {"name": "c"}, {"name": "d"}]}]})"},
             {"Animation/monster/mon012_xueren_pre.template", R"({"name": "snowman"})"},
             {"Animation/player/zhanshi/zhanshi_M_1_pre.template", R"({"name": "warrior"})"},
             {"Effect/feet.template", R"({"name": "feet"})"},
             {"Effect/common/fx_select.template", "{}"},
             {"Effect/mine.template", R"({"name": "mine"})"},
             {"Effect/skill/buff/fx_buff_fuhuo.template", R"({"name": "light"})"},
             {"Effect/scence/sf_effect/xianzhi_lv.template", R"({"name": "ours"})"},
             {"Effect/scence/sf_effect/xianzhi_hong.template", R"({"name": "theirs"})"}});
        // The pool must be installed before PushToPool below, which reaches it through
        // gObjPoolMgr.
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        CoreEntry::SetgSkillMgr(CoreEntry::CoreRootObj()->AddComponent<SkillMgr>());
        // Both ids must agree: messages that carry the id 5 then concern the player himself and
        // not a guest.
        MainRole::Instance().serverID = PlayerData::Instance().RoleID = own;
        manager = CoreEntry::gSceneObjMgr();
        // Bodies for models 11 and 12 lie ready, so characters appear without a load. A test about
        // loading has to empty the pool and the prefabs first.
        for (int32_t model : {11, 12}) CoreEntry::gObjPoolMgr()->PushToPool(model, 10);
        RaiseEvent(GE_AFTER_LOADSCENE);
    }

    template <class T>
    static T Record(EnEntType kind, int64_t id, int32_t config = 1) {
        T record;
        record.ObjType = kind;
        record.Guid = id;
        // Not all record types have a ConfigID. The check is made at compile time, so one helper
        // serves both sorts, and for those without it the config argument has no effect.
        if constexpr (requires { record.ConfigID; }) record.ConfigID = config;
        return record;
    }
    // Config 1 is the wolf with model 11, config 2 the ghost whose model 13 is missing. The health
    // of 10 comes from the record, as the table holds none.
    static MsgData_sSceneObjectEnterMonster Monster(int64_t id, int32_t config = 1) {
        auto monster = Record<MsgData_sSceneObjectEnterMonster>(EnEntType_Monster, id, config);
        monster.MaxHp = monster.CurHp = 10;
        return monster;
    }
    // The profession 1 has a row in t_playerinfo; a test that sets another one gets a player whom
    // the tables don't know.
    static MsgData_sSceneObjectEnterHuman Player(int64_t id, int32_t dress = 2001) {
        auto player = Record<MsgData_sSceneObjectEnterHuman>(EnEntType_Player, id);
        player.Prof = 1;
        player.Dress = dress;
        player.Speed = 4000;
        player.MaxHp = player.CurHp = 10;
        player.Wing = 1;
        return player;
    }
    // Announces a character or a thing, as the server's message does.
    template <class T>
    static void Announce(const T& record) {
        // The record goes through its bytes, as it would over the network. A test may therefore
        // alter the same record afterwards and announce it again without touching the first
        // message.
        NetWriteBuffer out;
        record.pack(out);
        auto in = engine::New<NetReadBuffer>(out.Written());
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(in);
        RaiseEvent(GE_OBJ_ENTER_SCENE, parameter);
    }
    static void Leave(int64_t id, EnEntType kind) {
        auto leave = engine::New<MsgData_sSceneObjectLeaveNotify>();
        leave->ObjectID = static_cast<uint64_t>(id);
        leave->ObjectType = static_cast<int8_t>(kind);
        RaiseEvent(GE_OBJ_LEAVE_SCENE, EventParameter::Get(engine::Ptr<MsgData>(leave)));
    }
    static void Kill(int64_t id) {
        auto death = engine::New<MsgData_sObjDeadInfo>();
        death->ID = id;
        RaiseEvent(GE_SC_OBJ_DEAD, EventParameter::Get(engine::Ptr<MsgData>(death)));
    }
    // The place is given in whole units, while announcements count in thousandths: 3 here is the
    // same x as PosX = 3000 there. With the default of 0 the message names no place, and the
    // character stays where he is.
    static void Revive(int64_t id, double x = 0) {
        auto revive = engine::New<MsgData_sRevive>();
        revive->RoleID = id;
        revive->PosX = x;
        RaiseEvent(GE_SC_REVIVE, EventParameter::Get(engine::Ptr<MsgData>(revive)));
    }
    static void Change(int64_t id, int32_t look, int32_t value) {
        auto change = engine::New<MsgData_sPlayerShowChanged>();
        change->RoleID = id;
        change->Type = look;
        change->Value = value;
        RaiseEvent(GE_SC_PLAYER_SHOW_CHANGED, EventParameter::Get(engine::Ptr<MsgData>(change)));
    }
    // The id tells one buff from another on the same target and is what BuffsOf returns. The
    // template is 1 throughout, the one row of t_buff.
    static void AddBuff(int64_t target, int64_t id, int32_t life = 0) {
        auto buff = engine::New<MsgData_sAddBuffer>();
        buff->TargetID = target;
        buff->BufferInstanceID = id;
        buff->BufferTemplateID = 1;
        buff->Life = life;
        RaiseEvent(GE_SC_ADDBUFF, EventParameter::Get(engine::Ptr<MsgData>(buff)));
    }
    static void State(int64_t id, UnitBit state, bool set) {
        auto change = engine::New<MsgData_sStateChanged>();
        change->RoleID = id;
        change->State = state;
        change->IsSet = set;
        RaiseEvent(GE_STATE_CHANGED, *change);
    }
    // The character must have appeared already, because the result of Find is used without a
    // check. Call Settle first.
    static std::vector<int64_t> BuffsOf(int64_t id) {
        std::vector<int64_t> buffs;
        for (const auto& buff : Find(id)->Buffs().List) buffs.push_back(buff->mBuffId);
        return buffs;
    }
    // The default step makes 50 frames one second, so Settle lasts 0.4 seconds. Longer steps
    // imitate a slow machine. A count of 0 runs nothing.
    void Frames(int count, double step = 0.02) {
        while (count-- > 0) runtime.Step(step);
    }
    // Sends the player to another map, as the server's message does. Needs MapMgr::Init.
    static void LeaveFor(int32_t map) {
        auto entry = engine::New<MsgData_sEnterScene>();
        entry->MapID = map;
        RaiseEvent(GE_SC_ENTER_SCENE, EventParameter::Get(engine::Ptr<MsgData>(entry)));
    }
    // Completes what LeaveFor began. The old actors go between the two scene events, and the
    // player's new body is made before GE_AFTER_LOADSCENE, so listeners to that event already find
    // him.
    static void ArriveIn(int32_t map) {
        MapMgr& maps = MapMgr::Instance();
        maps.EnterMapId = map;
        RaiseEvent(GE_BEGIN_LOADSCENE);
        CoreEntry::gActorMgr()->ClearActor();
        CoreEntry::Switches().gCurrentMapDesc = ConfigManager::Instance().Map().GetMapConfig(map);
        // Without a profession there are no looks to build a body from, so tests that never set
        // one arrive without a player.
        if (PlayerData::Instance().Job() != 0) CoreEntry::gSceneLoader()->LoadPlayer();
        maps.NoteMapLoaded();
        RaiseEvent(GE_AFTER_LOADSCENE);
    }
    // Runs the game long enough to show everybody who was announced, if their models are loaded.
    void Settle() { Frames(20); }
    static std::vector<int64_t> Here() {
        std::vector<int64_t> ids;
        // An empty slot shows up as -1 instead of being skipped, so it makes a comparison fail.
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) ids.push_back(actor ? actor->ServerID : -1);
        return ids;
    }
    // Gives null both when nobody has the id and when the one who has it is of another type, so
    // Find<OtherPlayer>(21) also checks that 21 is no monster.
    template <class T = ActorObj>
    static engine::Ref<T> Find(int64_t id) {
        return dynamic_cast<T*>(CoreEntry::gActorMgr()->GetActorByServerID(id));
    }

    // Tests give guests other numbers. Where the player has a body, Here lists this one too.
    static constexpr int64_t own = 5;
    engine::Ref<SceneObjMgr> manager;
};

}  // namespace QEND
