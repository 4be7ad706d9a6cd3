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
#include "data/Hear.h"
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
constexpr double longestHold = 0.5;  // seconds; if all frames have been long for this time, long frames count as usual
constexpr double earliest = 10;      // seconds that messages about somebody are kept before he is announced
constexpr double endless = std::numeric_limits<double>::infinity();

void TellWho(GameEvent event, int64_t id) {
    auto parameter = EventParameter::Get();
    parameter->longParameter = id;
    Tell(event, parameter);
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
    // This manager may be made only when the first map announces somebody. Then it has missed the event that names the
    // map.
    if (MapMgr::Instance().Entering()) m_map = MapMgr::Instance().EnterMapId;
    for (GameEvent leaving :
         {GE_BEFORE_LOADSCENE, GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN, GE_BEGIN_LOADSCENE_CREATE_ROLE})
        Hear<&SceneObjMgr::OnSceneBeforeLoading>(leaving, *this);
    Hear<&SceneObjMgr::OnSceneLoaded>(GE_AFTER_LOADSCENE, *this);
    Hear<&SceneObjMgr::OnEnterScene>(GE_OBJ_ENTER_SCENE, *this);
    Hear<&SceneObjMgr::OnLeaveScene>(GE_OBJ_LEAVE_SCENE, *this);
    Hear<&SceneObjMgr::OnLeaveDisapper>(GE_OBJ_Disapper, *this);
    Hear<&SceneObjMgr::OnClearObj>(GE_OBJ_CLEAR, *this);
    Hear<&SceneObjMgr::OnObjectDead>(GE_SC_OBJ_DEAD, *this);
    Hear<&SceneObjMgr::OnMoveTo>(GE_OTHER_MOVE_TO, *this);
    Hear<&SceneObjMgr::OnMonsterMoveTo>(GE_MONSTER_MOVE_TO, *this);
    Hear<&SceneObjMgr::OnChangePos>(GE_CHANGE_POS, *this);
    Hear<&SceneObjMgr::OnChangeDir>(GE_OTHER_CHANGE_DIR, *this);
    Hear<&SceneObjMgr::OnAddBuff>(GE_SC_ADDBUFF, *this);
    Hear<&SceneObjMgr::OnAddBuffs>(GE_SC_ADDBUFFList, *this);
    Hear<&SceneObjMgr::OnDelBuff>(GE_SC_DELBUFF, *this);
    ListenForUpdates();
}

int32_t& SceneObjMgr::CreateMaxPlayer() {
    struct Most {
        int32_t players = 5;
    };
    return engine::Shared<Most>().players;
}

// --- The map

// The server sends the player to another map, and its messages are about that one from now on. In the role selection
// and at the login there is no map.
void SceneObjMgr::OnSceneBeforeLoading(GameEvent ge, EventParameter*) {
    const bool toMap = ge == GE_BEFORE_LOADSCENE || ge == GE_BEGIN_LOADSCENE;
    const int32_t map = toMap ? MapMgr::Instance().EnterMapId : 0;
    if (toMap && map == m_map && !bSceneLoaded) return;  // he has left for it already
    m_map = map;
    bSceneLoaded = false;
    mSceneDataList.clear();
    DungeonMgr::Instance().monsterList.clear();
    m_camps.clear();
    if (toMap)
        m_own->stage = SceneObj::Unannounced;  // he gets another body there
    else
        m_own = engine::New<SceneObj>();
    mLeaveCache.clear();
    NpcMgr::Instance().Clear();
    StatueMgr::Instance().Clear();
}

void SceneObjMgr::OnSceneLoaded(GameEvent, EventParameter*) {
    bSceneLoaded = true;
    if (IsDungeon()) HoldMonsters();
    for (const auto& [event, told] : std::exchange(m_camps, {})) Tell(event, told);
}

void SceneObjMgr::HoldMonsters() {
    for (const auto& being : std::vector(mSceneDataList)) {
        if (being->stage != SceneObj::Queued || being->ObjType != EnEntType_Monster) continue;
        being->stage = SceneObj::Waits;
        DungeonMgr::Instance().AddMonster(being->ObjData.As<MsgData_sSceneObjectEnterMonster>());
    }
}

