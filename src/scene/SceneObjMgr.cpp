#include "scene/SceneObjMgr.h"

#include <algorithm>
#include <cmath>

#include "actor/ActorBuffs.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/EntityMgr.h"
#include "actor/NpcMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "combat/ArenaMgr.h"
#include "combat/Buff.h"
#include "combat/DamageParam.h"
#include "combat/SkillMgr.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "data/DungeonMgr.h"
#include "data/PlayerData.h"
#include "data/RoleUtility.h"
#include "data/TeamData.h"
#include "data/Tell.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "motion/ActorState.h"
#include "motion/IActorState.h"
#include "motion/ServerMoveAgent.h"
#include "motion/ServerPositionConverter.h"
#include "net/NetReadBuffer.h"
#include "net/SceneObjectEnter.h"
#include "net/msg/Activity.h"
#include "net/msg/Growth.h"
#include "net/msg/Skill.h"
#include "scene/CollectionObj.h"
#include "scene/MapMgr.h"
#include "scene/StatueMgr.h"

namespace QEND {
namespace {

constexpr int32_t mapOfStatues = 110100001;
constexpr double longestHold = 0.5;  // seconds with long frames only before they count as usual
constexpr double earliest = 10;      // seconds before somebody is announced that count for him

template <class T>
void Tell(GameEvent event, T EventParameter::*field, std::type_identity_t<T> value) {
    auto parameter = EventParameter::Get();
    (*parameter).*field = std::move(value);
    QEND::Tell(event, parameter);
}

void TellOfBuff(GameEvent event, const engine::Ptr<MsgData>& message) {
    if (auto skills = CoreEntry::gSkillMgr()) skills->EventFunction(event, EventParameter::Get(message).Get());
}

// Whether the monsters of this map wait for the beginning of its fight.
bool IsDungeon() {
    const auto& map = CoreEntry::Switches().gCurrentMapDesc;
    return map && map->Get<int32_t>("type") == SCENE_TYPE_DUNGEON;
}

// 0 unless the player is on his way to another map.
int32_t NextMap() {
    const MapMgr& maps = MapMgr::Instance();
    return maps.Entering() ? maps.EnterMapId : 0;
}

bool IsDying(const ActorObj& actor) {
    auto state = actor.mActorState();
    return state && !state->IsDeathEnd();
}

}  // namespace

void ScenePlayerData::Describe(engine::Type<ScenePlayerData>& type) {
    type.Constructor<>().States<&ScenePlayerData::EnterData>().Properties<&ScenePlayerData::Guid>();
}

void SceneObj::Describe(engine::Type<SceneObj>& type) {
    type.Constructor<>().States<&SceneObj::ObjType, &SceneObj::ObjGuid, &SceneObj::ObjData, &SceneObj::PlayerData>();
}

void SceneObjMgr::Describe(engine::Type<SceneObjMgr>& type) {
    type.Base<engine::Component>()
        .StaticState<&SceneObjMgr::CreateMaxPlayer>("CreateMaxPlayer")
        .States<&SceneObjMgr::mMaxPrcessingTime>()
        .Methods<&SceneObjMgr::CacheSceneObj, &SceneObjMgr::GetCacheNumber, &SceneObjMgr::GetEntityData,
                 &SceneObjMgr::UpdateObjMove, &SceneObjMgr::checkCreateObj>();
}

void SceneObjMgr::OnCreated() {
    auto events = CoreEntry::gEventMgr();
    // Nobody of the map comes among the roles or to the login.
    for (GameEvent leaving : {GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN, GE_BEGIN_LOADSCENE_CREATE_ROLE})
        events->AddListener(leaving, {this, &SceneObjMgr::OnSceneBeforeLoading});
    events->AddListener(GE_AFTER_LOADSCENE, {this, &SceneObjMgr::OnSceneLoaded});
    events->AddListener(GE_OBJ_ENTER_SCENE, {this, &SceneObjMgr::OnEnterScene});
    events->AddListener(GE_OBJ_LEAVE_SCENE, {this, &SceneObjMgr::OnLeaveScene});
    events->AddListener(GE_OBJ_Disapper, {this, &SceneObjMgr::OnLeaveDisapper});
    events->AddListener(GE_OBJ_CLEAR, {this, &SceneObjMgr::OnClearObj});
    events->AddListener(GE_SC_OBJ_DEAD, {this, &SceneObjMgr::OnObjectDead});
    for (GameEvent move : {GE_OTHER_MOVE_TO, GE_MONSTER_MOVE_TO, GE_CHANGE_POS, GE_OTHER_CHANGE_DIR})
        events->AddListener(move, {this, &SceneObjMgr::OnMove});
    for (GameEvent event : {GE_SC_ADDBUFF, GE_SC_ADDBUFFList, GE_SC_DELBUFF, GE_STATE_CHANGED, GE_OBJ_HONGYAN_LEVEL})
        events->AddListener(event, {this, &SceneObjMgr::OnEarly});
    ListenForUpdates();
}

int32_t& SceneObjMgr::CreateMaxPlayer() {
    struct Most {
        int32_t players = 5;
    };
    return engine::Shared<Most>().players;
}

// --- The map

void SceneObjMgr::OnSceneBeforeLoading(GameEvent ge, EventParameter*) {
    bSceneLoaded = false;
    // What the server has told of the next map already stays. On the way to the roles or the login there is none.
    const int32_t next = ge == GE_BEGIN_LOADSCENE ? MapMgr::Instance().EnterMapId : 0;
    auto stale = [next](const auto& entry) { return entry.second->nextMap == 0 || entry.second->nextMap != next; };
    std::erase_if(mSceneDataList, stale);
    std::erase_if(mSceneCache, stale);
    for (auto waiting = mBackgroundPlayer.begin(); waiting != mBackgroundPlayer.end();)
        waiting = stale(*waiting) ? mBackgroundPlayer.erase(waiting) : std::next(waiting);
    std::erase_if(m_camps, [next](const CampNews& camp) { return camp.map != next; });
    mDeathCache.clear();
    mLeaveCache.clear();
    ForgetEarly();
    NpcMgr::Instance().Clear();
    StatueMgr::Instance().Clear();
}

void SceneObjMgr::OnSceneLoaded(GameEvent, EventParameter*) {
    bSceneLoaded = true;
    for (const auto& [id, object] : mSceneDataList) object->nextMap = 0;
    if (IsDungeon()) HoldMonsters();
    for (const auto& [id, player] : mBackgroundPlayer) player->nextMap = 0;
    for (const CampNews& camp : std::exchange(m_camps, {})) {
        auto parameter = EventParameter::Get(camp.type);
        parameter->longParameter = camp.id;
        parameter->intParameter1 = camp.x;
        parameter->intParameter2 = camp.y;
        parameter->floatParameter = camp.size;
        QEND::Tell(camp.event, parameter);
    }
}

void SceneObjMgr::HoldMonsters() {
    std::vector<engine::Ptr<MsgData_sSceneObjectEnterMonster>> monsters;
    for (const auto& [place, object] : mSceneCache) {
        if (auto monster = object->ObjData.As<MsgData_sSceneObjectEnterMonster>()) monsters.push_back(monster);
    }
    for (const auto& monster : monsters) {
        Forget(monster->Guid);
        DungeonMgr::Instance().AddMonster(monster);
    }
}

void SceneObjMgr::OnClearObj(GameEvent, EventParameter*) {
    DungeonMgr::Instance().monsterList.clear();
    mSceneDataList.clear();
    mSceneCache.clear();
    mBackgroundPlayer.clear();
    m_early.clear();
    // Who patrols comes again, too.
    NpcMgr::Instance().Clear();
    auto actors = CoreEntry::gActorMgr();
    engine::Ref<PlayerObj> own = actors->MainPlayer;
    // Whom he fights without the server, it will not show again.
    const ArenaMgr& arena = ArenaMgr::Instance();
    engine::Ref<ActorObj> opponent =
        own && arena.IsArenaFight() ? actors->GetPlayerActorByServerID(arena.OpponentOf(own->ServerID)) : nullptr;
    if (own && own->m_SelectTargetObject && own->m_SelectTargetObject != opponent) own->SelectTarget(nullptr);
    // What still lies on him it tells again.
    if (own && !opponent) own->Buffs().Clear();
    auto gone = actors->GetAllActors();
    for (const auto& actor : std::exchange(mLeaveCache, {})) {
        if (!engine::Contains(gone, actor)) gone.push_back(actor);
    }
    actors->ClearActor();
    if (own) actors->AddActorObj(own.Get());
    if (opponent) actors->AddActorObj(opponent.Get());
    for (const auto& actor : gone) {
        if (actor && actor != own && actor != opponent)
            engine::Guard("one who is cleared away", [&] { actor->RecycleObj(); });
    }
    auto placed = CoreEntry::gEntityMgr();
    for (const auto& object : placed->GetAllEntities()) {
        if (object) engine::Guard("one who is cleared away", [&] { object->RecycleObj(); });
    }
    placed->ClearObjs();
}

// --- Who comes

void SceneObjMgr::OnEnterScene(GameEvent, EventParameter* parameter) {
    auto* buffer = parameter ? engine::FromValue<engine::Ptr<NetReadBuffer>>(parameter->objParameter).Get() : nullptr;
    if (auto record = buffer ? UnpackSceneObject(*buffer) : nullptr) Announce(record);
}

void SceneObjMgr::Announce(const Announcement& record) {
    const auto type = static_cast<EnEntType>(record->ObjType);
    mDeathCache.erase(record->Guid);  // that was its life before
    if (auto drop = record.As<MsgData_sSceneObjectEnterItem>()) {
        if (drop->Owner != RoleUtility::CurRoleID()) return;
        CacheSceneObj(type, record->Guid, record);
        auto parameter = EventParameter::Get(drop->ConfigID, drop->Count);
        parameter->longParameter = drop->Source;
        return QEND::Tell(GE_ITEM_DROP, parameter);
    }
    if (auto player = record.As<MsgData_sSceneObjectEnterHuman>(); player && HasToWait(*player)) {
        auto& waiting = mBackgroundPlayer[record->Guid];
        if (waiting && waiting->nextMap == NextMap()) return log::Error("玩家已经在缓存中 guid:{0}", record->Guid);
        waiting = engine::New<ScenePlayerData>();
        waiting->EnterData = player;
        waiting->nextMap = NextMap();
        return;
    }
    mBackgroundPlayer.erase(record->Guid);  // that was in another map
    // Those of the next map are told apart when that stands.
    if (type == EnEntType_Monster && NextMap() == 0 && IsDungeon())
        return DungeonMgr::Instance().AddMonster(record.As<MsgData_sSceneObjectEnterMonster>());
    CacheSceneObj(type, record->Guid, record);
}

int32_t SceneObjMgr::OtherPlayers() const {
    const int32_t map = NextMap();
    // Those who are let in and not here yet: it isn't their turn, or their bodies are still loading. A server may
    // announce the player to himself.
    auto coming = static_cast<int32_t>(std::ranges::count_if(mSceneDataList, [&](const auto& entry) {
        const auto& [id, object] = entry;
        return object->ObjType == EnEntType_Player && !object->here && object->nextMap == map &&
               id != PlayerData::Instance().RoleID;
    }));
    if (map != 0) return coming;
    return static_cast<int32_t>(CoreEntry::gActorMgr()->GetAllPlayerActors().size()) + coming - 1;
}

bool SceneObjMgr::HasToWait(const MsgData_sSceneObjectEnterHuman& player) const {
    auto isOf = [&](const auto& players) {
        auto found = players.find(player.Guid);
        return found != players.end() && found->second->nextMap == NextMap();
    };
    if (isOf(mSceneDataList) || TeamData::Instance().IsInTeam(player.Guid)) return false;
    return isOf(mBackgroundPlayer) || OtherPlayers() >= CreateMaxPlayer();
}

engine::Ptr<SceneObj> SceneObjMgr::CacheSceneObj(EnEntType type, int64_t guid, const Announcement& data) {
    auto& known = mSceneDataList[guid];
    // Who is told of twice keeps his place. Those without an id are others each time.
    if (!known || known->place == 0 || guid == 0) {
        known = engine::New<SceneObj>();
        known->place = ++m_lastPlace;
        mSceneCache[known->place] = known;
    }
    known->ObjType = type;
    known->ObjGuid = guid;
    known->ObjData = data;
    known->nextMap = NextMap();
    const auto human = data.As<MsgData_sSceneObjectEnterHuman>();
    known->dead = human && human->MaxHp > 0 && human->CurHp <= 0;
    return known;
}

int32_t SceneObjMgr::GetCacheNumber(int32_t type) const {
    return static_cast<int32_t>(
        std::ranges::count_if(mSceneCache, [&](const auto& entry) { return entry.second->ObjType == type; }));
}

SceneObjMgr::Announcement SceneObjMgr::GetEntityData(int64_t serverID) const {
    const auto found = engine::Find(mSceneDataList, serverID);
    return found ? found->ObjData : DungeonMgr::Instance().WaitingMonster(serverID);
}

// Where he will appear, as long as he is not here; none for others.
SceneObjMgr::Announcement SceneObjMgr::ToCome(int64_t id) const {
    if (auto waiting = mBackgroundPlayer.find(id); waiting != mBackgroundPlayer.end())
        return waiting->second->EnterData;
    if (auto monster = DungeonMgr::Instance().WaitingMonster(id)) return monster;
    const auto known = engine::Find(mSceneDataList, id);
    return known && !known->here ? known->ObjData : nullptr;
}

void SceneObjMgr::UpdateObjMove(int64_t guid, int32_t x, int32_t y, int32_t dir) {
    const auto record = ToCome(guid);
    if (!record) return;
    record->PosX = x;
    record->PosY = y;
    record->Dir = dir;
    if (const auto known = engine::Find(mSceneDataList, guid)) known->way.reset();
}

void SceneObjMgr::OnMove(GameEvent, EventParameter* parameter) {
    auto units = &ServerPositionConverter::ToServer<double>;
    auto walk = [&](int64_t id, int32_t x, int32_t y) {
        const auto record = ToCome(id);
        if (!record) return;
        // Who comes soon is seen to walk there. The others will have arrived.
        if (const auto known = engine::Find(mSceneDataList, id); known && known->ObjData == record) {
            const engine::Vec3 place = CommonTools::ServerPosToClient(x, y);
            known->way = engine::Vec2{place.x, place.z};
        } else if (x != record->PosX || y != record->PosY) {
            UpdateObjMove(id, x, y, units(std::atan2(x - 1.0 * record->PosX, y - 1.0 * record->PosY)));
        }
    };
    if (auto move = MessageOf<MsgData_sOtherMoveTo>(parameter)) walk(move->RoleID, move->DestX, move->DestY);
    if (auto move = MessageOf<MsgData_sMonsterMoveTo>(parameter)) walk(move->RoleID, move->DestX, move->DestY);
    if (auto put = MessageOf<MsgData_sChangePos>(parameter);
        put && std::isfinite(put->PosX) && std::isfinite(put->PosY)) {
        if (const auto record = ToCome(put->RoleID))
            UpdateObjMove(put->RoleID, units(put->PosX), units(put->PosY), record->Dir);
    }
    if (auto turn = MessageOf<MsgData_sOtherChangeDir>(parameter); turn && std::isfinite(turn->Dir)) {
        if (const auto record = ToCome(turn->GUID)) record->Dir = units(turn->Dir);
    }
}

// --- What is said too early

bool SceneObjMgr::IsHere(int64_t id) const {
    // In the next map everybody has another body.
    if (MapMgr::Instance().Entering() || !CoreEntry::gActorMgr()->GetActorByServerID(id)) return false;
    // And so may have who is announced again.
    return id == PlayerData::Instance().RoleID || !ToCome(id);
}

void SceneObjMgr::Keep(int64_t id, GameEvent about, int64_t which, std::function<void()> tell, double until) {
    if (id == 0 || IsHere(id)) return;
    ForgetEarly();
    auto& words = m_early[id];
    const double now = GameTime();
    std::erase_if(words,
                  [&](const Early& old) { return (old.about == about && old.which == which) || old.until <= now; });
    if (tell) words.push_back({about, which, std::move(tell), now, until});
}

void SceneObjMgr::ForgetEarly() {
    std::erase_if(m_early, [&, now = GameTime()](const auto& entry) {
        const bool expected = ToCome(entry.first) || entry.first == PlayerData::Instance().RoleID;
        return entry.second.empty() || (!expected && now - entry.second.back().at > earliest);
    });
}

void SceneObjMgr::KeepBuff(const MsgData_sAddBuffer& buff) {
    if (IsDead(buff.TargetID)) return;  // nothing stays on the dead
    const double until = buff.Life > 0 ? GameTime() + buff.Life / 1000.0 : endless;
    auto tell = [told = engine::New<MsgData_sAddBuffer>(buff), until] {
        const ActorObj* actor = CoreEntry::gActorMgr()->GetActorByServerID(told->TargetID);
        const double left = (until - GameTime()) * 1000;
        // Who is announced again has it already.
        if (left <= 0 || !actor || actor->Buffs().Find(told->BufferInstanceID)) return;
        if (told->Life > 0) told->Life = engine::ToInt(left);
        TellOfBuff(GE_SC_ADDBUFF, told);
    };
    Keep(buff.TargetID, GE_SC_ADDBUFF, buff.BufferInstanceID, tell, until);
}

void SceneObjMgr::OnEarly(GameEvent ge, EventParameter* parameter) {
    if (auto buff = MessageOf<MsgData_sAddBuffer>(parameter)) KeepBuff(*buff);
    if (auto buffs = MessageOf<MsgData_sAddBufferList>(parameter)) {
        MsgData_sAddBuffer buff;
        buff.TargetID = buffs->TargetID;
        for (const auto& each : buffs->BufferList) {
            if (!each) continue;
            buff.BufferInstanceID = each->BufferInstanceID;
            buff.BufferTemplateID = each->BufferTemplateID;
            buff.Life = each->Life;
            KeepBuff(buff);
        }
    }
    if (auto end = MessageOf<MsgData_sDelBuffer>(parameter)) {
        // What the player's screen shows of it ends, too.
        std::function<void()> tell;
        if (end->TargetID == PlayerData::Instance().RoleID) tell = [end] { TellOfBuff(GE_SC_DELBUFF, end); };
        Keep(end->TargetID, GE_SC_ADDBUFF, end->BufferInstanceID, tell);
    }
    if (auto state = MessageOf<MsgData_sStateChanged>(parameter))
        Keep(state->RoleID, ge, state->State,
             [state] { QEND::Tell(GE_STATE_CHANGED, *state); });  // scripts hear of it, too
    if (auto level = MessageOf<MsgData_sSceneObjHoneYanLevel>(parameter))
        Keep(level->RoleID, ge, 0, [level] {
            if (ActorObj* pet = CoreEntry::gActorMgr()->GetActorByServerID(level->RoleID)) pet->UpdatePetAttr(*level);
        });
}

void SceneObjMgr::TellEarly(int64_t id) {
    const auto words = m_early.extract(id);
    if (!words) return;
    for (const Early& word : words.mapped()) engine::Guard("what was said early", [&] { word.tell(); });
    m_early.erase(id);
}

void SceneObjMgr::Arrive(Entity& entity) {
    const auto known = engine::Find(mSceneDataList, entity.ServerID);
    if (known) known->here = true;
    TellEarly(entity.ServerID);
    if (!known) return;
    auto* actor = dynamic_cast<ActorObj*>(&entity);
    if (actor && known->dead && !actor->IsDeath()) actor->LieDead();
    if (auto* point = dynamic_cast<CollectionObj*>(&entity); point && known->owner)
        point->Change(static_cast<CollectionType>(*std::exchange(known->owner, std::nullopt)));
    // Who patrols walks by himself.
    const auto walker = actor && known->way ? actor->m_move.As<ServerMoveAgent>() : nullptr;
    if (walker) walker->OnMonsterMoveTo(*std::exchange(known->way, std::nullopt));
}

// --- One a frame

void SceneObjMgr::OnFrame() {
    WatchTheDead();
    if (!bSceneLoaded) return;
    RecycleGone();
    NextPlayer();
    if (auto next = Nearest()) {
        int32_t due = Due();
        if (due == 0) return;
        for (; next && due > 0; --due) {
            Create(next);
            next = Nearest();
        }
    }
    for (auto death = mDeathCache.begin(); death != mDeathCache.end();) {
        ActorObj* actor = CoreEntry::gActorMgr()->GetActorByServerID(death->first);
        if (!actor) {
            ++death;
            continue;
        }
        auto record = death->second;
        death = mDeathCache.erase(death);
        engine::Guard("a death", [&] { Die(*actor, *record); });
    }
}

int32_t SceneObjMgr::Due() {
    const double now = UnscaledTime();
    const double elapsed = now - std::exchange(mLastTime, now);
    if (elapsed <= mMaxPrcessingTime) {
        m_heldSince = -1;
        return 1;
    }
    if (m_heldSince < 0) m_heldSince = now;
    if (now - m_heldSince < longestHold) return 0;
    return static_cast<int32_t>(UnscaledFrameTime() / mMaxPrcessingTime);
}

// Whoever is near can hurt the player, and is looked for.
engine::Ptr<SceneObj> SceneObjMgr::Nearest() const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const engine::Vec3 from = player ? player->GetPosition() : engine::Vec3();
    engine::Ptr<SceneObj> nearest;
    float least = 0;
    for (const auto& [place, object] : mSceneCache) {
        if (object->nextMap != 0) continue;
        const auto& record = object->ObjData;  // scripts may give none
        const engine::Vec3 way = record ? CommonTools::ServerPosToClient(record->PosX, record->PosY) - from : from;
        const float distance = way.x * way.x + way.z * way.z;
        if (nearest && distance >= least) continue;
        nearest = object;
        least = distance;
    }
    return nearest;
}

