// The arena: one player against another's likeness. Either the server fights for that one, or the scripts let both
// fight here: then they fill in the two fighters, and what they do to each other follows from their figures.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Arena.h"
#include "net/msg/Dungeon.h"

namespace QEND {

class ActorObj;
class DamageParam;

class ArenaMgr : public DataMgr<ArenaMgr> {
public:
    using Fighter = engine::Ptr<MsgData_sResArenaMemVo>;

    static void Describe(engine::Type<ArenaMgr>& type);

    void ResigtNetMsg();

    // --- Against one whom the server steers

    engine::Ptr<MsgData_sResEnterArena> ArenaEnemyIds;  // none outside of the arena
    bool IsArena() const { return isArena; }
    // None while he is not here.
    ActorObj* GetVirtualPlayer() const;
    void SendReqExitArena();

    // --- Here

    std::array<Fighter, 2> ArenaFighters;
    bool IsArenaFight() const { return isArenaFight; }
    void SetIsArenaFight(bool fights) { isArenaFight = fights; }
    // The opponent of this one.
    int64_t GetAttackID(int64_t id) const;
    // What he casts next, or -1: of the skills that he can cast now the most important.
    int32_t ChooseSkillID(ActorObj* actor);
    bool IsInCDTime(int64_t casterID, int32_t skillID) const;
    void SetSkillCastTime(int64_t serverID, int32_t skillID, double time) {
        mSkillTimeDict[{serverID, skillID}] = time;
    }
    // A blow has landed.
    void OnSkillDamage(const engine::Ptr<DamageParam>& damageParam);

private:
    void OnEnterArena(MsgData_sResEnterArena& msg);
    // 0 or 1; somebody else counts as the second.
    size_t IndexOf(int64_t id) const { return ArenaFighters[0] && ArenaFighters[0]->RoleID == id ? 0 : 1; }

    bool isArena = false, isArenaFight = false;
    std::map<std::pair<int64_t, int32_t>, double> mSkillTimeDict;  // when each has cast what
};

}  // namespace QEND
