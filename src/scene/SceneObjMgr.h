// Creates, updates and removes everybody and everything that the server shows the player around him: one object in each
// frame, the nearest first. However often somebody is announced, there is only one of him, and nobody appears who has
// left by then. CoreEntry::gSceneObjMgr returns this object.
#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "actor/PersonObj.h"
#include "core/EventMgr.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace QEND {

struct MsgData_sAddBuffer;
struct MsgData_sAddBufferList;
struct MsgData_sDelBuffer;
struct MsgData_sMonsterMoveTo;
struct MsgData_sSceneObjectDISAPPEA;
struct MsgData_sSceneObjHoneYanLevel;
struct MsgData_sStateChanged;
struct MsgData_sTriggerTrap;

// The announcement of another player who has to wait until fewer are there.
struct ScenePlayerData : engine::Record {
    static void Describe(engine::Type<ScenePlayerData>& type);

    engine::Ptr<MsgData_sSceneObjectEnterHuman> EnterData;
    int64_t Guid() const { return EnterData ? EnterData->Guid : 0; }
};

// Somebody or something that the server shows, from its first message about it until it leaves. All that the server
// says of it before it is here is kept in this record.
struct SceneObj : engine::Record {
    enum Stage {
        Unannounced,  // there were messages about him, but no announcement
        Postponed,    // until fewer players are there, or until his dungeon begins
        Queued,       // his turn comes: one is created in each frame
        BodyLoading,  // his body is being loaded
        InWorld,
    };

    static void Describe(engine::Type<SceneObj>& type);
    SceneObj() { attr->SetSpeed(PersonObj::defaultSpeed); }

    EnEntType ObjType = EnEntType_None;
    int64_t ObjGuid = 0;
    // The server's announcement of the character; the place in it is kept up to date until the character is here.
    engine::Ptr<MsgData_sSceneObjectEnterHead> ObjData;
    engine::Ptr<ScenePlayerData> PlayerData;  // set while he has to wait for other players to leave

    Stage stage = Unannounced;
    engine::Ptr<BaseAttr> attr = engine::New<BaseAttr>();  // his body has the same object
    bool dead = false;                                     // he is dead, whatever messages say about his health
    std::optional<engine::Vec2> destination;               // where he walks to while he is still to come
    std::optional<int32_t> gatherPointOwner;               // the latest owner of a gather point that is still to come

    // A message that his body has to get once it is here: a buff or a state. Only the latest one about each is kept.
    struct PendingMessage {
        GameEvent gameEvent;
        int64_t subjectID;
        engine::Ptr<MsgData> message;
        double expiryTime;
    };
    std::vector<PendingMessage> pendingMessages;
    double lastMessageTime = 0;  // game time of the last message, while he has not been announced
};

class SceneObjMgr : public engine::Component {
public:
    using Announcement = engine::Ptr<MsgData_sSceneObjectEnterHead>;

    static int32_t& CreateMaxPlayer();  // how many players are shown at a time; team mates always are

    static void Describe(engine::Type<SceneObjMgr>& type);

    // The longest frame, in seconds, after which another character is created. After a longer frame none is. If all
    // frames have been longer for half a second, one is created for each time that this fits into the frame.
    float mMaxPrcessingTime = 0.05f;

    engine::Ptr<SceneObj> CacheSceneObj(EnEntType type, int64_t guid, const Announcement& data);
    int32_t GetCacheNumber(int32_t type) const;
    // The record by which somebody was announced, whether he is here or still to come; none for others. Until he comes,
    // his place in it is kept up to date; later changes stand in his body only.
    Announcement GetEntityData(int64_t serverID) const;
    // Changes the place, in the server's units, at which somebody will appear. Does nothing if he is here already.
    void UpdateObjMove(int64_t guid, int32_t x, int32_t y, int32_t dir);
    // Returns whether somebody may be created in this frame. Each call restarts the clock that finds long frames, so a
    // script that calls this in each frame switches off the wait after them.
    bool checkCreateObj() { return UpdateCreationLimit() > 0; }

    // Returns the record with this id; null before the server's first message about it.
    engine::Ptr<SceneObj> FindRecord(int64_t id) const;
    // Takes over the announcement of somebody, and returns his record.
    engine::Ptr<SceneObj> AddOrUpdateRecord(EnEntType type, int64_t id, const Announcement& announcement);
    // Returns whether his body is still being loaded, and wanted.
    bool IsWaitingForBody(const engine::Ptr<SceneObj>& sceneObj) const;
    // Called once his body is here. It gets the messages that were kept for it, and walks on.
    void FinishArrival(Entity& entity, SceneObj& sceneObj);
    void FinishArrival(Entity& entity) { FinishArrival(entity, *FindOrAddRecord(entity.ServerID)); }
    // Removes somebody from the world; a dying character only when his death is over.
    void RemoveOrPostpone(Entity& entity);
    // Shows the statues of this map, if it has any.
    void PlaceStatues();

    void OnCreated() override;
    void OnFrame() override;

private:
    void RegisterEntityChangeHandlers();

    // --- Arrivals and departures

    void OnSceneBeforeLoading(GameEvent ge, EventParameter* parameter);
    void OnSceneLoaded(GameEvent ge, EventParameter* parameter);
    void OnEnterScene(GameEvent ge, EventParameter* parameter);
    void OnLeaveScene(MsgData_sSceneObjectLeaveNotify& leave);
    void OnLeaveDisapper(MsgData_sSceneObjectDISAPPEA& leave);
    void OnClearObj(GameEvent ge, EventParameter* parameter);
    void OnObjectDead(MsgData_sObjDeadInfo& death);

