// The main player's mount: which one he has, and whether he sits on it. The server decides both.
#pragma once

#include "data/DataMgr.h"
#include "net/msg/Equip.h"

namespace QEND {

class RideData : public DataMgr<RideData> {
public:
    static void Describe(engine::Type<RideData>& type);

    void RegisterNetMsg();

    int32_t mRideID = 0;
    int32_t mRideState = 0;  // 1 while he rides

    // Whether it is far enough to mount for. Map 0 is the one that he is in.
    static bool CheckMountDistance(int32_t map, const engine::Vec3& pos);
    // 1 to ride, 0 to walk; he is told when he may not.
    void SendChangeRideStateRequest(int32_t state);
    void SendChangeRideRequest(int32_t id);

private:
    void OnInitData(MsgData_sRideInfo& msg);
    void OnChangeRideState(MsgData_sChangeRideState& msg);
    void OnChangeRideID(MsgData_sChangeRideId& msg);
    void OnCastSkill(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
