// Everything that the server shows the player around him: it comes into the world here, one object a frame and the
// nearest first, changes, and goes. Who is announced stands there once, however often he is announced, and nobody comes
// who has left by then. Reached through CoreEntry::gSceneObjMgr.
#pragma once

#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <unordered_map>

#include "actor/ActorObj.h"
#include "core/EventMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace QEND {

struct MsgData_sAddBuffer;

// Another player who waits until fewer are there.
struct ScenePlayerData : engine::Record {
    static void Describe(engine::Type<ScenePlayerData>& type);

    engine::Ptr<MsgData_sSceneObjectEnterHuman> EnterData;
    int64_t Guid() const { return EnterData ? EnterData->Guid : 0; }

    int32_t nextMap = 0;  // as in SceneObj
};

// One who is announced.
struct SceneObj : engine::Record {
    static void Describe(engine::Type<SceneObj>& type);

    EnEntType ObjType = EnEntType_None;
    int64_t ObjGuid = 0;
    engine::Ptr<MsgData_sSceneObjectEnterHead> ObjData;
    engine::Ptr<ScenePlayerData> PlayerData;  // until he comes, if he had to wait

    uint64_t place = 0;   // in the queue; 0 once it was its turn
    int32_t nextMap = 0;  // told while the player is on his way to that map
    bool here = false;
    bool dead = false;
    std::optional<engine::Vec2> way;  // where he walks to meanwhile
    std::optional<int32_t> owner;     // whose the gather point is by now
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
    // Of whoever is to come or has come; none for others.
    Announcement GetEntityData(int64_t serverID) const;
    // Of another player, even of one who still has to wait.
    MsgData_sSceneObjectEnterHuman* HumanRecord(int64_t id) const;
    // Somebody has stopped there, in the server's units. Who is not here yet will appear there.
    void UpdateObjMove(int64_t guid, int32_t x, int32_t y, int32_t dir);
    // He is here now, and walks on.
    void Arrive(Entity& entity);
    // Whether somebody may come in this frame.
    bool checkCreateObj() { return Due() > 0; }
    // Out of the world, whoever it is: one who is dying once that is over.
    void Remove(Entity& entity);
    // Whether a player who is announced lies dead by now.
    bool IsDead(int64_t id) const;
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
    void OnLeaveScene(GameEvent ge, EventParameter* parameter);
    void OnLeaveDisapper(GameEvent ge, EventParameter* parameter);
    void OnClearObj(GameEvent ge, EventParameter* parameter);
    void OnObjectDead(GameEvent ge, EventParameter* parameter);
    void OnMove(GameEvent ge, EventParameter* parameter);

    void Announce(const Announcement& record);
    // Monsters that were told of before their dungeon stood wait for its beginning, as all others there.
    void HoldMonsters();
    bool HasToWait(const MsgData_sSceneObjectEnterHuman& player) const;
    // In this map, or in the next one while the player is on his way there.
    int32_t OtherPlayers() const;
    bool IsPlayer(int64_t id) const;
    void Forget(int64_t id);
    int32_t Due();  // how many may come in this frame
    engine::Ptr<SceneObj> Nearest() const;
    void Create(const engine::Ptr<SceneObj>& object);
    void Die(ActorObj& actor, const MsgData_sObjDeadInfo& death);
    void RecycleGone();
    void NextPlayer();
    void LetIn(int64_t id);
    Announcement ToCome(int64_t id) const;

    // --- What is said of somebody who is not here yet

    static constexpr double endless = std::numeric_limits<double>::infinity();

    // The last word on one matter. He hears it when he comes. His place, his life and his looks stand in his record.
    struct Early {
        GameEvent about;
        int64_t which;  // buff, state, figure
        std::function<void()> tell;
        double at, until;
    };

    bool IsHere(int64_t id) const;
    // Takes the place of what was said about it before; without `tell` that is over.
    void Keep(int64_t id, GameEvent about, int64_t which, std::function<void()> tell, double until = endless);
    void KeepBuff(const MsgData_sAddBuffer& buff);
    void OnEarly(GameEvent ge, EventParameter* parameter);
    void TellEarly(int64_t id);
    void ForgetEarly();

    // --- What changes about them

    void OnRoleAttrInfo(GameEvent ge, EventParameter* parameter);
    void OnPlayerShowChanged(GameEvent ge, EventParameter* parameter);
    void CheckPlayerIsChangeClothes(int32_t type);
    void OnProfile(GameEvent ge, EventParameter* parameter);
    void OnRideInfo(GameEvent ge, EventParameter* parameter);
    void OnMagicKeys(GameEvent ge, EventParameter* parameter);
    void OnStateChanged(GameEvent ge, EventParameter* parameter);
    void OnRevive(GameEvent ge, EventParameter* parameter);
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);
    // The player is asked how he wants to get up, until he does.
    void WatchTheDead();
    // A team, a guild or the choice whom he fights.
    void OnSidesChanged(GameEvent ge, EventParameter* parameter);
    void OnTriggerTrap(GameEvent ge, EventParameter* parameter);
    void OnSceneObjHongyanLevel(GameEvent ge, EventParameter* parameter);
    void OnCampEnter(GameEvent ge, EventParameter* parameter);
    void OnCampLeave(GameEvent ge, EventParameter* parameter);
    void OnCampUpdate(GameEvent ge, EventParameter* parameter);
    // False while the camps of the next map are told of: they wait until that stands.
    bool CampsStand(GameEvent ge, const EventParameter& parameter);
    void OnCollectionUpdate(GameEvent ge, EventParameter* parameter);

    std::unordered_map<int64_t, engine::Ptr<SceneObj>> mSceneDataList;  // who is announced
    std::unordered_map<int64_t, std::vector<Early>> m_early;
    std::map<uint64_t, engine::Ptr<SceneObj>> mSceneCache;             // those of them whose turn comes
    std::map<int64_t, engine::Ptr<MsgData_sObjDeadInfo>> mDeathCache;  // who will be dead on arrival
    std::vector<engine::Ref<ActorObj>> mLeaveCache;                    // who dies before he goes
    engine::OrderedMap<int64_t, engine::Ptr<ScenePlayerData>> mBackgroundPlayer;
    struct CampNews {
        GameEvent event;
        int64_t id;
        int32_t type, x, y;
        float size;
        int32_t map;
    };
    std::vector<CampNews> m_camps;  // of the next map
    double m_asksSince = 0;         // unscaled time; 0 while nobody has to be asked
    uint64_t m_lastPlace = 0;
    bool bSceneLoaded = false;
    double mLastTime = 0;     // of the last look whether somebody may come
    double m_heldSince = -1;  // since then all frames were too long; -1 for none
};

}  // namespace QEND
