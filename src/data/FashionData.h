// The costumes that the main player owns, some of them only for a time.
#pragma once

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Equip.h"
#include "net/msg/Growth.h"

namespace QEND {

class FashionData : public DataMgr<FashionData> {
public:
    using Fashion = engine::Ptr<MsgData_sFashionVO>;

    static void Describe(engine::Type<FashionData>& type);

    void RegisterNetMsg();

    int64_t Power = 0;

    std::vector<int32_t> GetAllFashion() const;
    // Returns null for a costume that the player does not have.
    Fashion GetFashionInfo(int32_t id) const { return Lookup(mFashions, id); }
    std::vector<Fashion> GetTimeLimitFashion() const;

    // Asks the server to put a costume on or off.
    void SendDressRequest(int32_t id, int32_t op);
    // Asks the server to show or hide the player's costume.
    void SendSetStateRequest(int32_t state);

    void OnFashionInfo(MsgData_sFashionsInfo& msg);
    void OnFashionDress(MsgData_sDressFashion& msg);

private:
    engine::OrderedMap<int32_t, Fashion> mFashions;
};

}  // namespace QEND
