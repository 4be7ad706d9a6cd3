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
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "data/RoleUtility.h"
#include "data/TeamData.h"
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
// If all frames have been long for this time, long frames count as usual.
constexpr double maxSlowSeconds = 0.5;
// Messages about somebody who has not been announced yet are kept for this time.
constexpr double earlyMessageSeconds = 10;
constexpr double neverExpires = std::numeric_limits<double>::infinity();

void RaiseIDEvent(GameEvent event, int64_t id) {
    auto parameter = EventParameter::Get();
    parameter->longParameter = id;
    RaiseEvent(event, parameter);
}

// Returns whether the monsters of this map wait for the beginning of its fight.
bool IsDungeon() {
    const auto& map = CoreEntry::Switches().gCurrentMapDesc;
    return map && map->Get<int32_t>("type") == SCENE_TYPE_DUNGEON;
}

int32_t ToServer(double value) { return ServerPositionConverter::ToServer<double>(value); }

bool IsDying(const ActorObj& actor) {
    auto state = actor.mActorState();
    return state && !state->IsDeathEnd();
}

}  // namespace

void ScenePlayerData::Describe(engine::Type<ScenePlayerData>& type) {
    type.Constructor<>().ScriptOnlyFields<&ScenePlayerData::EnterData>().Properties<&ScenePlayerData::Guid>();
}

void SceneObj::Describe(engine::Type<SceneObj>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&SceneObj::ObjType, &SceneObj::ObjGuid, &SceneObj::ObjData, &SceneObj::PlayerData>();
}

void SceneObjMgr::Describe(engine::Type<SceneObjMgr>& type) {
    type.Base<engine::Component>()
        .StaticField<&SceneObjMgr::CreateMaxPlayer>("CreateMaxPlayer")
        .ScriptOnlyFields<&SceneObjMgr::mMaxPrcessingTime>()
        .Methods<&SceneObjMgr::CacheSceneObj, &SceneObjMgr::GetCacheNumber, &SceneObjMgr::GetEntityData,
                 &SceneObjMgr::UpdateObjMove, &SceneObjMgr::checkCreateObj>();
}

void SceneObjMgr::OnCreated() {
    // This manager may be made only when the first map announces somebody. Then it has missed the event that names the
    // map.
    if (MapMgr::Instance().IsChangingMap()) m_mapId = MapMgr::Instance().EnterMapId;
    for (GameEvent leaving :
         {GE_BEFORE_LOADSCENE, GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN, GE_BEGIN_LOADSCENE_CREATE_ROLE})
        RegisterHandler<&SceneObjMgr::OnSceneBeforeLoading>(leaving, *this);
    RegisterHandler<&SceneObjMgr::OnSceneLoaded>(GE_AFTER_LOADSCENE, *this);
    RegisterHandler<&SceneObjMgr::OnEnterScene>(GE_OBJ_ENTER_SCENE, *this);
    RegisterHandler<&SceneObjMgr::OnLeaveScene>(GE_OBJ_LEAVE_SCENE, *this);
    RegisterHandler<&SceneObjMgr::OnLeaveDisapper>(GE_OBJ_Disapper, *this);
    RegisterHandler<&SceneObjMgr::OnClearObj>(GE_OBJ_CLEAR, *this);
    RegisterHandler<&SceneObjMgr::OnObjectDead>(GE_SC_OBJ_DEAD, *this);
    RegisterHandler<&SceneObjMgr::OnMoveTo>(GE_OTHER_MOVE_TO, *this);
    RegisterHandler<&SceneObjMgr::OnMonsterMoveTo>(GE_MONSTER_MOVE_TO, *this);
    RegisterHandler<&SceneObjMgr::OnChangePos>(GE_CHANGE_POS, *this);
    RegisterHandler<&SceneObjMgr::OnChangeDir>(GE_OTHER_CHANGE_DIR, *this);
    RegisterHandler<&SceneObjMgr::OnAddBuff>(GE_SC_ADDBUFF, *this);
    RegisterHandler<&SceneObjMgr::OnAddBuffs>(GE_SC_ADDBUFFList, *this);
    RegisterHandler<&SceneObjMgr::OnDelBuff>(GE_SC_DELBUFF, *this);
    RegisterEntityChangeHandlers();
}

