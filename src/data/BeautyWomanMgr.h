// The companions that the main player has won, the state of each, and which of them is out with him. Panels send the
// requests and listen to the answers themselves.
#pragma once

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Growth.h"

namespace QEND {

class BeautyWomanMgr : public DataMgr<BeautyWomanMgr> {
public:
    using Beauty = engine::Ptr<BeautyWomanVo>;

    static void Describe(engine::Type<BeautyWomanMgr>& type);

    void ResisterMsg();

    engine::OrderedMap<int32_t, Beauty> mBeautyWomanInfo;
    int32_t mGoOutID = 0;  // who was out when the list came; later changes are only in `actState`

    // Returns null for a companion that the player does not have.
    Beauty GetBeautyWoman(int32_t id) const { return Lookup(mBeautyWomanInfo, id); }
    void UpdateBeautyWomanInfo(const engine::Ptr<MsgData_sBeautyWomanVo>& item);

    void GE_BeautyWomanInfo(MsgData_sBeautyWomanInfo& msg);
    void GE_HONGYANACT(MsgData_sHongyanAct& msg);
    void GE_HONGYANFIGHT(MsgData_sHongyanFight& msg);
    void GE_BeautyWomanLevelUp(MsgData_sBeautyWomanLevelUp& msg);
    void GE_BeautyWomanUseAtt(MsgData_sBeautyWomanUseAtt& msg);
    void GE_BeautyWomanFightingUpdate(MsgData_sBeautyWomanFightingUpdate& msg);

private:
    // Returns her entry, and makes it if the player has not had her before.
    BeautyWomanVo& FindOrAdd(int32_t id);
};

}  // namespace QEND