void SceneObjMgr::Create(const engine::Ptr<SceneObj>& object) {
    mSceneCache.erase(object->place);
    object->place = 0;
    object->PlayerData = nullptr;
    engine::Guard("one who is announced", [&] {
        if (object->ObjType == EnEntType_Item)
            Tell(GE_OBJ_ITEM_ENTER, &EventParameter::objParameter, engine::ToValue(object->ObjData));
        else
            CoreEntry::gSceneLoader()->Load(object->ObjData);
    });
    PlaceStatues();
}

void SceneObjMgr::PlaceStatues() {
    if (bSceneLoaded && MapMgr::Instance().EnterMapId == mapOfStatues) CoreEntry::gSceneLoader()->LoadStatue();
}

// --- Who goes

void SceneObjMgr::Forget(int64_t id) {
    auto known = mSceneDataList.find(id);
    if (known == mSceneDataList.end()) return;
    mSceneCache.erase(known->second->place);
    mSceneDataList.erase(known);
    m_early.erase(id);
}

void SceneObjMgr::OnLeaveScene(GameEvent, EventParameter* parameter) {
    auto leave = MessageOf<MsgData_sSceneObjectLeaveNotify>(parameter);
    if (!leave) return;
    const auto id = static_cast<int64_t>(leave->ObjectID);
    auto actors = CoreEntry::gActorMgr();
    if (leave->ObjectType == EnEntType_NPC) {
        ActorObj* npc = actors->GetActorByServerID(id);
        if (npc && !npc->IsDeath() && NpcMgr::isAutoMove(npc->ConfigID)) return;
    }
    if (mBackgroundPlayer.erase(id) > 0) {
        m_early.erase(id);
        return;
    }
    DungeonMgr::Instance().RemoveMonster(id);
    auto known = mSceneDataList.find(id);
    const bool waited = known != mSceneDataList.end() && known->second->place != 0;
    Forget(id);
    mDeathCache.erase(id);
    if (!bSceneLoaded) return;

    // Who has been announced again may stand there all the same.
    auto placed = CoreEntry::gEntityMgr();
    switch (leave->ObjectType) {
        case EnEntType_Item:
            if (!waited) Tell(GE_OBJ_ITEM_LEAVE, &EventParameter::longParameter, id);
            return;
        case EnEntType_GatherObj:
            if (Entity* point = placed->GetCollectionByServerID(id)) Remove(*point);
            return;
        case EnEntType_StaticObj:
            if (Entity* portal = placed->GetPortalByServerID(id)) Remove(*portal);
            return;
        case EnEntType_Trap:
            if (Entity* trap = placed->GetTrapByServerID(id)) Remove(*trap);
            return;
        default:
            break;
    }
    if (ActorObj* actor = actors->GetActorByServerID(id)) Remove(*actor);
}