int32_t& SceneObjMgr::CreateMaxPlayer() {
    struct PlayerLimit {
        int32_t count = 5;
    };
    return engine::Shared<PlayerLimit>().count;
}

// --- The map

// The server sends the player to another map, and its messages are about that one from now on. In the role selection
// and at the login there is no map.
void SceneObjMgr::OnSceneBeforeLoading(GameEvent ge, EventParameter*) {
    const bool isToMap = ge == GE_BEFORE_LOADSCENE || ge == GE_BEGIN_LOADSCENE;
    const int32_t mapId = isToMap ? MapMgr::Instance().EnterMapId : 0;
    if (isToMap && mapId == m_mapId && !bSceneLoaded) return;  // he has left for it already
    m_mapId = mapId;
    bSceneLoaded = false;
    mSceneDataList.clear();
    DungeonMgr::Instance().monsterList.clear();
    m_deferredCampEvents.clear();
    if (isToMap)
        m_mainPlayerRecord->stage = SceneObj::Unannounced;  // he gets another body there
    else
        m_mainPlayerRecord = engine::New<SceneObj>();
    mLeaveCache.clear();
    NpcMgr::Instance().Clear();
    StatueMgr::Instance().Clear();
}

void SceneObjMgr::OnSceneLoaded(GameEvent, EventParameter*) {
    bSceneLoaded = true;
    if (IsDungeon()) PostponeMonsters();
    for (const auto& [event, parameter] : std::exchange(m_deferredCampEvents, {})) RaiseEvent(event, parameter);
}

void SceneObjMgr::PostponeMonsters() {
    for (const auto& sceneObj : std::vector(mSceneDataList)) {
        if (sceneObj->stage != SceneObj::Queued || sceneObj->ObjType != EnEntType_Monster) continue;
        sceneObj->stage = SceneObj::Postponed;
        DungeonMgr::Instance().AddMonster(sceneObj->ObjData.As<MsgData_sSceneObjectEnterMonster>());
    }
}

void SceneObjMgr::OnClearObj(GameEvent, EventParameter*) {
    DungeonMgr::Instance().monsterList.clear();
    // The server announces drops that still lie there again.
    for (const auto& sceneObj : std::exchange(mSceneDataList, {})) {
        if (sceneObj->ObjType == EnEntType_Item) RaiseIDEvent(GE_OBJ_ITEM_LEAVE, sceneObj->ObjGuid);
    }
    m_deferredCampEvents.clear();
    m_mainPlayerRecord->pendingMessages.clear();
    // People who patrol are announced again, too.
    NpcMgr::Instance().Clear();
    auto actors = CoreEntry::gActorMgr();
    engine::Ref<PlayerObj> mainPlayer = actors->MainPlayer;
    // The opponent in an arena fight that this client decides stays: the server will not announce him again.
    const ArenaMgr& arena = ArenaMgr::Instance();
    engine::Ref<ActorObj> opponent = mainPlayer && arena.IsArenaFight()
                                         ? actors->GetPlayerActorByServerID(arena.FindOpponentID(mainPlayer->ServerID))
                                         : nullptr;
    if (mainPlayer && mainPlayer->m_SelectTargetObject && mainPlayer->m_SelectTargetObject != opponent)
        mainPlayer->SelectTarget(nullptr);
    // The server sends the buffs that he still has again.
    if (mainPlayer && !opponent) mainPlayer->Buffs().Clear();
    auto removedActors = actors->GetAllActors();
    for (const auto& actor : std::exchange(mLeaveCache, {})) {
        if (!engine::Contains(removedActors, actor)) removedActors.push_back(actor);
    }
    actors->ClearActor();
    if (mainPlayer) actors->AddActorObj(mainPlayer.Get());
    if (opponent) actors->AddActorObj(opponent.Get());
    for (const auto& actor : removedActors) {
        if (actor && actor != mainPlayer && actor != opponent)
            engine::RunAndLogFailure("clearing away a character", [&] { actor->RecycleObj(); });
    }
    auto entities = CoreEntry::gEntityMgr();
    for (const auto& object : entities->GetAllEntities()) {
        if (object) engine::RunAndLogFailure("clearing away an object", [&] { object->RecycleObj(); });
    }
    entities->ClearObjs();
}