void SceneObjMgr::OnClearObj(GameEvent, EventParameter*) {
    DungeonMgr::Instance().monsterList.clear();
    // The server announces drops that still lie there again.
    for (const auto& being : std::exchange(mSceneDataList, {})) {
        if (being->ObjType == EnEntType_Item) TellWho(GE_OBJ_ITEM_LEAVE, being->ObjGuid);
    }
    m_camps.clear();
    m_own->words.clear();
    // People who patrol are announced again, too.
    NpcMgr::Instance().Clear();
    auto actors = CoreEntry::gActorMgr();
    engine::Ref<PlayerObj> own = actors->MainPlayer;
    // The opponent in an arena fight that this client decides stays: the server will not announce him again.
    const ArenaMgr& arena = ArenaMgr::Instance();
    engine::Ref<ActorObj> opponent =
        own && arena.IsArenaFight() ? actors->GetPlayerActorByServerID(arena.OpponentOf(own->ServerID)) : nullptr;
    if (own && own->m_SelectTargetObject && own->m_SelectTargetObject != opponent) own->SelectTarget(nullptr);
    // The server sends the buffs that he still has again.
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
    if (auto drop = record.As<MsgData_sSceneObjectEnterItem>()) {
        if (drop->Owner != RoleUtility::CurRoleID()) return;
        CacheSceneObj(type, record->Guid, record);
        auto parameter = Numbers(drop->ConfigID, drop->Count);
        parameter->longParameter = drop->Source;
        return Tell(GE_ITEM_DROP, parameter);
    }
    const auto known = Find(record->Guid);
    if (auto player = record.As<MsgData_sSceneObjectEnterHuman>(); player && HasToWait(*player)) {
        if (known && known->stage == SceneObj::Waits) return log::Error("玩家已经在缓存中 guid:{0}", record->Guid);
        const auto waiting = TakeAnnouncement(type, record->Guid, record);
        waiting->stage = SceneObj::Waits;
        waiting->PlayerData = engine::New<ScenePlayerData>();
        waiting->PlayerData->EnterData = player;
        return;
    }
    // While the map is loading it is not known whether it is a dungeon. HoldMonsters looks after its monsters then.
    const bool here = known && known->stage == SceneObj::Here;
    if (type == EnEntType_Monster && !here && bSceneLoaded && IsDungeon()) {
        TakeAnnouncement(type, record->Guid, record)->stage = SceneObj::Waits;
        return DungeonMgr::Instance().AddMonster(record.As<MsgData_sSceneObjectEnterMonster>());
    }
    CacheSceneObj(type, record->Guid, record);
}

int32_t SceneObjMgr::OtherPlayers() const {
    // Players who were let in but are not here yet: it isn't their turn, or their bodies are still loading.
    auto coming = static_cast<int32_t>(std::ranges::count_if(mSceneDataList, [&](const auto& being) {
        return being->ObjType == EnEntType_Player &&
               (being->stage == SceneObj::Queued || being->stage == SceneObj::Loads);
    }));
    if (!bSceneLoaded) return coming;
    return static_cast<int32_t>(CoreEntry::gActorMgr()->GetAllPlayerActors().size()) + coming - 1;
}

bool SceneObjMgr::HasToWait(const MsgData_sSceneObjectEnterHuman& player) const {
    const auto known = Find(player.Guid);
    if (TeamData::Instance().IsInTeam(player.Guid)) return false;
    if (known && known->stage != SceneObj::Unannounced) return known->stage == SceneObj::Waits;
    return OtherPlayers() >= CreateMaxPlayer();
}

engine::Ptr<SceneObj> SceneObjMgr::Find(int64_t id) const {
    if (id == 0) return nullptr;  // without an id, each announcement is about somebody else
    if (id == RoleUtility::CurRoleID()) return m_own;
    return engine::Find(mSceneDataList, id, &SceneObj::ObjGuid);
}

engine::Ptr<SceneObj> SceneObjMgr::FindOrAdd(int64_t id) {
    const double now = GameTime();
    std::erase_if(mSceneDataList, [now](const auto& being) {
        return being->stage == SceneObj::Unannounced && now - being->since > earliest;
    });
    auto being = Find(id);
    if (!being) {
        being = engine::New<SceneObj>();
        being->ObjGuid = id;
        mSceneDataList.push_back(being);
    }
    being->since = now;
    return being;
}

