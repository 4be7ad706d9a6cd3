// Everything that the server shows the player around him: it comes into the world here, one object a frame and the
// nearest first, changes, and goes. Who is announced stands there once, however often he is announced, and nobody comes
// who has left by then. Reached through CoreEntry::gSceneObjMgr.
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

// Somebody, from the server's first word about him until he leaves. What it says of him stands here, once.
struct SceneObj : engine::Record {
    enum Stage {
        Named,   // he is yet to be announced
        Waits,   // until fewer players are there, or for the beginning of his dungeon
        Queued,  // one comes in a frame
        Loads,   // his body does
        Here,
    };

    static void Describe(engine::Type<SceneObj>& type);
    SceneObj() { attr->SetSpeed(PersonObj::usualSpeed); }

    EnEntType ObjType = EnEntType_None;
    int64_t ObjGuid = 0;
    engine::Ptr<MsgData_sSceneObjectEnterHead> ObjData;  // his place is kept up until he comes
    engine::Ptr<ScenePlayerData> PlayerData;             // until he comes, if he had to wait

    Stage stage = Named;
    engine::Ptr<BaseAttr> attr = engine::New<BaseAttr>();  // his body has the same
    bool dead = false;                                     // whatever is said of his health
    std::optional<engine::Vec2> way;                       // where he walks to meanwhile
    std::optional<int32_t> owner;                          // whose the gather point is by now

    // What others have to hear, too, once he is here: his buffs and states. The last word on each.
    struct Word {
        GameEvent about;
        int64_t which;
        engine::Ptr<MsgData> message;
        double until;
    };
    std::vector<Word> words;
    double since = 0;  // of the last word, while he is only named
};

class SceneObjMgr : public engine::Component {
public:
    using Announcement = engine::Ptr<MsgData_sSceneObjectEnterHead>;

    static int32_t& CreateMaxPlayer();  // other players at a time, but for those of the own team

    static void Describe(engine::Type<SceneObjMgr>& type);

    // Nobody comes in a frame that takes longer; where all of them do, one for each such time.
    float mMaxPrcessingTime = 0.05f;

    engine::Ptr<SceneObj> CacheSceneObj(EnEntType type, int64_t guid, const Announcement& data);
    int32_t GetCacheNumber(int32_t type) const;
    // Of whoever is to come or has come, as he was announced: what has changed since, his body has. None for others.
    Announcement GetEntityData(int64_t serverID) const;
    // Somebody has stopped there, in the server's units. Who is not here yet will appear there.
    void UpdateObjMove(int64_t guid, int32_t x, int32_t y, int32_t dir);
    // Whether somebody may come in this frame.
    bool checkCreateObj() { return Due() > 0; }

    // Whom the server means by an id; none before its first word about him.
    engine::Ptr<SceneObj> Find(int64_t id) const;
    // He is announced by this record.
    engine::Ptr<SceneObj> Learn(EnEntType type, int64_t id, const Announcement& record);
    // Whether his body is still waited for.
    bool Expects(const engine::Ptr<SceneObj>& being) const;
    // His body is here now, and he walks on.
    void Arrive(Entity& entity, SceneObj& being);
    void Arrive(Entity& entity) { Arrive(entity, *Name(entity.ServerID)); }
    // Out of the world, whoever it is: one who is dying once that is over.
    void Remove(Entity& entity);
    // The statues of this map, if it has any.
    void PlaceStatues();

    void OnCreated() override;
    void OnFrame() override;

private:
    void ListenForUpdates();

    // --- Who comes and goes

    void OnSceneBeforeLoading(GameEvent ge, EventParameter* parameter);
    void OnSceneLoaded(GameEvent ge, EventParameter* parameter);
    void OnEnterScene(GameEvent ge, EventParameter* parameter);
    void OnLeaveScene(MsgData_sSceneObjectLeaveNotify& leave);
    void OnLeaveDisapper(MsgData_sSceneObjectDISAPPEA& gone);
    void OnClearObj(GameEvent ge, EventParameter* parameter);
    void OnObjectDead(MsgData_sObjDeadInfo& death);

