// The crowns that the main player has won, each with the skill that he has chosen for it, and the bosses that guard
// them.
#pragma once

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Growth.h"

namespace QEND {

enum class CROWNSTATE : int32_t {
    CLOSE = 1,  // another one comes first
    FIGHT,      // his, without a skill
    GAINED,     // his
    PROCESS     // the next one to win
};

class CrownData : public DataMgr<CrownData> {
public:
    static void Describe(engine::Type<CrownData>& type);

    void RegisterNetMsg();

    engine::OrderedMap<int32_t, int32_t> mCrowns;  // their skills, 0 while none is chosen
    int64_t EnterFightTime = 0;                    // when he last came to a boss, by the server's clock
    // Of the panel.
    int32_t CurShowCrown = 0;
    int32_t CurTabIndex = 1;

    int32_t GetCrownSkill(int32_t id) const { return Lookup(mCrowns, id); }
    CROWNSTATE GetCrwonState(int32_t id) const;
    // The row of t_crownboss for the present map, 0 without one.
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
    void OnBeginLoadScene(GameEvent = {}, EventParameter* = nullptr);

    bool m_mayEnter = false;  // he was let into a dungeon, and no crown's map has begun to load since
};

}  // namespace QEND
