/*
 * Mirrors the main player's mount as the server reports it and sends his wishes about it. A
 * request does not change the mount fields; they follow when the answer arrives in one of the
 * handlers, which then raise an event for the rest of the game. Each reported riding state passes
 * through NoteRideState, which also ends the wait for a matching request. Mounting and dismounting
 * may overlap with answers that are still on their way, so SendChangeRideStateRequest and
 * OnCastSkill look at the pending request as well as at the current state.
 */
#include "data/RideData.h"

#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RideConfig.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/BagData.h"
#include "data/PlayerData.h"
#include "engine/text/Format.h"
#include "fx/AudioMgr.h"
#include "net/NetMsgDef.h"
#include "ui/MagicKeyDrag.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {

void RideEquipPos::Describe(engine::Type<RideEquipPos>& type) {
    // Takes the names from the enum itself, so a new slot reaches the scripts without a change
    // here.
    for (const auto& [name, slot] : engine::TypeOf<Slot>().EnumNames()) type.Constant(name, slot);
    type.Constant("EnumToPosOffset", -20);
}

void FeatureRideInfo::Describe(engine::Type<FeatureRideInfo>& type) {
    type.Constructor<int32_t, int64_t>().ScriptOnlyFields<&FeatureRideInfo::RideID, &FeatureRideInfo::Time>();
}

void RideData::Describe(engine::Type<RideData>& type) {
    using Data = RideData;
    type.StaticProperties<&Data::Instance>()
        .Property("Stage", &Data::Get<&Data::mStage>)
        .Property("StarProgress", &Data::Get<&Data::mStarProgress>)
        .Property("PillNum", &Data::Get<&Data::mPillNum>)
        .Property("PillNumPercent", &Data::Get<&Data::mPillNumPercent>)
        .Property("RideID", &Data::Get<&Data::mRideID>)
        .ScriptOnlyField("RideState", &Data::mRideState)
        .Property("UpLevelNum", &Data::Get<&Data::mUpLevelNum>)
        .ScriptOnlyFields<&Data::Power>()
        .Property("FeatureRides", &Data::Get<&Data::mFeatureRides>)
        .Properties<&Data::IsCanAdvance>()
        .Methods<&Data::GetFeatureRideInfo>()
        .Statics<&Data::CheckMountDistance>()
        .Methods<&Data::SendChangeRideStateRequest, &Data::SendLevelUpRequest, &Data::SendChangeRideRequest>()
        .Statics<&Data::TriggerEventRideInfo, &Data::TriggerEventRideStageChange, &Data::TriggerEventRideUseAttrDan,
                 &Data::TriggerEventLevelUp, &Data::TriggerEventChangeID>()
        .Methods<&Data::RegisterNetMsg, &Data::OnInitData, &Data::OnChangeRideState, &Data::OnRideLevelUp,
                 &Data::OnChangeRideID, &Data::OnCastSkill, &Data::OnCleanupUserData>();
}

void RideData::RegisterNetMsg() {
    RegisterHandler<&RideData::OnInitData>(NetMsgDef::S_RIDE_INFO);
    RegisterHandler<&RideData::OnChangeRideState>(NetMsgDef::S_CHANGE_RIDE_STATE);
    RegisterHandler<&RideData::OnRideLevelUp>(NetMsgDef::S_RIDE_LEVEL_UP);
    RegisterHandler<&RideData::OnChangeRideID>(NetMsgDef::S_CHANGE_RIDE);
    // This one and the cleanup are events of the client, not messages of the server: a cast skill
    // leads to a request to dismount.
    RegisterHandler<&RideData::OnCastSkill>(GE_NOTIFY_CAST_SKILL);
    RegisterHandler<&RideData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- Messages of the server

void RideData::NoteRideState(int32_t state) {
    // Only the state asked for last ends the wait. If the player asks for 1 and then for 0, the
    // answer 1 leaves the request pending, and the answer 0 clears it.
    if (state == m_requestedState) m_stateRequest = {};
    mRideState = state;
}

void RideData::OnInitData(MsgData_sRideInfo& msg) {
    mStage = msg.Stage;
    mStarProgress = msg.StarProgress;
    mPillNum = msg.PillNum;
    mPillNumPercent = msg.PillNumPercent;
    mRideID = msg.RideID;
    NoteRideState(msg.RideState);
    mUpLevelNum = msg.UpLevelNum;
    // The message holds the full list, so special mounts that are no longer in it must go.
    mFeatureRides.clear();
    for (const auto& ride : WithoutGaps(msg.FeatureRideList))
        mFeatureRides[ride->RideID] = engine::New<FeatureRideInfo>(ride->RideID, ride->Time);
    // Raised once every field is set, because the event carries no data and listeners have to read
    // them from here.
    TriggerEventRideInfo();
    // A player without a mount will be shown the first one soon, so its model is loaded ahead.
    const ConfigRow firstMount = mStage == 0 ? ConfigManager::Instance().Common().GetHorseConfig(1) : ConfigRow();
    // The column depends on the job: job 2 reads "model2". While the job is still 0 there is no
    // such column to ask for, so nothing is loaded.
    const int32_t job = PlayerData::Instance().Job();
    if (firstMount && job > 0) MagicKeyDrag::AddCache(firstMount->Get<int32_t>("model" + std::to_string(job)));
}

void RideData::OnChangeRideState(MsgData_sChangeRideState& msg) {
    const int32_t previous = mRideState;
    // Runs even if the state turns out to be the same, since the answer still has to end the
    // pending request.
    NoteRideState(msg.RideState);
    // A repeated report must not play the sound or raise the event again.
    if (mRideState == previous) return;
    TriggerEventRideStageChange(mRideState);
    constexpr int32_t mountSound = 900009, dismountSound = 900010;
    CoreEntry::gAudioMgr()->PlayUISound(mRideState == 1 ? mountSound : dismountSound);
    log::Info("OnChangeRideState state:{0}", mRideState);
}

void RideData::OnRideLevelUp(MsgData_sRideLvlUpInfo& msg) {
    log::Info("OnRideLevelUp result:{0} uptype:{1}", msg.Result, msg.UpType);
    // Built before the fields are overwritten, so that listeners can compare old and new progress.
    // It is sent after a failure, too.
    const std::string previousProgress = engine::Format("{0}#{1}", mStage, mStarProgress);
    if (msg.Result == 0) {
        // A new stage also puts the player on its mount, as the stage number is the mount's id:
        // from stage 3 to 4, mRideID becomes 4. If only the stars rise, the mount he chose stays.
        // The test must come before mStage is set, or the two would always be equal.
        if (msg.RideLevel > mStage) mRideID = msg.RideLevel;
        mStage = msg.RideLevel;
        mStarProgress = msg.StarProgress;
        mUpLevelNum = msg.UpLevelNum;
    }
    TriggerEventLevelUp(msg.Result, msg.UpType, previousProgress);
}

void RideData::OnChangeRideID(MsgData_sChangeRideId& msg) {
    // Both values are stored before the one event that carries them; a changed riding state raises
    // no separate event and plays no sound here.
    mRideID = msg.ID;
    NoteRideState(msg.State);
    TriggerEventChangeID(mRideID, mRideState);
}

void RideData::OnCastSkill(GameEvent, EventParameter*) {
    // A ride that has been asked for but not yet confirmed counts as well; otherwise its answer
    // would put the player on the mount in the middle of the skill.
    if (mRideState != 1 && !(m_stateRequest && m_requestedState == 1)) return;
    SendChangeRideStateRequest(0);
    // Takes the figure off the mount at once instead of waiting for the answer. mRideState keeps
    // its value until the server reports the new one.
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) player->Outfit().Dismount();
}