// --- Arrivals

void SceneObjMgr::OnEnterScene(GameEvent, EventParameter* parameter) {
    auto* buffer = parameter ? engine::FromValue<engine::Ptr<NetReadBuffer>>(parameter->objParameter).Get() : nullptr;
    if (auto record = buffer ? UnpackSceneObject(*buffer) : nullptr) HandleAnnouncement(record);
}

void SceneObjMgr::HandleAnnouncement(const Announcement& record) {
    const auto type = static_cast<EnEntType>(record->ObjType);
    if (auto drop = record.As<MsgData_sSceneObjectEnterItem>()) {
        if (drop->Owner != RoleUtility::CurRoleID()) return;
        CacheSceneObj(type, record->Guid, record);
        auto parameter = IntParameter(drop->ConfigID, drop->Count);
        parameter->longParameter = drop->Source;
        return RaiseEvent(GE_ITEM_DROP, parameter);
    }
    const auto knownRecord = FindRecord(record->Guid);
    if (auto player = record.As<MsgData_sSceneObjectEnterHuman>(); player && HasToWait(*player)) {
        if (knownRecord && knownRecord->stage == SceneObj::Postponed)
            return log::Error("玩家已经在缓存中 guid:{0}", record->Guid);
        const auto waiting = AddOrUpdateRecord(type, record->Guid, record);
        waiting->stage = SceneObj::Postponed;
        waiting->PlayerData = engine::New<ScenePlayerData>();
        waiting->PlayerData->EnterData = player;
        return;
    }
    // While the map is loading it is not known whether it is a dungeon. PostponeMonsters looks after its monsters then.
    const bool isInWorld = knownRecord && knownRecord->stage == SceneObj::InWorld;
    if (type == EnEntType_Monster && !isInWorld && bSceneLoaded && IsDungeon()) {
        AddOrUpdateRecord(type, record->Guid, record)->stage = SceneObj::Postponed;
        return DungeonMgr::Instance().AddMonster(record.As<MsgData_sSceneObjectEnterMonster>());
    }
    CacheSceneObj(type, record->Guid, record);
}

int32_t SceneObjMgr::AdmittedOtherPlayerCount() const {
    // Players who were let in but are not here yet: it isn't their turn, or their bodies are still loading.
    auto comingCount = static_cast<int32_t>(std::ranges::count_if(mSceneDataList, [&](const auto& sceneObj) {
        return sceneObj->ObjType == EnEntType_Player &&
               (sceneObj->stage == SceneObj::Queued || sceneObj->stage == SceneObj::BodyLoading);
    }));
    if (!bSceneLoaded) return comingCount;
    return static_cast<int32_t>(CoreEntry::gActorMgr()->GetAllPlayerActors().size()) + comingCount - 1;
}

bool SceneObjMgr::HasToWait(const MsgData_sSceneObjectEnterHuman& player) const {
    const auto knownRecord = FindRecord(player.Guid);
    if (TeamData::Instance().IsInTeam(player.Guid)) return false;
    if (knownRecord && knownRecord->stage != SceneObj::Unannounced) return knownRecord->stage == SceneObj::Postponed;
    return AdmittedOtherPlayerCount() >= CreateMaxPlayer();
}

engine::Ptr<SceneObj> SceneObjMgr::FindRecord(int64_t id) const {
    if (id == 0) return nullptr;  // without an id, each announcement is about somebody else
    if (id == RoleUtility::CurRoleID()) return m_mainPlayerRecord;
    return engine::Find(mSceneDataList, id, &SceneObj::ObjGuid);
}