// Whatever has made room for him.
void SceneObjMgr::NextPlayer() {
    if (!mBackgroundPlayer.empty() && NextMap() == 0 && OtherPlayers() < CreateMaxPlayer())
        LetIn(mBackgroundPlayer.begin()->first);
}

void SceneObjMgr::LetIn(int64_t id) {
    auto player = mBackgroundPlayer.find(id)->second;
    mBackgroundPlayer.erase(id);
    CacheSceneObj(EnEntType_Player, id, player->EnterData)->PlayerData = player;
}

void SceneObjMgr::OnLeaveDisapper(GameEvent, EventParameter* parameter) {
    auto gone = MessageOf<MsgData_sSceneObjectDISAPPEA>(parameter);
    if (!gone) return;
    for (int64_t id : gone->ObjectID) {
        ActorObj* actor = CoreEntry::gActorMgr()->GetActorByServerID(id);
        // The next one with the id of a dead body may be on its way. It is meant once the body has been told to go.
        const bool dead = actor && actor->IsDeath() && !engine::Contains(mLeaveCache, engine::Ref(actor));
        if (actor && (IsDying(*actor) || actor->ListedAs() == ActorList::Monsters)) Remove(*actor);
        // A monster that was still on its way would stand there for good.
        if (!dead && !DungeonMgr::Instance().RemoveMonster(id) &&
            GetEntityData(id).As<MsgData_sSceneObjectEnterMonster>())
            Forget(id);
    }
}