    void Announce(const Announcement& record);
    // Monsters that were told of before their dungeon stood wait for its beginning, as all others there.
    void HoldMonsters();
    bool HasToWait(const MsgData_sSceneObjectEnterHuman& player) const;
    int32_t OtherPlayers() const;
    // From now on there is somebody with this id.
    engine::Ptr<SceneObj> Name(int64_t id);
    // The body that hears what the server says of somebody; none while he is still to come.
    ActorObj* Body(int64_t id) const;
    // Whoever is announced and not here yet.
    engine::Ptr<SceneObj> Coming(int64_t id) const;
    void Forget(int64_t id);
    int32_t Due();  // how many may come in this frame
    engine::Ptr<SceneObj> Nearest() const;
    void Create(const engine::Ptr<SceneObj>& being);
    void Die(ActorObj& actor, const MsgData_sObjDeadInfo& death);
    void RecycleGone();
    void NextPlayer();

    // --- What is said of somebody who is not here yet

    // Takes the place of what was said about it before; without a message that is over.
    void Keep(int64_t id, GameEvent about, int64_t which, const engine::Ptr<MsgData>& message,
              double until = std::numeric_limits<double>::infinity());
    void Walk(int64_t id, int32_t x, int32_t y);
    void OnMoveTo(MsgData_sOtherMoveTo& move);
    void OnMonsterMoveTo(MsgData_sMonsterMoveTo& move);
    void OnChangePos(MsgData_sChangePos& put);
    void OnChangeDir(MsgData_sOtherChangeDir& turn);
    void OnAddBuff(MsgData_sAddBuffer& buff);
    void OnAddBuffs(MsgData_sAddBufferList& buffs);
    void OnDelBuff(MsgData_sDelBuffer& end);
    static void Say(const SceneObj::Word& word);

    // --- What changes about them

    void OnRoleAttrInfo(MsgData_sRoleAttrInfoNotify& info);
    void OnPlayerShowChanged(MsgData_sPlayerShowChanged& change);
    void CheckPlayerIsChangeClothes(int32_t type);
    void OnProfile(GameEvent ge, EventParameter* parameter);
    void OnRideInfo(GameEvent ge, EventParameter* parameter);
    void OnMagicKeys(GameEvent ge, EventParameter* parameter);
    void OnStateChanged(MsgData_sStateChanged& change);
    void OnRevive(MsgData_sRevive& revive);
    void GetUp(ActorObj& actor);
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);
    // The player is asked how he wants to get up, until he does.
    void WatchTheDead();
    // A team, a guild or the choice whom he fights.
    void OnSidesChanged(GameEvent ge, EventParameter* parameter);
    void OnTriggerTrap(MsgData_sTriggerTrap& sprung);
    void OnSceneObjHongyanLevel(MsgData_sSceneObjHoneYanLevel& level);
    void OnCampEnter(GameEvent ge, EventParameter* parameter);
    void OnCampLeave(GameEvent ge, EventParameter* parameter);
    void OnCampUpdate(GameEvent ge, EventParameter* parameter);
    // False while the camps of the next map are told of: they wait until that stands.
    bool CampsStand(GameEvent ge, const EventParameter& parameter);
    void OnCollectionUpdate(GameEvent ge, EventParameter* parameter);

    int32_t m_map = 0;          // of which the server tells: the next one as soon as it sends the player there
    bool bSceneLoaded = false;  // that stands
    std::vector<engine::Ptr<SceneObj>> mSceneDataList;  // who is there, in the order in which they were named
    engine::Ptr<SceneObj> m_own = engine::New<SceneObj>();
    std::vector<engine::Ref<ActorObj>> mLeaveCache;                          // who dies before he goes
    std::vector<std::pair<GameEvent, engine::Ptr<EventParameter>>> m_camps;  // news of them until the map stands
    double m_asksSince = 0;   // unscaled time; 0 while the player doesn't lie dead
    double mLastTime = 0;     // of the last look whether somebody may come
    double m_heldSince = -1;  // since then all frames were too long; -1 for none
};

}  // namespace QEND
