// The wanted men. The player looks for one at a time, fights him and gets a reward, a few times each day.
#pragma once

#include <vector>

#include "data/DataMgr.h"
#include "engine/base/Find.h"
#include "net/msg/Activity.h"
#include "net/msg/Quest.h"

namespace QEND {

class TongJiMgr : public DataMgr<TongJiMgr> {
public:
    // The changes that GE_CC_TongJiUpdate tells.
    enum class TongJiEnum : int32_t {
        info = 1,
        diffRefresh,
        accept,
        noticeReward,
        getReward,
        giveup,
        listRefresh,
        timeReset,
        getBoxReward,
        subTask
    };

    static void Describe(engine::Type<TongJiMgr>& type);

    void RegisterNetMsg();
    void ResetData() { DataMgr::ResetData<&TongJiMgr::info>(); }

    engine::Ptr<MsgData_sTongJiInfo> info = engine::New<MsgData_sTongJiInfo>();
    std::vector<int32_t> boxIds;  // the boxes that have been taken already
    bool IsHaveBoxId(int32_t boxId) const { return engine::Contains(boxIds, boxId); }
    bool IsOpenNpcTask = false;  // the player is on his way to a wanted man; scripts set it

    // Returns the seconds until there are other wanted men to choose from.
    int32_t GetCurLeftTime() const { return SecondsLeft(leftTime, NowTime); }
    engine::DateTime NowTime = engine::DateTime::LocalNow();  // since when `leftTime` runs
    int32_t leftTime = 900;

    void Send_CS_AcceptTongJi(int32_t id) { Send<MsgData_cAcceptTongJi>(id); }
    void Send_CS_TongJiRefresh(int32_t type);
    void Send_CS_GetTongJiReward(int32_t id, int32_t type) { Send<MsgData_cGetTongJiReward>(id, type); }
    void Send_CS_GetTongJiBox(int32_t level);
    void Send_CS_GiveUpTongJi(int32_t id) { Send<MsgData_cGiveupTongJi>(id); }
    void Send_CS_RefreshState() { Send<MsgData_cTongJiRefreshState>(); }

private:
    void OnTongJiInfo(MsgData_sTongJiInfo& msg);
    void OnTongJiLvlRefreshResult(MsgData_sTongJiLvlRefreshResult& msg);
    void OnAcceptTongJiResult(MsgData_sAcceptTongJiResult& msg);
    void OnFinishTongJi(MsgData_sFinishTongJi& msg);
    void OnGetTongJiReward(MsgData_sGetTongJiReward& msg);
    void OnGiveupTongJiResult(MsgData_sGiveupTongJiResult& msg);
    void OnRefreshTongJiList(MsgData_sRefreshTongJiList& msg);
    void OnGetTongJiBoxResult(MsgData_sGetTongJiBoxResult& msg);
    void OnTongJiRefreshState(MsgData_sTongJiRefreshState& msg);
    void OnTongJiSubTaskRefresh(MsgData_sTongJiSubTaskRefresh& msg);

    // Raises GE_CC_TongJiUpdate and, except for a box's reward, GE_CC_OtherQuestIdChange; nothing goes to the server.
    void SendMsg(int32_t enumType, const engine::Ptr<MsgData>& msg, int32_t id);
    void RaiseChangeEvents(TongJiEnum change) { SendMsg(static_cast<int32_t>(change), nullptr, 0); }

    int32_t curGetBoxId = 0;  // the box that was asked for last
};

}  // namespace QEND