engine::Ptr<SceneObj> SceneObjMgr::FindOrAddRecord(int64_t id) {
    const double now = GameTime();
    std::erase_if(mSceneDataList, [now](const auto& sceneObj) {
        return sceneObj->stage == SceneObj::Unannounced && now - sceneObj->lastMessageTime > earlyMessageSeconds;
    });
    auto sceneObj = FindRecord(id);
    if (!sceneObj) {
        sceneObj = engine::New<SceneObj>();
        sceneObj->ObjGuid = id;
        mSceneDataList.push_back(sceneObj);
    }
    sceneObj->lastMessageTime = now;
    return sceneObj;
}

engine::Ptr<SceneObj> SceneObjMgr::AddOrUpdateRecord(EnEntType type, int64_t id, const Announcement& announcement) {
    auto sceneObj = FindOrAddRecord(id);
    // The main player is not made from such a record. Scripts may pass no record, or one of another kind.
    if (sceneObj == m_mainPlayerRecord || !SceneLoader::AcceptsRecord(type, announcement)) return sceneObj;
    // Somebody who has waited keeps what was said about him since.
    if (sceneObj->ObjData == announcement && sceneObj->stage != SceneObj::InWorld) return sceneObj;
    const auto human = announcement.As<MsgData_sSceneObjectEnterHuman>();
    const bool dead = human && human->MaxHp > 0 && human->CurHp <= 0;
    // Earlier messages about this id are out of date: he has been revived, or the id is somebody else's now.
    if ((sceneObj->dead && !dead) || (sceneObj->stage != SceneObj::Unannounced && sceneObj->ObjType != type)) {
        std::erase(mSceneDataList, sceneObj);
        sceneObj = FindOrAddRecord(id);
    }
    sceneObj->ObjType = type;
    sceneObj->ObjData = announcement;
    sceneObj->dead = dead;
    sceneObj->destination.reset();
    SceneLoader::ReadAnnouncedAttributes(*sceneObj);
    return sceneObj;
}

engine::Ptr<SceneObj> SceneObjMgr::CacheSceneObj(EnEntType type, int64_t guid, const Announcement& data) {
    const auto sceneObj = AddOrUpdateRecord(type, guid, data);
    if (!sceneObj->ObjData) return sceneObj;
    // Somebody who is here already only takes over what is new about him.
    if (sceneObj->stage == SceneObj::InWorld)
        SpawnOrUpdate(sceneObj);
    else
        sceneObj->stage = SceneObj::Queued;
    return sceneObj;
}

int32_t SceneObjMgr::GetCacheNumber(int32_t type) const {
    return static_cast<int32_t>(std::ranges::count_if(mSceneDataList, [&](const auto& sceneObj) {
        return sceneObj->stage == SceneObj::Queued && sceneObj->ObjType == type;
    }));
}

SceneObjMgr::Announcement SceneObjMgr::GetEntityData(int64_t serverID) const {
    const auto sceneObj = FindRecord(serverID);
    return sceneObj ? sceneObj->ObjData : nullptr;
}

bool SceneObjMgr::IsWaitingForBody(const engine::Ptr<SceneObj>& sceneObj) const {
    return sceneObj->stage == SceneObj::BodyLoading && engine::Contains(mSceneDataList, sceneObj);
}

ActorObj* SceneObjMgr::FindArrivedActor(int64_t id) const {
    // The body may be of somebody whom the server has not announced. On the way to another map only the player counts,
    // who still has his old body.
    const bool hasBody =
        MapMgr::Instance().IsChangingMap() ? FindRecord(id) == m_mainPlayerRecord : !FindExpectedRecord(id);
    return hasBody ? CoreEntry::gActorMgr()->GetActorByServerID(id) : nullptr;
}

// --- Messages that come too early

engine::Ptr<SceneObj> SceneObjMgr::FindExpectedRecord(int64_t id) const {
    const auto sceneObj = FindRecord(id);
    return sceneObj && sceneObj->ObjData && sceneObj->stage != SceneObj::InWorld ? sceneObj : nullptr;
}

