// The main player's official rank with the points that he has put into it, and the tasks that earn him such points.
// Also the text of a rank over anybody's head.
#pragma once

#include <deque>
#include <map>

#include "core/PendingRequest.h"
#include "data/DataMgr.h"
#include "net/msg/Activity.h"
#include "net/msg/Growth.h"
#include "net/msg/Quest.h"

namespace QEND {

class TitleMgr : public DataMgr<TitleMgr> {
public:
    // The changes that GE_CC_PlayerTitleUpdate tells.
    enum class TitleEnum : int32_t { info = 1, levelUp, constValue, huoyueInfo, huoyueFinish, huoyueReward };
    enum Request : int32_t { invest = 1, promote = 2 };

    static void Describe(engine::Type<TitleMgr>& type);

    void RegisterNetMsg();

    engine::Ptr<MsgData_sGuanZhiInfo> info;  // a row of t_guanzhi and its points; null until the server has sent them
    int32_t SendType = 0;                    // the kind of the latest request
    int32_t SendStartVital = 0;              // points before and after the latest investment, 0 after a promotion
    int32_t SendEndVital = 0;
    int32_t curContValue = 0;  // points that the player can still invest
    int64_t Power = 0;

    int32_t GetCurVitalityCount(int32_t vitalId) const { return Lookup(vitalityList, vitalId); }
    // Returns the name of a rank, with `bColor` in the colour of its quality; empty when there is none.
    std::string GetCurLordText(int32_t lordId, bool bColor) const;

    void Send_CS_GuanZhiInfo();
    void Send_CS_ContValue();
    void Send_CS_GuanZhiLevelUp(int32_t type);
    void Send_CS_HuoYueReward();

    // Raises GE_CC_PlayerTitleUpdate; nothing goes to the server.
    void SendMsg(TitleEnum enumType, MsgData& msg);
    void OnGuanZhiInfo(MsgData_sGuanZhiInfo& msg);
    void OnGuanZhiLevelUp(MsgData_sGuanZhiLevelUp& msg);
    void OnInterServiceContValue(MsgData_sInterServiceContValue& msg);
    void OnHuoYueDu(MsgData_sHuoYueDu& msg);
    void OnHuoYueDuFinish(MsgData_sHuoYueDuFinish& msg);
    void OnHuoYueReward(MsgData_sHuoYueReward& msg);

private:
    std::map<int32_t, int32_t> vitalityList;  // how often each task has been done
    // The kinds of the open requests: answers don't name theirs.
    std::deque<std::pair<int32_t, PendingRequest>> m_openRequests;
};

}  // namespace QEND
