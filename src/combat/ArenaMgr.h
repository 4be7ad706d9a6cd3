// The arena: one player against another's likeness. Either the server steers the opponent and tells in the end who has
// won, or it names the winner at once and the scripts let both fight here: then they fill in the two fighters and their
// health, call `DoFight`, and what they do to each other follows from their figures, until the loser falls.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Arena.h"
#include "net/msg/Dungeon.h"

namespace engine {
class Transform;
}

namespace QEND {

class ActorObj;
class DamageParam;
struct MsgData_sEnterScene;

// One of the fights before.
struct ArenaRecord : engine::Record {
    static void Describe(engine::Type<ArenaRecord>& type);

    int32_t ID = 0;
    int64_t Time = 0;
    std::string Name;
};

class ArenaMgr : public DataMgr<ArenaMgr> {
public:
    using Fighter = engine::Ptr<MsgData_sResArenaMemVo>;

    static void Describe(engine::Type<ArenaMgr>& type);

    void ResigtNetMsg();

    // --- His place among the others

    engine::Ptr<MsgData_sResMeArenaInfo> mMeArenaInfo;                 // none until the server tells it
    engine::DateTime mMeInfoTime;                                      // when it did
    std::vector<engine::Ptr<MsgData_sResArenaRoleVo>> mChallengeList;  // whom he may challenge, by rank
    std::vector<engine::Ptr<ArenaRecord>> mRecords;                    // the newest first
    bool isRankChange = false;
    bool isRankClick = false;  // scripts set it

    void SendReqArenaInfo() { Send<MsgData_cReqMeArenaInfo>(); }
    void SendReqArenaList(int32_t type) { Send<MsgData_cReqArenaList>(type); }
    // Their own panel is the first one of the next map.
    void SendReqChallenge(int32_t rank);
    void SendReqReward() { Send<MsgData_cReqArenaReward>(); }
    void SendReqRecord() { Send<MsgData_cReqArenaRecord>(); }
    void SendReqBuyTimes() { Send<MsgData_cReqBuyArenaTimes>(); }
    void SendReqBuyCD() { Send<MsgData_cReqBuyArenaCD>(); }

    // --- The fight

    engine::Ptr<MsgData_sResArenaChallenge> mChallengeResult;
    int32_t mFightResult = -1;  // 0 when he wins; -1 before any
    bool IsArenaScene() const;
    void SendReqExitArena();

    // Against one whom the server steers.
    bool IsArena() const { return isArena; }
    engine::Ptr<MsgData_sResEnterArena> ArenaEnemyIds;  // none outside of the arena
    // None while he is not here.
    ActorObj* GetVirtualPlayer() const;

    // One that is fought here. Scripts prepare it before the server has let him in; nothing changes for him until then.
    bool IsArenaFight() const { return isArenaFight && m_wish == Wish::None; }
    void SetIsArenaFight(bool fights) {
        isArenaFight = fights;
        if (!fights) m_wish = Wish::None;
    }
    std::array<Fighter, 2> ArenaFighters;  // the main player is the first
    std::array<int32_t, 2> fighterHP{};
    void DoFight() { isFightOver = false; }
    // To its end at once, or as soon as the server has said who wins.
    void DoSkipFight();
    bool isFightOver = true;
    // The opponent of this one.
    int64_t OpponentOf(int64_t id) const;
    // What he casts next, or -1: of the skills that he can cast now the most important.
    int32_t ChooseSkillID(ActorObj* actor);
    bool IsInCDTime(int64_t casterID, int32_t skillID) const;
    void SetSkillCastTime(int64_t serverID, int32_t skillID, double time) {
        mSkillTimeDict[{serverID, skillID}] = time;
    }
    // A blow has landed.
    void OnSkillDamage(const engine::Ptr<DamageParam>& damageParam);
    // Has the opponent stand in the arena.
    void LoadFigters();
    void LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);

private:
    static constexpr size_t mLocalIndex = 0;

    void OnEnterArena(MsgData_sResEnterArena& msg);
    void OnArenaInfo(MsgData_sResMeArenaInfo& msg);
    void OnArenaList(MsgData_sResArenaList& msg);
    void OnChallengeArena(MsgData_sResArenaChallenge& msg);
    void OnArenaReward(MsgData_sResArenaReward& msg);
    void OnArenaRecord(MsgData_sResArenaRecord& msg);
    void OnBuyTimes(MsgData_sResBuyArenaTimes& msg);
    void OnBuyCD(MsgData_sResBuyArenaCD& msg);
    void OnRankChange(MsgData_sResArenaRankChange& msg);
    void OnEnterScene(MsgData_sEnterScene& msg);
    void OnBeginLoadScene(GameEvent ge, EventParameter* parameter);
    void OnAfterLoadScene(GameEvent ge, EventParameter* parameter);
    void OnFightUILoaded(GameEvent ge, EventParameter* parameter);

    // 0 or 1; somebody else counts as the second.
    size_t IndexOf(int64_t id) const { return ArenaFighters[0] && ArenaFighters[0]->RoleID == id ? 0 : 1; }
    size_t Loser() const { return mFightResult == 0 ? 1 - mLocalIndex : mLocalIndex; }
    ActorObj* ActorOf(size_t index) const;
    static void ShowHealth(ActorObj& fighter, int32_t hp);
    void DoCalHP(size_t index, double damage, bool isCritical);
    void DoFightOver();
    // No fight goes on. The one that he has asked for last may still begin.
    void Leave();
    void ShowResult() const;

    // How far he is on his way to a fight: he has asked for it, then the server lets him in. None again once the map of
    // the arena is being loaded.
    enum class Wish { None, Asked, Granted } m_wish = Wish::None;
    // The server has said who wins. Until then nobody falls here, and whoever wants to see the end waits for it.
    bool m_isDecided = true, m_skips = false;
    bool isArena = false, isArenaFight = false;
    std::map<std::pair<int64_t, int32_t>, double> mSkillTimeDict;  // when each has cast what
};

}  // namespace QEND