void SceneObjMgr::Remove(Entity& entity) {
    auto* actor = dynamic_cast<ActorObj*>(&entity);
    if (!actor) {
        CoreEntry::gEntityMgr()->Forget(entity);
        return entity.RecycleObj();
    }
    if (actor->IsMainPlayer()) return;  // he is always in his map
    if (IsDying(*actor)) {
        if (!engine::Contains(mLeaveCache, engine::Ref(actor))) mLeaveCache.push_back(actor);
        return;
    }
    const int64_t id = actor->ServerID;
    const bool player = dynamic_cast<OtherPlayer*>(actor);
    auto actors = CoreEntry::gActorMgr();
    if (auto own = actors->MainPlayer; own && own->m_SelectTargetObject == actor) own->SelectTarget(nullptr);
    actors->Forget(*actor);
    actor->RecycleObj();
    if (actors->GetActorByServerID(id)) return;  // the next one with this id is here
    Tell(GE_ACTOR_REMOVE, &EventParameter::longParameter, id);
    if (player) Tell(GE_OTHERPLAYER_LEAVE, &EventParameter::longParameter, id);
}

void SceneObjMgr::RecycleGone() {
    for (size_t i = 0; i < mLeaveCache.size();) {
        engine::Ref<ActorObj> actor = mLeaveCache[i];
        if (actor && IsDying(*actor)) {
            ++i;
            continue;
        }
        mLeaveCache.erase(mLeaveCache.begin() + static_cast<ptrdiff_t>(i));
        if (actor) engine::Guard("one who has died", [&] { Remove(*actor); });
    }
}

