// The arena: one player against another's likeness. Either the server steers the opponent and tells in the end who has
// won, or it names the winner at once and the scripts let both fight here: then they fill in the two fighters and their
// health, call `DoFight`, and this class computes each blow from their attributes, until the loser falls.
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

// A past arena fight of the player, as the server tells it.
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

    // --- The ranking

    engine::Ptr<MsgData_sResMeArenaInfo> mMeArenaInfo;                 // none until the server tells it
    engine::DateTime mMeInfoTime;                                      // when the server has told it
    std::vector<engine::Ptr<MsgData_sResArenaRoleVo>> mChallengeList;  // those whom the player may challenge, by rank
    std::vector<engine::Ptr<ArenaRecord>> mRecords;                    // the newest first
    bool isRankChange = false;
    bool isRankClick = false;  // scripts set it

    void SendReqArenaInfo() { Send<MsgData_cReqMeArenaInfo>(); }
    void SendReqArenaList(int32_t type) { Send<MsgData_cReqArenaList>(type); }
    // Challenges the player of this rank. The arena's panel will be the first one of the next map.
    void SendReqChallenge(int32_t rank);
    void SendReqReward() { Send<MsgData_cReqArenaReward>(); }
    void SendReqRecord() { Send<MsgData_cReqArenaRecord>(); }
    void SendReqBuyTimes() { Send<MsgData_cReqBuyArenaTimes>(); }
    void SendReqBuyCD() { Send<MsgData_cReqBuyArenaCD>(); }

    // --- The fight

    engine::Ptr<MsgData_sResArenaChallenge> mChallengeResult;
    int32_t mFightResult = -1;  // 0: the player has won; -1: there was no fight yet
    bool IsArenaScene() const;
    void SendReqExitArena();

    // Returns whether the player is in an arena fight in which the server steers the opponent.
    bool IsArena() const { return isArena; }
    engine::Ptr<MsgData_sResEnterArena> ArenaEnemyIds;  // none outside of the arena
    // Returns the opponent whom the server steers; null while he has no body here.
    ActorObj* GetVirtualPlayer() const;

    // Returns whether the player is in a fight that this client decides itself. Scripts set it before the server has
    // let him in; it stays false until the arena loads.
    bool IsArenaFight() const { return isArenaFight && m_arenaRequest == ArenaRequest::None; }
    void SetIsArenaFight(bool fights) {
        isArenaFight = fights;
        if (!fights) m_arenaRequest = ArenaRequest::None;
    }
    std::array<Fighter, 2> ArenaFighters;  // the main player is the first
    std::array<int32_t, 2> fighterHP{};
    void DoFight() { isFightOver = false; }
    // Ends the fight without showing the rest: at once if the server has said who wins, else as soon as it does.
    void DoSkipFight();
    bool isFightOver = true;
    // Returns the role id of this fighter's opponent; 0 without one.
    int64_t FindOpponentID(int64_t roleID) const;
    // Returns the skill that this fighter casts next, or -1: of those that aren't cooling down, the one with the
    // highest "priority". Its cooldown begins with this call.
    int32_t ChooseSkillID(ActorObj* actor);
    bool IsInCDTime(int64_t casterID, int32_t skillID) const;
    void SetSkillCastTime(int64_t serverID, int32_t skillID, double time) {
        mSkillTimeDict[{serverID, skillID}] = time;
    }
    // Computes the damage of a blow that has landed, and takes it from the fighter's health.
    void OnSkillDamage(const engine::Ptr<DamageParam>& damageParam);
    // Creates the opponent's body in the arena, from `ArenaFighters`.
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
    void ClearRequestWhenArenaLoadBegins(GameEvent ge, EventParameter* parameter);
    void OnAfterLoadScene(GameEvent ge, EventParameter* parameter);
    void OnFightUILoaded(GameEvent ge, EventParameter* parameter);

    // Returns the index of a fighter in `ArenaFighters`; anybody but the first counts as the second.
    size_t FighterIndexOrSecond(int64_t roleID) const {
        return ArenaFighters[0] && ArenaFighters[0]->RoleID == roleID ? 0 : 1;
    }
    // Returns who loses by the last result that the server has sent; before the first one, the main player.
    size_t LoserIndex() const { return mFightResult == 0 ? 1 - mLocalIndex : mLocalIndex; }
    ActorObj* FindFighterActor(size_t index) const;
    static void SetHealthUnlessMainPlayer(ActorObj& fighter, int32_t hp);
    void DoCalHP(size_t index, double damage, bool isCritical);
    void DoFightOver();
    // Ends the present fight. One that the player has asked for since may still begin.
    void ForgetCurrentFight();
    void ShowResult() const;

    // The player's way into the arena: he has asked for a fight, then the server lets him in. `None` again once the
    // arena's map is being loaded.
    enum class ArenaRequest { None, Asked, Granted } m_arenaRequest = ArenaRequest::None;
    // m_isWinnerKnown: the server has said who wins; until then nobody dies here. m_skipWhenWinnerKnown: DoSkipFight
    // waits for that.
    bool m_isWinnerKnown = true, m_skipWhenWinnerKnown = false;
    bool isArena = false, isArenaFight = false;
    std::map<std::pair<int64_t, int32_t>, double> mSkillTimeDict;  // game time of the last cast, by fighter and skill
};

}  // namespace QEND
