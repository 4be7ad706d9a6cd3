// The cells for gems that the main player has opened in his equipment. The gems themselves lie in their bag.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Equip.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

class StoneData : public DataMgr<StoneData> {
public:
    static void Describe(engine::Type<StoneData>& type);

    void RegisterNetMsg();
    void ClearData() { mStoneInfo.clear(); }

    int32_t CurTabIndex = 0;  // the panel's open tab

    bool IsOpen(int32_t pos) const { return Lookup(mStoneInfo, pos) == 1; }

    void ReqInfo();
    // `type` is 0 to put the gem in, 1 to take it out.
    void ReqInset(int32_t pos, int64_t guid, int32_t type);
    void ReqSlotOpen(int32_t pos);
    void ReqStoneLvup(int32_t id);

    void OnStoneSlotInfo(MsgData_sGemOpenInfo& msg);
    void OnStoneSlotOpen(MsgData_sReqGemSlotOpen& msg);
    void OnStoneInset(MsgData_sReqEquipGemInset& msg);
    void OnStoneLvUp(MsgData_sEquipGemUpLevel& msg);

private:
    std::map<int32_t, int32_t> mStoneInfo;
};

}  // namespace QEND