    void HandleAnnouncement(const Announcement& record);
    // Monsters that were announced while the map of their dungeon was loading wait for its beginning, like those that
    // are announced later.
    void PostponeMonsters();
    bool HasToWait(const MsgData_sSceneObjectEnterHuman& player) const;
    int32_t AdmittedOtherPlayerCount() const;
    // Returns the record with this id, and makes one if there is none. Notes that a message about it has come, and
    // removes the records of those who were never announced after such a message.
    engine::Ptr<SceneObj> FindOrAddRecord(int64_t id);
    // Returns the body that gets the server's messages about this id; null while it is still to come.
    ActorObj* FindArrivedActor(int64_t id) const;
    // Returns the record of somebody who was announced and is not here yet; null for others.
    engine::Ptr<SceneObj> FindExpectedRecord(int64_t id) const;
    void RemoveFromLists(int64_t id);
    int32_t UpdateCreationLimit();  // how many may be created in this frame
    engine::Ptr<SceneObj> FindNearestQueued() const;
    void SpawnOrUpdate(const engine::Ptr<SceneObj>& sceneObj);
    void KillActor(ActorObj& actor, const MsgData_sObjDeadInfo& death);
    void FinishDueRemovals();
    // Lets the next player who waits come as soon as there is room. Members of the own team come in any case.
    void AdmitPostponedPlayers();

    // --- Messages about somebody who is not here yet

    // Keeps a message for somebody who has no body yet. It replaces the earlier one about the same thing; without a
    // message that one is dropped.
    void ReplaceMessageForArrival(int64_t id, GameEvent gameEvent, int64_t subjectID,
                                  const engine::Ptr<MsgData>& message,
                                  double expiryTime = std::numeric_limits<double>::infinity());
    void StoreDestinationForArrival(int64_t id, int32_t serverX, int32_t serverY);
    void OnMoveTo(MsgData_sOtherMoveTo& move);
    void OnMonsterMoveTo(MsgData_sMonsterMoveTo& move);
    void OnChangePos(MsgData_sChangePos& change);
    void OnChangeDir(MsgData_sOtherChangeDir& change);
    void OnAddBuff(MsgData_sAddBuffer& buff);
    void OnAddBuffs(MsgData_sAddBufferList& buffs);
    void OnDelBuff(MsgData_sDelBuffer& removal);
    static void DeliverMessage(const SceneObj::PendingMessage& pending);

    // --- Changes

    void OnRoleAttrInfo(MsgData_sRoleAttrInfoNotify& info);
    void OnPlayerShowChanged(MsgData_sPlayerShowChanged& change);
    void CheckPlayerIsChangeClothes(int32_t type);
    void FinishOwnArrival(GameEvent ge, EventParameter* parameter);
    void UpdateOwnBody(GameEvent ge, EventParameter* parameter);
    void UpdateOwnMount(GameEvent ge, EventParameter* parameter);
    void UpdateOwnMagicKey(GameEvent ge, EventParameter* parameter);
    void OnStateChanged(MsgData_sStateChanged& change);
    void OnRevive(MsgData_sRevive& revive);
    void ReviveActor(ActorObj& actor);
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);
    // Asks the player again how he wants to be revived, while he lies dead and nothing has come of it.
    void RepeatReviveQuestionIfDue();
    // The player's team, guild or fighting mode has changed.
    void OnSidesChanged(GameEvent ge, EventParameter* parameter);
    void OnTriggerTrap(MsgData_sTriggerTrap& trigger);
    void OnSceneObjHongyanLevel(MsgData_sSceneObjHoneYanLevel& level);
    void OnCampEnter(GameEvent ge, EventParameter* parameter);
    void OnCampLeave(GameEvent ge, EventParameter* parameter);
    void OnCampUpdate(GameEvent ge, EventParameter* parameter);
    // Keeps the event while the map is loading, and raises it again when the map is there. Returns whether it did.
    bool DeferCampEventIfLoading(GameEvent ge, const EventParameter& parameter);
    void OnCollectionUpdate(GameEvent ge, EventParameter* parameter);

    // The map that the server's messages are about: the next one as soon as it sends the player there.
    int32_t m_mapId = 0;
    bool bSceneLoaded = false;  // the map m_mapId has been loaded
    // All but the player, in the order of the first messages about them.
    std::vector<engine::Ptr<SceneObj>> mSceneDataList;
    engine::Ptr<SceneObj> m_mainPlayerRecord = engine::New<SceneObj>();
    std::vector<engine::Ref<ActorObj>> mLeaveCache;  // dying characters, who are removed after their death
    // Events about camps that came while the map was loading.
    std::vector<std::pair<GameEvent, engine::Ptr<EventParameter>>> m_deferredCampEvents;
    // Unscaled time at which the player was last seen to have a question to answer; 0 while he isn't dead.
    double m_lastReviveQuestionTime = 0;
    double mLastTime = 0;  // unscaled time of the last call of UpdateCreationLimit
    // Unscaled time since which all frames have been too long; -1 if the last one was not.
    double m_slowFramesSince = -1;
};

}  // namespace QEND