engine::Ptr<SceneObj> SceneObjMgr::TakeAnnouncement(EnEntType type, int64_t id, const Announcement& record) {
    auto being = FindOrAdd(id);
    // The main player is not made from such a record. Scripts may pass no record, or one of another kind.
    if (being == m_own || !SceneLoader::IsOf(type, record)) return being;
    // Somebody who has waited keeps what was said about him since.
    if (being->ObjData == record && being->stage != SceneObj::Here) return being;
    const auto human = record.As<MsgData_sSceneObjectEnterHuman>();
    const bool dead = human && human->MaxHp > 0 && human->CurHp <= 0;
    // Earlier messages about this id are out of date: he has been revived, or the id is somebody else's now.
    if ((being->dead && !dead) || (being->stage != SceneObj::Unannounced && being->ObjType != type)) {
        std::erase(mSceneDataList, being);
        being = FindOrAdd(id);
    }
    being->ObjType = type;
    being->ObjData = record;
    being->dead = dead;
    being->way.reset();
    SceneLoader::Read(*being);
    return being;
}

engine::Ptr<SceneObj> SceneObjMgr::CacheSceneObj(EnEntType type, int64_t guid, const Announcement& data) {
    const auto being = TakeAnnouncement(type, guid, data);
    if (!being->ObjData) return being;
    // Somebody who is here already only takes over what is new about him.
    if (being->stage == SceneObj::Here)
        Create(being);
    else
        being->stage = SceneObj::Queued;
    return being;
}

int32_t SceneObjMgr::GetCacheNumber(int32_t type) const {
    return static_cast<int32_t>(std::ranges::count_if(
        mSceneDataList, [&](const auto& being) { return being->stage == SceneObj::Queued && being->ObjType == type; }));
}

SceneObjMgr::Announcement SceneObjMgr::GetEntityData(int64_t serverID) const {
    const auto being = Find(serverID);
    return being ? being->ObjData : nullptr;
}

bool SceneObjMgr::Expects(const engine::Ptr<SceneObj>& being) const {
    return being->stage == SceneObj::Loads && engine::Contains(mSceneDataList, being);
}

ActorObj* SceneObjMgr::Body(int64_t id) const {
    // The body may be of somebody whom the server has not announced. On the way to another map only the player counts,
    // who still has his old body.
    const bool here = MapMgr::Instance().Entering() ? Find(id) == m_own : !Coming(id);
    return here ? CoreEntry::gActorMgr()->GetActorByServerID(id) : nullptr;
}

// --- Messages that come too early

engine::Ptr<SceneObj> SceneObjMgr::Coming(int64_t id) const {
    const auto being = Find(id);
    return being && being->ObjData && being->stage != SceneObj::Here ? being : nullptr;
}

void SceneObjMgr::UpdateObjMove(int64_t guid, int32_t x, int32_t y, int32_t dir) {
    const auto being = Coming(guid);
    if (!being) return;
    being->ObjData->PosX = x;
    being->ObjData->PosY = y;
    being->ObjData->Dir = dir;
    being->way.reset();
}

void SceneObjMgr::Walk(int64_t id, int32_t x, int32_t y) {
    const auto being = Coming(id);
    if (!being) return;
    const auto& from = *being->ObjData;
    // Somebody who appears soon is seen to walk there. Somebody who has to wait longer will have arrived.
    if (being->stage != SceneObj::Waits) {
        const engine::Vec3 place = CommonTools::ServerPosToClient(x, y);
        being->way = engine::Vec2{place.x, place.z};
    } else if (x != from.PosX || y != from.PosY) {
        UpdateObjMove(id, x, y, ToServer(std::atan2(x - 1.0 * from.PosX, y - 1.0 * from.PosY)));
    }
}

void SceneObjMgr::OnMoveTo(MsgData_sOtherMoveTo& move) { Walk(move.RoleID, move.DestX, move.DestY); }
void SceneObjMgr::OnMonsterMoveTo(MsgData_sMonsterMoveTo& move) { Walk(move.RoleID, move.DestX, move.DestY); }

void SceneObjMgr::OnChangePos(MsgData_sChangePos& put) {
    const auto being = Coming(put.RoleID);
    if (being && std::isfinite(put.PosX) && std::isfinite(put.PosY))
        UpdateObjMove(put.RoleID, ToServer(put.PosX), ToServer(put.PosY), being->ObjData->Dir);
}

void SceneObjMgr::OnChangeDir(MsgData_sOtherChangeDir& turn) {
    const auto being = Coming(turn.GUID);
    if (being && std::isfinite(turn.Dir)) being->ObjData->Dir = ToServer(turn.Dir);
}

