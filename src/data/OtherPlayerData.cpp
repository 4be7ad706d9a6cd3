/*
 * Holds what the server tells about one inspected player and works out the models that he wears.
 * SendInfoQueryRequest sets RoleID, and the answers are then checked against it, so that a late
 * one about somebody else changes nothing. The parts arrive independently of each other; an event
 * follows once a part is stored. The look functions read BasicInfo alone and give 0 while it is
 * null.
 */
#include "data/OtherPlayerData.h"

#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "config/WornModels.h"
#include "core/EventNames.h"
#include "data/EquipRecords.h"
#include "net/NetMsgDef.h"

namespace QEND {

void Describe(engine::Type<OtherPlayerInfoType>& type) {
    type.AddNamesOfSmallValues().Name("INFO_TYPE_LZ", INFO_TYPE_LZ).Name("INFO_TYPE_SB", INFO_TYPE_SB);
}

void OtherPlayerData::Describe(engine::Type<OtherPlayerData>& type) {
    using Data = OtherPlayerData;
    type.StaticProperties<&Data::Instance>()
        .Property("RoleID", &Data::Get<&Data::RoleID>)
        .ScriptOnlyFields<&Data::VIPState>()
        .Property("BasicInfo", &Data::Get<&Data::BasicInfo>)
        .Property("DetailInfo", &Data::Get<&Data::DetailInfo>)
        .Property("MountInfo", &Data::Get<&Data::MountInfo>)
        .Property("BodyToolInfo", &Data::Get<&Data::BodyToolInfo>)
        .Properties<&Data::Prof, &Data::RideID>()
        .Methods<&Data::SendInfoQueryRequest, &Data::GetEquipID, &Data::GetDressModelID, &Data::GetWeaponModelID,
                 &Data::GetWingModelID, &Data::GetZhanNuModelID, &Data::RegisterNetMsg, &Data::OnInfoResult,
                 &Data::OnBasicInfo, &Data::OnDetailInfo, &Data::OnMountInfo, &Data::OnBodyToolInfo,
                 &Data::OnCleanupUserData>();
}

void OtherPlayerData::RegisterNetMsg() {
    RegisterHandler<&OtherPlayerData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&OtherPlayerData::OnInfoResult>(NetMsgDef::S_OTHER_PLAYER_INFO);
    RegisterHandler<&OtherPlayerData::OnBasicInfo>(NetMsgDef::S_OTHER_PLAYER_BASE);
    RegisterHandler<&OtherPlayerData::OnDetailInfo>(NetMsgDef::S_OTHER_PLAYER_DETAIL);
    RegisterHandler<&OtherPlayerData::OnMountInfo>(NetMsgDef::S_OTHER_PLAYER_MOUNT);
    RegisterHandler<&OtherPlayerData::OnBodyToolInfo>(NetMsgDef::S_OTHER_PLAYER_BODY_TOOL);
}

void OtherPlayerData::SendInfoQueryRequest(int64_t id, int32_t type) {
    // The type is a sum of OtherPlayerInfoType values: 5 asks for the basic part and the mount.
    Send<MsgData_cOtherHumanInfo>(id, type);
    // Asking again about the same player keeps the parts that have come, so panels can go on
    // showing them until new ones replace them.
    if (id == RoleID) return;
    ResetData();
    // Set after the reset, which forgets the id along with the rest.
    RoleID = id;
}

// --- Messages of the server

// Ignores answers about a player who was inspected before.
template <class T>
void OtherPlayerData::TryStorePart(engine::Ptr<T>& part, T& msg, GameEvent event) {
    // With RoleID 0 nobody in particular was asked for, and an answer about any player is taken.
    if (RoleID != 0 && msg.RoleID != RoleID) return;
    // Keeps the message object itself instead of a copy, so what OnBasicInfo has changed in it is
    // also in BasicInfo. The event comes afterwards, when listeners can already read the part.
    part = engine::Ptr<T>(&msg);
    RaiseEvent(event);
}

// Only passes the result on; the data itself comes in the other messages.
void OtherPlayerData::OnInfoResult(MsgData_sOtherHumanInfoRet& msg) { RaiseEvent(GE_OTHER_PLAYER_INFO, msg.Result); }

void OtherPlayerData::OnBasicInfo(MsgData_sOtherHumanBSInfoRet& msg) {
    // TryStorePart makes the same check, but too late for VIPState, which is overwritten before
    // that call.
    if (RoleID != 0 && msg.RoleID != RoleID) return;
    // The three highest bits of the number are states, the others are the level.
    constexpr int32_t highestBit = 31;
    const auto level = static_cast<uint32_t>(msg.VIPLevel);
    // Index 0 takes bit 31, index 1 bit 30 and index 2 bit 29.
    for (size_t i = 0; i < VIPState.size(); ++i) VIPState[i] = level >> (highestBit - i) & 1;
    // Shifting up by three and back down clears the states, as the number is unsigned: 0xA0000005
    // gives true, false, true and leaves level 5.
    msg.VIPLevel = static_cast<int32_t>(level << VIPState.size() >> VIPState.size());
    TryStorePart(BasicInfo, msg, GE_OTHER_PLAYER_BASIC);
}

void OtherPlayerData::OnDetailInfo(MsgData_sOtherHumanXXInfoRet& msg) {
    TryStorePart(DetailInfo, msg, GE_OTHER_PLAYER_DETAIL);
}
void OtherPlayerData::OnMountInfo(MsgData_sOtherMountInfoRet& msg) {
    TryStorePart(MountInfo, msg, GE_OTHER_PLAYER_MOUNT);
}
void OtherPlayerData::OnBodyToolInfo(MsgData_sOtherBodyTool& msg) {
    TryStorePart(BodyToolInfo, msg, GE_OTHER_PLAYER_BODY_TOOL);
}

// --- Looks

int32_t OtherPlayerData::GetEquipID(int32_t pos) const {
    if (!BasicInfo) return 0;
    // The message does not tell where an item is worn, so the position comes from the item's
    // configuration. Items without a row are passed over, and the first match wins.
    for (const auto& item : WithoutGaps(BasicInfo->ItemEquipList)) {
        const ConfigRow& row = ConfigManager::Instance().BagItem().GetItemConfig(item->TID);
        if (row && row->Get<int32_t>("pos") == pos) return item->TID;
    }
    return 0;
}

int32_t OtherPlayerData::GetDressModelID() const {
    return BasicInfo ? WornModels::GetClothesModelID(BasicInfo->FashionDress, BasicInfo->Dress, Prof(), 0) : 0;
}

int32_t OtherPlayerData::GetWeaponModelID() const {
    if (!BasicInfo) return 0;
    // The weapon's item has to be searched for in the equipment list, whereas the dress has a
    // field of its own in BasicInfo.
    return WornModels::GetWeaponModelID(BasicInfo->FashionWeapon, BasicInfo->HonourWeapon, BasicInfo->ShenBing,
                                        GetEquipID(PlayerEquipPos::Weapon), Prof());
}

int32_t OtherPlayerData::GetWingModelID() const {
    return BasicInfo ? WornModels::GetWingModelID(BasicInfo->FashionWing, BasicInfo->Wing, Prof()) : 0;
}

int32_t OtherPlayerData::GetZhanNuModelID() const {
    return BasicInfo ? WornModels::GetZhanNuModelID(BasicInfo->ZhanNuLevel, Prof()) : 0;
}

}  // namespace QEND
