// The activities of the hour: which are open and where. The world bosses are among them, with the players who hurt them
// most, and the treasures that one may dig for afterwards.
#pragma once

#include <map>

#include "config/ConfigTables.h"
#include "data/DataMgr.h"
#include "net/msg/Arena.h"
#include "net/msg/Boss.h"
#include "net/msg/Quest.h"

namespace QEND {

class ActivityMgr : public DataMgr<ActivityMgr> {
public:
    static void Describe(engine::Type<ActivityMgr>& type);

    void RegisterNetMsg();

    int32_t CurActiveId = 0;  // the activity that the player is in; 0: none
    template <class T>
    using ById = std::map<int32_t, engine::Ptr<T>>;
    ById<MsgData_sActivityStateList> list;   // only what t_activity shows
    ById<MsgData_sActivityStateList> list1;  // those of `list` that have been open or announced
    ById<MsgData_sActivityList> list2;       // how often the player was in each today
    ById<MsgData_sWorldBossList> worldBossList;
    ById<MsgData_sWorldBossHurtList> worldBossHurts;  // by rank, from 1
    ById<MsgData_sBossWabaoList> wabaoList;           // by the boss's id

    engine::Ptr<MsgData_sActivityStateList> GetCurActivyMsg(int32_t activityId) const;
    engine::Ptr<MsgData_sBossWabaoList> GetCurWabaoMsg(int32_t bossId) const;
    // Returns the activity in a map; 0 if there is none.
    int32_t GetCurMapActivyId(int32_t mapId) const;
    bool bShow(int32_t id) const { return Column<bool>(FindRow(CacheExtConfig(), id), "show"); }

    void Send_CW_WorldBoss() { Send<MsgData_cWorldBoss>(); }
    void Send_CS_ActivityEnter(int32_t activityId, int32_t param) { Send<MsgData_cActivityEnter>(activityId, param); }
    void Send_CS_ActivityQuit(int32_t activityId) { Send<MsgData_cActivityQuit>(activityId); }
    void Send_CS_GetWaBaoList() { Send<MsgData_cWaBaoList>(); }
    void Send_CS_GetWaBaoReward(int32_t bossId, int32_t type) { Send<MsgData_cGetWaBaoReward>(bossId, type); }

private:
    static const ConfigRows& CacheExtConfig();

    void OnActivityState(MsgData_sActivityState& msg);
    void OnWorldBoss(MsgData_sWorldBoss& msg);
    void OnActivityEnter(MsgData_sActivityEnter& msg);
    void OnActivityQuit(MsgData_sActivityQuit& msg);
    void OnActivity(MsgData_sActivity& msg);
    void OnActivityFinish(MsgData_sActivityFinish& msg);
    void OnWorldBossHurt(MsgData_sWorldBossHurt& msg);
    void OnWaBaoList(MsgData_sWaBaoList& msg);
    void OnGetWaBaoReward(MsgData_sGetWaBaoReward& msg);
};

}  // namespace QEND