void SceneObjMgr::KeepMessage(int64_t id, GameEvent about, int64_t which, const engine::Ptr<MsgData>& message,
                              double until) {
    // A character's body gets the message itself. On the way to the next map the player still has his old body: the
    // message is kept for the new one.
    if (Body(id) && (bSceneLoaded || m_own->stage == SceneObj::Here)) return;
    auto& words = FindOrAdd(id)->words;
    std::erase_if(words, [&, now = GameTime()](const SceneObj::Word& old) {
        return (old.about == about && old.which == which) || old.until <= now;
    });
    if (message) words.push_back({about, which, message, until});
}

void SceneObjMgr::OnAddBuff(MsgData_sAddBuffer& buff) {
    if (const auto being = Find(buff.TargetID); being && being->dead) return;  // the dead have no buffs
    KeepMessage(buff.TargetID, GE_SC_ADDBUFF, buff.BufferInstanceID, engine::New<MsgData_sAddBuffer>(buff),
                buff.Life > 0 ? GameTime() + buff.Life / 1000.0 : endless);
}

void SceneObjMgr::OnAddBuffs(MsgData_sAddBufferList& buffs) {
    MsgData_sAddBuffer buff;
    buff.TargetID = buffs.TargetID;
    for (const auto& each : buffs.BufferList) {
        if (!each) continue;
        buff.BufferInstanceID = each->BufferInstanceID;
        buff.BufferTemplateID = each->BufferTemplateID;
        buff.Life = each->Life;
        OnAddBuff(buff);
    }
}

void SceneObjMgr::OnDelBuff(MsgData_sDelBuffer& end) {
    // The player's screen may still show his buff, so its end is kept as well.
    const bool own = Find(end.TargetID) == m_own;
    KeepMessage(end.TargetID, GE_SC_ADDBUFF, end.BufferInstanceID, own ? engine::Ptr<MsgData>(&end) : nullptr);
}

void SceneObjMgr::Say(const SceneObj::Word& word) {
    if (auto state = word.message.As<MsgData_sStateChanged>()) return Tell(GE_STATE_CHANGED, *state);
    const double left = word.until - GameTime();
    if (left <= 0) return;
    auto buff = word.message.As<MsgData_sAddBuffer>();
    if (buff && buff->Life > 0) buff->Life = engine::ToInt(left * 1000);
    CoreEntry::gSkillMgr()->EventFunction(buff ? GE_SC_ADDBUFF : GE_SC_DELBUFF,
                                          EventParameter::Get(word.message).Get());
}

void SceneObjMgr::Arrive(Entity& entity, SceneObj& being) {
    being.stage = SceneObj::Here;
    for (const auto& word : std::exchange(being.words, {})) engine::Guard("what was said early", [&] { Say(word); });
    auto* actor = dynamic_cast<ActorObj*>(&entity);
    if (actor && being.dead && !actor->IsDeath()) actor->LieDead();
    if (auto* point = dynamic_cast<CollectionObj*>(&entity); point && being.owner)
        point->Change(static_cast<CollectionType>(*std::exchange(being.owner, std::nullopt)));
    // People who patrol find their way themselves.
    const auto walker = actor && being.way ? actor->m_move.As<ServerMoveAgent>() : nullptr;
    if (walker) walker->OnMonsterMoveTo(*std::exchange(being.way, std::nullopt));
}

// --- One object in each frame