// --- Who dies

void SceneObjMgr::OnObjectDead(GameEvent, EventParameter* parameter) {
    auto death = MessageOf<MsgData_sObjDeadInfo>(parameter);
    if (!death) return;
    const bool waited = DungeonMgr::Instance().RemoveMonster(death->ID);
    const bool known = mSceneDataList.contains(death->ID);
    // Players stand up again where they lie, and change their looks then. Others are announced anew. Who is announced
    // again while he stands there may still have to wait for his turn.
    if (auto* player = HumanRecord(death->ID)) player->CurHp = 0;
    if (auto early = m_early.find(death->ID); early != m_early.end())
        std::erase_if(early->second, [](const Early& word) {
            return word.about == GE_SC_ADDBUFF || (word.about == GE_SC_ATTRINFO && word.which == eaHp);
        });
    if (!IsPlayer(death->ID))
        Forget(death->ID);
    else if (auto player = mSceneDataList.find(death->ID); player != mSceneDataList.end())
        player->second->dead = true;
    if (ActorObj* actor = CoreEntry::gActorMgr()->GetActorByServerID(death->ID)) return Die(*actor, *death);
    // Who was still on his way does not come any more.
    if (waited || (known && !mSceneDataList.contains(death->ID))) return;
    mDeathCache.try_emplace(death->ID, death);
}

