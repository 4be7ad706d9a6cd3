// The crowns that the main player has won, each with the skill that he has chosen for it, and the bosses that guard
// them.
#pragma once

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Growth.h"

namespace QEND {

enum class CROWNSTATE : int32_t {
    CLOSE = 1,  // another crown has to be won first
    FIGHT,      // this crown is won, but has no skill yet
    GAINED,     // this crown is won, and its skill is chosen
    PROCESS     // the next one to win
};

class CrownData : public DataMgr<CrownData> {
public:
    static void Describe(engine::Type<CrownData>& type);

    void RegisterNetMsg();

    engine::OrderedMap<int32_t, int32_t> mCrowns;  // the won crowns with their skills, 0 while none is chosen
    int64_t EnterFightTime = 0;                    // when the player last came to a boss, by the server's clock
    int32_t CurShowCrown = 0;                      // the crown that the panel shows
    int32_t CurTabIndex = 1;                       // the tab that the panel shows

    int32_t GetCrownSkill(int32_t id) const { return Lookup(mCrowns, id); }
    CROWNSTATE GetCrwonState(int32_t id) const;
    // Returns the row of t_crownboss for the present map, 0 without one.
    int32_t CurCrownMapID() const;

    void ReqCrownInfo();
    void ReqwCrownSkillUp(int32_t id, int32_t skillID);
    void ReqCrownFightEnter(int32_t id);
    void ReqCrownFightLeave();

    void OnCrownInfo(MsgData_sResCrownInfo& msg);
    void OnCrownSkillUp(MsgData_sResCrownSkillUp& msg);
    void OnCrownActive(MsgData_sResCrownActive& msg);
    void OnCrownResult(MsgData_sResCrownFightResult& msg);
    void OnEnterFuben(MsgData_sEnterDungeonResult& msg);

private:
    void StoreCrownMapEntryTime(GameEvent = {}, EventParameter* = nullptr);

    // the server has let the player into a dungeon, and no crown's map has begun to load since
    bool m_isEntryPending = false;
};

}  // namespace QEND