void SceneObjMgr::UpdateObjMove(int64_t guid, int32_t x, int32_t y, int32_t dir) {
    const auto sceneObj = FindExpectedRecord(guid);
    if (!sceneObj) return;
    sceneObj->ObjData->PosX = x;
    sceneObj->ObjData->PosY = y;
    sceneObj->ObjData->Dir = dir;
    sceneObj->destination.reset();
}

void SceneObjMgr::StoreDestinationForArrival(int64_t id, int32_t serverX, int32_t serverY) {
    const auto sceneObj = FindExpectedRecord(id);
    if (!sceneObj) return;
    const auto& from = *sceneObj->ObjData;
    // Somebody who appears soon is seen to walk there. Somebody who has to wait longer will have arrived.
    if (sceneObj->stage != SceneObj::Postponed) {
        const engine::Vec3 place = CommonTools::ServerPosToClient(serverX, serverY);
        sceneObj->destination = engine::Vec2{place.x, place.z};
    } else if (serverX != from.PosX || serverY != from.PosY) {
        UpdateObjMove(id, serverX, serverY, ToServer(std::atan2(serverX - 1.0 * from.PosX, serverY - 1.0 * from.PosY)));
    }
}

void SceneObjMgr::OnMoveTo(MsgData_sOtherMoveTo& move) {
    StoreDestinationForArrival(move.RoleID, move.DestX, move.DestY);
}
void SceneObjMgr::OnMonsterMoveTo(MsgData_sMonsterMoveTo& move) {
    StoreDestinationForArrival(move.RoleID, move.DestX, move.DestY);
}

void SceneObjMgr::OnChangePos(MsgData_sChangePos& change) {
    const auto sceneObj = FindExpectedRecord(change.RoleID);
    if (sceneObj && std::isfinite(change.PosX) && std::isfinite(change.PosY))
        UpdateObjMove(change.RoleID, ToServer(change.PosX), ToServer(change.PosY), sceneObj->ObjData->Dir);
}

void SceneObjMgr::OnChangeDir(MsgData_sOtherChangeDir& change) {
    const auto sceneObj = FindExpectedRecord(change.GUID);
    if (sceneObj && std::isfinite(change.Dir)) sceneObj->ObjData->Dir = ToServer(change.Dir);
}

void SceneObjMgr::ReplaceMessageForArrival(int64_t id, GameEvent gameEvent, int64_t subjectID,
                                           const engine::Ptr<MsgData>& message, double expiryTime) {
    // A character's body gets the message itself. On the way to the next map the player still has his old body: the
    // message is kept for the new one.
    if (FindArrivedActor(id) && (bSceneLoaded || m_mainPlayerRecord->stage == SceneObj::InWorld)) return;
    auto& messages = FindOrAddRecord(id)->pendingMessages;
    std::erase_if(messages, [&, now = GameTime()](const SceneObj::PendingMessage& old) {
        return (old.gameEvent == gameEvent && old.subjectID == subjectID) || old.expiryTime <= now;
    });
    if (message) messages.push_back({gameEvent, subjectID, message, expiryTime});
}

void SceneObjMgr::OnAddBuff(MsgData_sAddBuffer& buff) {
    if (const auto sceneObj = FindRecord(buff.TargetID); sceneObj && sceneObj->dead) return;  // the dead have no buffs
    ReplaceMessageForArrival(buff.TargetID, GE_SC_ADDBUFF, buff.BufferInstanceID, engine::New<MsgData_sAddBuffer>(buff),
                             buff.Life > 0 ? GameTime() + buff.Life / 1000.0 : neverExpires);
}

void SceneObjMgr::OnAddBuffs(MsgData_sAddBufferList& buffs) {
    MsgData_sAddBuffer buff;
    buff.TargetID = buffs.TargetID;
    for (const auto& entry : buffs.BufferList) {
        if (!entry) continue;
        buff.BufferInstanceID = entry->BufferInstanceID;
        buff.BufferTemplateID = entry->BufferTemplateID;
        buff.Life = entry->Life;
        OnAddBuff(buff);
    }
}

