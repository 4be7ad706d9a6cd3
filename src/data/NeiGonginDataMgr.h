// The main player's inner power: how far he has come in each of its lines.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Growth.h"

namespace QEND {

class NeiGonginDataMgr : public DataMgr<NeiGonginDataMgr> {
public:
    using Line = engine::Ptr<NeiGonginset>;

    static void Describe(engine::Type<NeiGonginDataMgr>& type);

    void ResisterMsg();

    std::map<int32_t, Line> mInfo;
    int32_t Power = 0;

    // Returns null for a line that the player has not begun.
    Line GetInfo(int32_t id) const { return Lookup(mInfo, id); }
    // Returns the furthest line, 0 without any.
    int32_t GetID() const { return mInfo.empty() ? 0 : mInfo.rbegin()->first; }
    void UpdateInfo(const engine::Ptr<MsgData_sNeiGonginset>& item);

    void OnNeiGongInfo(MsgData_sNeiGongInfo& msg);
    void OnOpenNode(MsgData_sOpenNode& msg);
};

}  // namespace QEND
