// The main player's mount: its stage, the mount that he has chosen, and whether he rides. The server decides all of it.
#pragma once

#include <map>

#include "core/PendingRequest.h"
#include "data/DataMgr.h"
#include "net/msg/Equip.h"

namespace QEND {

// The slots of a mount's own equipment, for scripts.
struct RideEquipPos {
    enum Slot : int32_t { Saddlery, Rein, HeadWear, Settle };
    static void Describe(engine::Type<RideEquipPos>& type);
};

// A special mount that the player has for a time.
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

    int32_t mStage = 0;  // 0 without a mount, else also the id of the mount that belongs to this stage
    int32_t mStarProgress = 0;
    int32_t mPillNum = 0;
    int32_t mPillNumPercent = 0;
    int32_t mRideID = 0;
    int32_t mRideState = 0;  // 1 while he rides
    int32_t mUpLevelNum = 0;
    int64_t Power = 0;
    std::map<int32_t, FeatureRide> mFeatureRides;

    // Returns null for a special mount that the player does not have.
    FeatureRide GetFeatureRideInfo(int32_t id) const;
    // Returns whether there is a further stage, and the items for it are in the player's bag.
    bool IsCanAdvance() const;
    // Returns whether a place is far enough to mount for. Map 0 is the present one.
    static bool CheckMountDistance(int32_t map, const engine::Vec3& pos);

    // Asks the server to ride (1) or to walk (0). The player is told when he may not ride.
    void SendChangeRideStateRequest(int32_t state);
    void SendLevelUpRequest(int32_t type, int32_t autoBuy);
    void SendChangeRideRequest(int32_t id);

    // --- Events for each change; scripts may raise them, too

    static void TriggerEventRideInfo();
    static void TriggerEventRideStageChange(int32_t state);
    static void TriggerEventRideUseAttrDan(int32_t type);
    // `previousProgress` has the stage and the stars from before: "3#20".
    static void TriggerEventLevelUp(int32_t result, int32_t type, const std::string& previousProgress);
    static void TriggerEventChangeID(int32_t id, int32_t state);

    // --- Messages of the server

    void OnInitData(MsgData_sRideInfo& msg);
    void OnChangeRideState(MsgData_sChangeRideState& msg);
    void OnRideLevelUp(MsgData_sRideLvlUpInfo& msg);
    void OnChangeRideID(MsgData_sChangeRideId& msg);
    void OnCastSkill(GameEvent ge, EventParameter* parameter);

private:
    void NoteRideState(int32_t state);

    int32_t m_requestedState = 0;   // the state that the player asked for last
    PendingRequest m_stateRequest;  // until the server has told that state
};

}  // namespace QEND