void SceneObjMgr::OnFrame() {
    WatchTheDead();
    if (!bSceneLoaded) return;
    RecycleGone();
    NextPlayer();
    auto next = Nearest();
    for (int32_t due = next ? Due() : 0; next && due > 0; --due) {
        Create(next);
        next = Nearest();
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

// Returns who comes next: the one nearest to the player, as he can hurt him first.
engine::Ptr<SceneObj> SceneObjMgr::Nearest() const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const engine::Vec3 from = player ? player->GetPosition() : engine::Vec3();
    engine::Ptr<SceneObj> nearest;
    float least = 0;
    for (const auto& being : mSceneDataList) {
        if (being->stage != SceneObj::Queued) continue;
        const auto& record = being->ObjData;  // null if a script has taken it away
        const engine::Vec3 way = record ? CommonTools::ServerPosToClient(record->PosX, record->PosY) - from : from;
        const float distance = way.x * way.x + way.z * way.z;
        if (nearest && distance >= least) continue;
        nearest = being;
        least = distance;
    }
    return nearest;
}

void SceneObjMgr::Create(const engine::Ptr<SceneObj>& being) {
    being->PlayerData = nullptr;
    engine::Guard("one who is announced", [&] {
        if (being->ObjType != EnEntType_Item) {
            CoreEntry::gSceneLoader()->Load(being, false);
            return;
        }
        being->stage = SceneObj::Here;
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(being->ObjData);
        Tell(GE_OBJ_ITEM_ENTER, parameter);
    });
    PlaceStatues();
}

void SceneObjMgr::PlaceStatues() {
    if (bSceneLoaded && MapMgr::Instance().EnterMapId == mapOfStatues) CoreEntry::gSceneLoader()->LoadStatue();
}

// --- Who goes

void SceneObjMgr::Forget(int64_t id) {
    std::erase(mSceneDataList, Find(id));
    DungeonMgr::Instance().RemoveMonster(id);
}

void SceneObjMgr::OnLeaveScene(MsgData_sSceneObjectLeaveNotify& leave) {
    const auto id = static_cast<int64_t>(leave.ObjectID);
    auto actors = CoreEntry::gActorMgr();
    if (leave.ObjectType == EnEntType_NPC) {
        ActorObj* npc = actors->GetActorByServerID(id);
        if (npc && !npc->IsDeath() && NpcMgr::isAutoMove(npc->ConfigID)) return;
    }
    const bool lies = !Coming(id);
    Forget(id);
    if (!bSceneLoaded) return;

    // A body may be here although the same id has been announced anew.
    auto placed = CoreEntry::gEntityMgr();
    switch (leave.ObjectType) {
        case EnEntType_Item:
            if (lies) TellWho(GE_OBJ_ITEM_LEAVE, id);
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

// Lets the next player who waits come as soon as there is room. Members of the own team come in any case.
void SceneObjMgr::NextPlayer() {
    bool room = OtherPlayers() < CreateMaxPlayer();
    for (const auto& being : mSceneDataList) {
        const bool parked = being->stage == SceneObj::Waits && being->PlayerData;
        if (!parked || (!room && !TeamData::Instance().IsInTeam(being->ObjGuid))) continue;
        being->stage = SceneObj::Queued;
        room = false;
    }
}

void SceneObjMgr::OnLeaveDisapper(MsgData_sSceneObjectDISAPPEA& gone) {
    for (int64_t id : gone.ObjectID) {
        // While the map is loading, only bodies of the last one are there.
        ActorObj* actor = bSceneLoaded ? CoreEntry::gActorMgr()->GetActorByServerID(id) : nullptr;
        // Somebody new with the id of a dead body may be on his way. The message is about him only if the body was told
        // to go before.
        const bool dead = actor && actor->IsDeath() && !engine::Contains(mLeaveCache, engine::Ref(actor));
        if (actor && (IsDying(*actor) || actor->ListedAs() == ActorList::Monsters)) Remove(*actor);
        // A monster that is still to come would appear and never go.
        if (const auto being = Find(id); being && !dead && being->ObjType == EnEntType_Monster) Forget(id);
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
    TellWho(GE_ACTOR_REMOVE, id);
    if (player) TellWho(GE_OTHERPLAYER_LEAVE, id);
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

void SceneObjMgr::OnObjectDead(MsgData_sObjDeadInfo& death) {
    ActorObj* body = Body(death.ID);
    const auto being = body ? Find(death.ID) : FindOrAdd(death.ID);
    // Players are revived where they lie, and their looks may change until then. Others are announced anew.
    if (being && (being->ObjType == EnEntType_None || being->ObjType == EnEntType_Player ||
                  being->ObjType == EntType_VirtualPlayer)) {
        std::erase_if(being->words, [](const auto& word) { return word.about == GE_SC_ADDBUFF; });
        // In the next map the player's body is made from PlayerData.
        being->dead = being != m_own;
        if (!body || !bSceneLoaded) (being == m_own ? PlayerData::Instance().BaseAttr : being->attr)->SetCurHP(0);
    } else {
        Forget(death.ID);
    }
    if (body) Die(*body, death);
}

void SceneObjMgr::Die(ActorObj& actor, const MsgData_sObjDeadInfo& death) {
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