// These functions raise events and change no field, so calling one from a script only makes its
// listeners react.
void RideData::TriggerEventRideInfo() { RaiseEvent(GE_RIDE_INFO); }
void RideData::TriggerEventRideStageChange(int32_t state) { RaiseEvent(GE_RIDE_STAGE_CHANGE, state); }
void RideData::TriggerEventRideUseAttrDan(int32_t type) { RaiseEvent(GE_RIDE_USE_ATTR_DAN, type); }
void RideData::TriggerEventChangeID(int32_t id, int32_t state) { RaiseEvent(GE_RIDE_CHANGE_RIDE, id, state); }

void RideData::TriggerEventLevelUp(int32_t result, int32_t type, const std::string& previousProgress) {
    // The two numbers and the text travel in one parameter, so the text is added before the event
    // is raised.
    auto parameter = IntParameter(result, type);
    parameter->stringParameter = previousProgress;
    RaiseEvent(GE_RIDE_LEVEL_UP, parameter);
}

// --- Stages and riding

RideData::FeatureRide RideData::GetFeatureRideInfo(int32_t id) const { return Lookup(mFeatureRides, id); }

bool RideData::IsCanAdvance() const {
    const RideConfig& rides = ConfigManager::Instance().Ride();
    const ConfigRow& current = rides.GetRideConfig(mStage);
    // At the last stage there is no row for mStage + 1, so no advance is offered whatever the bag
    // holds.
    if (!current || !rides.GetRideConfig(mStage + 1)) return false;
    const auto needed = current->Get<std::vector<int32_t>>("consume_item");  // an item, and how many of it
    // The size is tested first because a short or empty list has no second element. For {1001, 5},
    // 5 pieces of item 1001 are enough and 4 are not.
    return needed.size() >= 2 && BagData::Instance().GetItemNumber(ITEM_BAG_TYPE_COMMON, needed[0]) >= needed[1];
}

bool RideData::CheckMountDistance(int32_t map, const engine::Vec3& pos) {
    // Another map is always far enough. This is decided before the player is looked up, so it
    // holds even while he has no object in the scene.
    if (map != 0 && map != CurrentMap::Instance().EnterMapId) return true;
    const engine::Transform* player = PlayerData::Instance().GetPlayer();
    if (!player) return false;
    const engine::Vec3 offset = pos - player->Position();
    const float minDistance = ConfigManager::Instance().Ride().AutoMountDistance();
    // Leaves y out and compares squares, which saves the root. With a minimum of 10, an offset of
    // x 6 and z 8 gives 36 + 64 = 100 and just passes, whatever y is.
    return offset.x * offset.x + offset.z * offset.z >= minDistance * minDistance;
}

void RideData::SendChangeRideStateRequest(int32_t state) {
    // Only mounting is refused during a fight between players; a request for 0 goes through, which
    // OnCastSkill relies on.
    if (state != 0 && PlayerData::Instance().BaseAttr->GetUnitBit(UNIT_BIT_IN_PK))
        return UITips::ShowTips(MyLoc::Get("CS.RideData.445.0"));
    // The answer to another request may still be on its way.
    if (state == mRideState && (!m_stateRequest || state == m_requestedState)) return;
    // Noted before sending, because NoteRideState compares the answer with this value.
    m_requestedState = state;
    m_stateRequest = PendingRequest(10);
    Send<MsgData_cChangeRideState>(state);
}

void RideData::SendLevelUpRequest(int32_t type, int32_t autoBuy) { Send<MsgData_cRideLvlUp>(type, autoBuy); }

void RideData::SendChangeRideRequest(int32_t id) { Send<MsgData_cChangeRide>(id); }

}  // namespace QEND