void SceneObjMgr::OnDelBuff(MsgData_sDelBuffer& removal) {
    // The player's screen may still show his buff, so its end is kept as well.
    const bool isMainPlayer = FindRecord(removal.TargetID) == m_mainPlayerRecord;
    ReplaceMessageForArrival(removal.TargetID, GE_SC_ADDBUFF, removal.BufferInstanceID,
                             isMainPlayer ? engine::Ptr<MsgData>(&removal) : nullptr);
}

void SceneObjMgr::DeliverMessage(const SceneObj::PendingMessage& pending) {
    if (auto state = pending.message.As<MsgData_sStateChanged>()) return RaiseEvent(GE_STATE_CHANGED, *state);
    const double secondsLeft = pending.expiryTime - GameTime();
    if (secondsLeft <= 0) return;
    auto buff = pending.message.As<MsgData_sAddBuffer>();
    if (buff && buff->Life > 0) buff->Life = engine::ToInt(secondsLeft * 1000);
    CoreEntry::gSkillMgr()->EventFunction(buff ? GE_SC_ADDBUFF : GE_SC_DELBUFF,
                                          EventParameter::Get(pending.message).Get());
}

void SceneObjMgr::FinishArrival(Entity& entity, SceneObj& sceneObj) {
    sceneObj.stage = SceneObj::InWorld;
    for (const auto& pending : std::exchange(sceneObj.pendingMessages, {}))
        engine::RunAndLogFailure("a message kept for an arrival", [&] { DeliverMessage(pending); });
    auto* actor = dynamic_cast<ActorObj*>(&entity);
    if (actor && sceneObj.dead && !actor->IsDeath()) actor->ForceDeathState();
    if (auto* gatherPoint = dynamic_cast<CollectionObj*>(&entity); gatherPoint && sceneObj.gatherPointOwner)
        gatherPoint->Change(static_cast<CollectionType>(*std::exchange(sceneObj.gatherPointOwner, std::nullopt)));
    // People who patrol find their way themselves.
    const auto moveAgent = actor && sceneObj.destination ? actor->m_move.As<ServerMoveAgent>() : nullptr;
    if (moveAgent) moveAgent->OnMonsterMoveTo(*std::exchange(sceneObj.destination, std::nullopt));
}

// --- One object in each frame

void SceneObjMgr::OnFrame() {
    RepeatReviveQuestionIfDue();
    if (!bSceneLoaded) return;
    FinishDueRemovals();
    AdmitPostponedPlayers();
    auto next = FindNearestQueued();
    for (int32_t creationsLeft = next ? UpdateCreationLimit() : 0; next && creationsLeft > 0; --creationsLeft) {
        SpawnOrUpdate(next);
        next = FindNearestQueued();
    }
}

int32_t SceneObjMgr::UpdateCreationLimit() {
    const double now = UnscaledTime();
    const double elapsed = now - std::exchange(mLastTime, now);
    if (elapsed <= mMaxPrcessingTime) {
        m_slowFramesSince = -1;
        return 1;
    }
    if (m_slowFramesSince < 0) m_slowFramesSince = now;
    if (now - m_slowFramesSince < maxSlowSeconds) return 0;
    return static_cast<int32_t>(UnscaledFrameTime() / mMaxPrcessingTime);
}

// Returns who comes next: the one nearest to the player, as he can hurt him first.
engine::Ptr<SceneObj> SceneObjMgr::FindNearestQueued() const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const engine::Vec3 from = player ? player->GetPosition() : engine::Vec3();
    engine::Ptr<SceneObj> nearest;
    float smallestDistance = 0;
    for (const auto& sceneObj : mSceneDataList) {
        if (sceneObj->stage != SceneObj::Queued) continue;
        const auto& record = sceneObj->ObjData;  // null if a script has taken it away
        const engine::Vec3 offset = record ? CommonTools::ServerPosToClient(record->PosX, record->PosY) - from : from;
        const float distance = offset.x * offset.x + offset.z * offset.z;
        if (nearest && distance >= smallestDistance) continue;
        nearest = sceneObj;
        smallestDistance = distance;
    }
    return nearest;
}