bool SceneObjMgr::IsPlayer(int64_t id) const {
    return HumanRecord(id) || GetEntityData(id).As<MsgData_sSceneObjectEnterVirtualPlayer>();
}

bool SceneObjMgr::IsDead(int64_t id) const {
    if (const auto known = engine::Find(mSceneDataList, id)) return known->dead;
    const auto* waiting = HumanRecord(id);
    return waiting && waiting->MaxHp > 0 && waiting->CurHp <= 0;
}

void SceneObjMgr::Die(ActorObj& actor, const MsgData_sObjDeadInfo& death) {
    ActorObj* killer = CoreEntry::gActorMgr()->GetActorByServerID(death.KillerID);
    auto hit = engine::New<BehitParam>();
    hit->damgageInfo = engine::New<DamageParam>();
    hit->damgageInfo->attackActor = killer;
    hit->damgageInfo->behitActor = &actor;
    hit->damgageInfo->skillID = death.KillerSkillID;
    // These let nothing follow, but the server has the last word.
    if (actor.curActorState() == AS_STONE || actor.curActorState() == AS_AIMING)
        actor.EnterState(StateParameter(AS_STAND));
    actor.Hits().Die(death.KillerSkillID, killer, hit, EventParameter::Get());
}

}  // namespace QEND
