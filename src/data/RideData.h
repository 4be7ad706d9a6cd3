// The main player's mount: how far it has grown, which one he rides, and whether he sits on it. The server decides all.
#pragma once

#include <map>

#include "core/OpenRequest.h"
#include "data/DataMgr.h"
#include "net/msg/Equip.h"

namespace QEND {

// Where a mount wears its own equipment, for scripts.
struct RideEquipPos {
    enum Slot : int32_t { Saddlery, Rein, HeadWear, Settle };
    static void Describe(engine::Type<RideEquipPos>& type);
};

// A special mount that he has for a time.
struct FeatureRideInfo : engine::Record {
    static void Describe(engine::Type<FeatureRideInfo>& type);
    FeatureRideInfo(int32_t id, int64_t time) : RideID(id), Time(time) {}

    int32_t RideID;
    int64_t Time;
};

class RideData : public DataMgr<RideData> {
public:
    using FeatureRide = engine::Ptr<FeatureRideInfo>;

    static void Describe(engine::Type<RideData>& type);

    void RegisterNetMsg();

    int32_t mStage = 0;  // 0 without a mount, else also the id of the mount that belongs to it
    int32_t mStarProgress = 0;
    int32_t mPillNum = 0;
    int32_t mPillNumPercent = 0;
    int32_t mRideID = 0;
    int32_t mRideState = 0;  // 1 while he rides
    int32_t mUpLevelNum = 0;
    int64_t Power = 0;
    std::map<int32_t, FeatureRide> mFeatureRides;

    // None for one that he does not have.
    FeatureRide GetFeatureRideInfo(int32_t id) const;
    // Whether there is a further stage, and what it takes lies in his bag.
    bool IsCanAdvance() const;
    // Whether it is far enough to mount for. Map 0 is the one that he is in.
    static bool CheckMountDistance(int32_t map, const engine::Vec3& pos);

    // 1 to ride, 0 to walk; he is told when he may not.
    void SendChangeRideStateRequest(int32_t state);
    void SendLevelUpRequest(int32_t type, int32_t autoBuy);
    void SendChangeRideRequest(int32_t id);

    // --- What is told of each change; scripts may tell it too

    static void TriggerEventRideInfo();
    static void TriggerEventRideStageChange(int32_t state);
    static void TriggerEventRideUseAttrDan(int32_t type);
    // `old` is "stage#stars" from before.
    static void TriggerEventLevelUp(int32_t result, int32_t type, const std::string& old);
    static void TriggerEventChangeID(int32_t id, int32_t state);

    // --- What the server tells

    void OnInitData(MsgData_sRideInfo& msg);
    void OnChangeRideState(MsgData_sChangeRideState& msg);
    void OnRideLevelUp(MsgData_sRideLvlUpInfo& msg);
    void OnChangeRideID(MsgData_sChangeRideId& msg);
    void OnCastSkill(GameEvent ge, EventParameter* parameter);

private:
    void SetRideState(int32_t state);

    int32_t m_wish = 0;     // the state that he asked for last
    OpenRequest m_isAsked;  // until the server has told that state
};

}  // namespace QEND