void SceneObjMgr::SpawnOrUpdate(const engine::Ptr<SceneObj>& sceneObj) {
    sceneObj->PlayerData = nullptr;
    engine::RunAndLogFailure("the arrival of an announced object", [&] {
        if (sceneObj->ObjType != EnEntType_Item) {
            CoreEntry::gSceneLoader()->Load(sceneObj, false);
            return;
        }
        sceneObj->stage = SceneObj::InWorld;
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(sceneObj->ObjData);
        RaiseEvent(GE_OBJ_ITEM_ENTER, parameter);
    });
    PlaceStatues();
}

void SceneObjMgr::PlaceStatues() {
    if (bSceneLoaded && MapMgr::Instance().EnterMapId == mapOfStatues) CoreEntry::gSceneLoader()->LoadStatue();
}

// --- Departures

void SceneObjMgr::RemoveFromLists(int64_t id) {
    std::erase(mSceneDataList, FindRecord(id));
    DungeonMgr::Instance().RemoveMonster(id);
}

void SceneObjMgr::OnLeaveScene(MsgData_sSceneObjectLeaveNotify& leave) {
    const auto id = static_cast<int64_t>(leave.ObjectID);
    auto actors = CoreEntry::gActorMgr();
    if (leave.ObjectType == EnEntType_NPC) {
        ActorObj* npc = actors->GetActorByServerID(id);
        if (npc && !npc->IsDeath() && NpcMgr::isAutoMove(npc->ConfigID)) return;
    }
    const bool isInWorld = !FindExpectedRecord(id);
    RemoveFromLists(id);
    if (!bSceneLoaded) return;

    // A body may be here although the same id has been announced anew.
    auto entities = CoreEntry::gEntityMgr();
    switch (leave.ObjectType) {
        case EnEntType_Item:
            if (isInWorld) RaiseIDEvent(GE_OBJ_ITEM_LEAVE, id);
            return;
        case EnEntType_GatherObj:
            if (Entity* point = entities->GetCollectionByServerID(id)) RemoveOrPostpone(*point);
            return;
        case EnEntType_StaticObj:
            if (Entity* portal = entities->GetPortalByServerID(id)) RemoveOrPostpone(*portal);
            return;
        case EnEntType_Trap:
            if (Entity* trap = entities->GetTrapByServerID(id)) RemoveOrPostpone(*trap);
            return;
        default:
            break;
    }
    if (ActorObj* actor = actors->GetActorByServerID(id)) RemoveOrPostpone(*actor);
}

void SceneObjMgr::AdmitPostponedPlayers() {
    bool hasRoom = AdmittedOtherPlayerCount() < CreateMaxPlayer();
    for (const auto& sceneObj : mSceneDataList) {
        const bool isWaiting = sceneObj->stage == SceneObj::Postponed && sceneObj->PlayerData;
        if (!isWaiting || (!hasRoom && !TeamData::Instance().IsInTeam(sceneObj->ObjGuid))) continue;
        sceneObj->stage = SceneObj::Queued;
        hasRoom = false;
    }
}

void SceneObjMgr::OnLeaveDisapper(MsgData_sSceneObjectDISAPPEA& leave) {
    for (int64_t id : leave.ObjectID) {
        // While the map is loading, only bodies of the last one are there.
        ActorObj* actor = bSceneLoaded ? CoreEntry::gActorMgr()->GetActorByServerID(id) : nullptr;
        // Somebody new with the id of a dead body may be on his way. The message is about him only if the body was told
        // to go before.
        const bool wasAlreadyDead = actor && actor->IsDeath() && !engine::Contains(mLeaveCache, engine::Ref(actor));
        if (actor && (IsDying(*actor) || actor->ListedAs() == ActorList::Monsters)) RemoveOrPostpone(*actor);
        // A monster that is still to come would appear and never go.
        if (const auto sceneObj = FindRecord(id); sceneObj && !wasAlreadyDead && sceneObj->ObjType == EnEntType_Monster)
            RemoveFromLists(id);
    }
}

