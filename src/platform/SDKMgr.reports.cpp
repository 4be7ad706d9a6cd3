// The part of SDKMgr that reports the player's progress to the channels.
#include "platform/SDKMgr.h"
#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "engine/io/Preferences.h"
#include "engine/text/Format.h"
#include "net/msg/Login.h"
#include "platform/KestrupSDK.h"

namespace QEND {
namespace {

// The JSON keys and the facts that fill them for submitData. The keys are sent exactly as spelled,
// with their mixed capitals.
constexpr HostField reportedRole[] = {{"roleId", facts::RoleId},
                                      {"roleName", facts::RoleName},
                                      {"roleLevel", facts::LoginRoleLevel},
                                      {"vipLevel", facts::LoginRoleVipLevel},
                                      {"ServerId", facts::ServerId},
                                      {"serverName", facts::ServerName},
                                      {"GuildName", facts::GuildName},
                                      {"roleCreateTime", facts::RoleCreateTime}};

// Levels that get an event with the number in its name, such as "Achieve Level_33". Level 25 is
// absent because GE_PLAYER_LV gives it an event without a number.
constexpr int32_t trackedLevels[] = {33, 51, 63, 68, 79, 90, 118};

// Kinds of GE_MODLE_POWER_CHANGE, and the powers that are reported.
constexpr int32_t MountPower = 1, WeaponPower = 5;
// Each limit is inclusive: a model power of exactly 600 counts, 599 doesn't.
constexpr int64_t NotableModelPower = 600, NotablePlayerPower = 35000;
constexpr int32_t NotableEquipPower = 10500;

}  // namespace

void SDKMgr::RegisterHandlers() {
    // Instance calls this on every access; without the flag, each access would register the
    // handlers again and one event would be reported several times.
    if (m_hasRegisteredHandlers) return;
    m_hasRegisteredHandlers = true;
    RegisterHandler<&SDKMgr::GE_PLAYER_LV>(GameEvent::GE_PLAYER_LV);
    RegisterHandler<&SDKMgr::GE_PLAYER_POWER>(GameEvent::GE_PLAYER_POWER);
    RegisterHandler<&SDKMgr::GE_MODLE_POWER_CHANGE>(GameEvent::GE_MODLE_POWER_CHANGE);
    RegisterHandler<&SDKMgr::GE_SC_CREATE_ROLE>(GameEvent::GE_SC_CREATE_ROLE);
    RegisterHandler<&SDKMgr::GE_MEINFO>(GameEvent::GE_MEINFO);
    RegisterHandler<&SDKMgr::GE_PLAYER_VIP>(GameEvent::GE_PLAYER_VIP);
    RegisterHandler<&SDKMgr::GE_GUILD_APPLY>(GameEvent::GE_GUILD_APPLY);
    RegisterHandler<&SDKMgr::GE_GUILD_CREATE>(GameEvent::GE_GUILD_CREATE);
}

// Each channel has its own numbers for the submit types.
void SDKMgr::submitData(int32_t submitType) {
    // The type travels twice, as text inside the JSON and as a number beside it, so an adapter can
    // use it without parsing.
    engine::Json json = engine::Json::Object({{"submitType", std::to_string(submitType)}});
    AddFields(json, reportedRole);
    // There is no null check here, so callers must have tested GetSdk first, as the handlers below
    // do.
    thirdPartySDK->submitRoleData(json.Write(), submitType);
}

void SDKMgr::GE_SC_CREATE_ROLE(const MsgData_sCreateRole& answer) {
    // Result is 0 when the role was created; a refused creation is not reported.
    if (!GetSdk() || answer.Result != 0) return;
    if (mSKDType == SDK_TYPE::VORKEL) submitData(2);
    if (mSKDType == SDK_TYPE::POM) submitData(0);
    if (auto sdk = FindAdapter<KestrupSDK>()) {
        // Set before the event is tracked, so the adapter already knows that the role is new.
        sdk->isCreateRole = true;
        sdk->TrackEvent("New Role");
    }
}

void SDKMgr::GE_MEINFO(GameEvent, EventParameter*) {
    if (!GetSdk()) return;
    // Both channels use 1 here, but they differ elsewhere: a new role is 2 for VORKEL and 0 for
    // POM, a new level 3 and 2.
    if (mSKDType == SDK_TYPE::VORKEL || mSKDType == SDK_TYPE::POM) submitData(1);
    if (auto sdk = FindAdapter<KestrupSDK>()) sdk->RoleLogin();
}

void SDKMgr::GE_PLAYER_LV(GameEvent, EventParameter*) {
    if (!GetSdk()) return;
    if (mSKDType == SDK_TYPE::VORKEL) submitData(3);
    if (mSKDType == SDK_TYPE::POM) submitData(2);
    auto sdk = FindAdapter<KestrupSDK>();
    if (!sdk) return;
    // The adapter's role data is refreshed first, so that the level events below go out after the
    // update.
    sdk->UpdateRoleInfo();
    // The level comes from the player's data, not from the event, whose parameter is ignored.
    int32_t level = PlayerData::Instance().BaseAttr->Level();
    if (level == 25) sdk->TrackEvent("Achieve Level");
    if (engine::Contains(trackedLevels, level)) sdk->TrackEvent("Achieve Level_" + std::to_string(level));
}

void SDKMgr::GE_PLAYER_POWER(GameEvent, EventParameter* parameter) {
    // Reports only the step across the limit: 34000 in longParameter with 36000 in longParameter1
    // counts, 36000 with 37000 doesn't.
    if (parameter && parameter->longParameter < NotablePlayerPower && parameter->longParameter1 >= NotablePlayerPower)
        TrackOncePerRole("PLAYER_POWER_", "Reach Achievement_5");
}

void SDKMgr::GE_MODLE_POWER_CHANGE(GameEvent, EventParameter* parameter) {
    // Unlike the player's power, this looks at one value only, so it passes again on each change
    // above the limit. TrackOncePerRole filters out the repeats.
    if (!parameter || parameter->longParameter < NotableModelPower) return;
    if (parameter->intParameter == WeaponPower) TrackOncePerRole("WEAPON_POWER_", "Reach Achievement_1");
    if (parameter->intParameter == MountPower) TrackOncePerRole("HORSE_POWER_", "Reach Achievement_2");
}

void SDKMgr::GE_PLAYER_VIP(GameEvent, EventParameter*) {
    auto sdk = FindAdapter<KestrupSDK>();
    // The VIP level is read from the role, so nothing is sent until the main player exists.
    if (sdk && CoreEntry::gActorMgr()->MainPlayer) sdk->TrackEvent("VIP_" + facts::RoleVipLevel({}));
}

void SDKMgr::GE_GUILD_APPLY(GameEvent, EventParameter*) {
    if (auto sdk = FindAdapter<KestrupSDK>()) sdk->TrackEvent("Join Guild");
}

void SDKMgr::GE_GUILD_CREATE(GameEvent, EventParameter*) {
    if (auto sdk = FindAdapter<KestrupSDK>()) sdk->TrackEvent("Create Guild");
}

void SDKMgr::TrackEvent(int32_t operation, int32_t value) {
    auto sdk = FindAdapter<KestrupSDK>();
    if (!sdk) return;
    // Scripts pass a plain number. Values without a case, among them those below PACKAGE_CODE, end
    // in the default and are not reported here.
    switch (static_cast<OPERATE_DATA_TYPE>(operation)) {
        case OPERATE_DATA_TYPE::PACKAGE_CODE:
            return sdk->TrackEvent("Package Code");
        case OPERATE_DATA_TYPE::ONLINE_REWARD:
            return sdk->TrackEvent(engine::Format("Bonus Claimed_{0}mins", value));
        case OPERATE_DATA_TYPE::GET_RIDE:
        case OPERATE_DATA_TYPE::GET_WING:
        case OPERATE_DATA_TYPE::GET_SHENBING:
            // Only the value 1 is reported. The number in the name is the distance from GET_RIDE
            // plus one: GET_RIDE (202) gives "Reward_1", GET_WING (203) "Reward_2" and
            // GET_SHENBING (204) "Reward_3".
            if (value != 1) return;
            return sdk->TrackEvent(
                engine::Format("Reward_{0}", operation - static_cast<int32_t>(OPERATE_DATA_TYPE::GET_RIDE) + 1));
        case OPERATE_DATA_TYPE::OPEN_CHAPTER:
            // A new chapter means that the one before is complete.
            if (value < 2 || value > 6) return;
            // The values 2 to 6 report chapters 1 to 5; opening chapter 3 sends "Complete
            // Chapter_2".
            return sdk->TrackEvent(engine::Format("Complete Chapter_{0}", value - 1));
        case OPERATE_DATA_TYPE::EQUIP_POWER:
            if (value >= NotableEquipPower) TrackOncePerRole("EQUIP_POWER_", "Reach Achievement_6");
            return;
        case OPERATE_DATA_TYPE::GUIDE:
            return sdk->TrackEvent("Complete Tutorial");
        default:
            return;
    }
}

// Remembers a sent event in the device's preferences under the prefix and the role id. Each
// achievement needs its own prefix; two that shared one would block each other.
void SDKMgr::TrackOncePerRole(const char* keyPrefix, const char* event) {
    auto sdk = FindAdapter<KestrupSDK>();
    if (!sdk) return;
    std::string key = keyPrefix + facts::RoleId({});
    auto& preferences = engine::Shared<engine::Preferences>();
    // Any text under the key means "already sent". The key itself serves as the text, since it
    // can't be empty with the prefixes in use.
    if (!preferences.GetText(key).empty()) return;
    sdk->TrackEvent(event);
    preferences.SetText(key, key);
}

}  // namespace QEND
