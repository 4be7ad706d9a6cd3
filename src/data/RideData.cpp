#include "data/RideData.h"

#include "actor/ActorMgr.h"
#include "config/ConfigManager.h"
#include "config/RideConfig.h"
#include "data/PlayerData.h"
#include "data/Tell.h"
#include "fx/AudioMgr.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "scene/MapMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {

void RideData::Describe(engine::Type<RideData>& type) {
    type.StaticProperty("Instance", &RideData::Instance)
        .State("RideID", &RideData::mRideID)
        .State("RideState", &RideData::mRideState)
        .Static("CheckMountDistance", &RideData::CheckMountDistance)
        .Method("SendChangeRideStateRequest", &RideData::SendChangeRideStateRequest)
        .Method("SendChangeRideRequest", &RideData::SendChangeRideRequest);
}

void RideData::RegisterNetMsg() {
    Hear<&RideData::OnInitData>(NetMsgDef::S_RIDE_INFO);
    Hear<&RideData::OnChangeRideState>(NetMsgDef::S_CHANGE_RIDE_STATE);
    Hear<&RideData::OnChangeRideID>(NetMsgDef::S_CHANGE_RIDE);
    Hear<&RideData::OnCastSkill>(GE_NOTIFY_CAST_SKILL);
    Hear<&RideData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void RideData::OnInitData(MsgData_sRideInfo& msg) {
    mRideID = msg.RideID;
    mRideState = msg.RideState;
    Tell(GE_RIDE_INFO);
}

void RideData::OnChangeRideState(MsgData_sChangeRideState& msg) {
    if (std::exchange(mRideState, msg.RideState) == msg.RideState) return;
    Tell(GE_RIDE_STAGE_CHANGE, mRideState);
    constexpr int32_t up = 900009, down = 900010;
    CoreEntry::gAudioMgr()->PlayUISound(mRideState == 1 ? up : down);
}

void RideData::OnChangeRideID(MsgData_sChangeRideId& msg) {
    mRideID = msg.ID;
    mRideState = msg.State;
    Tell(GE_RIDE_CHANGE_RIDE, mRideID, mRideState);
}

void RideData::OnCastSkill(GameEvent, EventParameter*) {
    if (mRideState != 1) return;
    SendChangeRideStateRequest(0);
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) player->GetDownHorse();
}

bool RideData::CheckMountDistance(int32_t map, const engine::Vec3& pos) {
    if (map != 0 && map != MapMgr::Instance().EnterMapId) return true;
    const engine::Transform* player = PlayerData::Instance().GetPlayer();
    if (!player) return false;
    const engine::Vec3 way = pos - player->Position();
    const float least = ConfigManager::Instance().Ride().AutoMountDistance();
    return way.x * way.x + way.z * way.z >= least * least;
}

void RideData::SendChangeRideStateRequest(int32_t state) {
    if (state != 0 && PlayerData::Instance().BaseAttr->GetUnitBit(UNIT_BIT_IN_PK))
        return UITips::ShowTips(MyLoc::Get("CS.RideData.445.0"));
    if (state == mRideState) return;
    Send<MsgData_cChangeRideState>(state);
}

void RideData::SendChangeRideRequest(int32_t id) { Send<MsgData_cChangeRide>(id); }

}  // namespace QEND