void SceneObjMgr::RemoveOrPostpone(Entity& entity) {
    auto* actor = dynamic_cast<ActorObj*>(&entity);
    if (!actor) {
        CoreEntry::gEntityMgr()->Unlist(entity);
        return entity.RecycleObj();
    }
    if (actor->IsMainPlayer()) return;  // he is always in his map
    if (IsDying(*actor)) {
        if (!engine::Contains(mLeaveCache, engine::Ref(actor))) mLeaveCache.push_back(actor);
        return;
    }
    const int64_t id = actor->ServerID;
    const bool isOtherPlayer = dynamic_cast<OtherPlayer*>(actor);
    auto actors = CoreEntry::gActorMgr();
    if (auto mainPlayer = actors->MainPlayer; mainPlayer && mainPlayer->m_SelectTargetObject == actor)
        mainPlayer->SelectTarget(nullptr);
    actors->Unlist(*actor);
    actor->RecycleObj();
    if (actors->GetActorByServerID(id)) return;  // the next one with this id is here
    RaiseIDEvent(GE_ACTOR_REMOVE, id);
    if (isOtherPlayer) RaiseIDEvent(GE_OTHERPLAYER_LEAVE, id);
}

void SceneObjMgr::FinishDueRemovals() {
    for (size_t i = 0; i < mLeaveCache.size();) {
        engine::Ref<ActorObj> actor = mLeaveCache[i];
        if (actor && IsDying(*actor)) {
            ++i;
            continue;
        }
        mLeaveCache.erase(mLeaveCache.begin() + static_cast<ptrdiff_t>(i));
        if (actor) engine::RunAndLogFailure("removing a dead character", [&] { RemoveOrPostpone(*actor); });
    }
}

// --- Deaths

void SceneObjMgr::OnObjectDead(MsgData_sObjDeadInfo& death) {
    ActorObj* body = FindArrivedActor(death.ID);
    const auto sceneObj = body ? FindRecord(death.ID) : FindOrAddRecord(death.ID);
    // Players are revived where they lie, and their looks may change until then. Others are announced anew.
    if (sceneObj && (sceneObj->ObjType == EnEntType_None || sceneObj->ObjType == EnEntType_Player ||
                     sceneObj->ObjType == EntType_VirtualPlayer)) {
        std::erase_if(sceneObj->pendingMessages,
                      [](const auto& pending) { return pending.gameEvent == GE_SC_ADDBUFF; });
        // In the next map the player's body is made from PlayerData.
        sceneObj->dead = sceneObj != m_mainPlayerRecord;
        if (!body || !bSceneLoaded)
            (sceneObj == m_mainPlayerRecord ? PlayerData::Instance().BaseAttr : sceneObj->attr)->SetCurHP(0);
    } else {
        RemoveFromLists(death.ID);
    }
    if (body) KillActor(*body, death);
}

void SceneObjMgr::KillActor(ActorObj& actor, const MsgData_sObjDeadInfo& death) {
    ActorObj* killer = CoreEntry::gActorMgr()->GetActorByServerID(death.KillerID);
    auto hit = engine::New<BehitParam>();
    hit->damgageInfo = engine::New<DamageParam>();
    hit->damgageInfo->attackActor = killer;
    hit->damgageInfo->behitActor = &actor;
    hit->damgageInfo->skillID = death.KillerSkillID;
    // These states let no other one follow, but the server has decided that he is dead.
    if (actor.curActorState() == AS_STONE || actor.curActorState() == AS_AIMING)
        actor.EnterState(StateParameter(AS_STAND));
    actor.Hits().Die(death.KillerSkillID, killer, hit, EventParameter::Get());
}

}  // namespace QEND
