// The data of another player whom the main player inspects. Each part that was asked for comes in a message of its own.
#pragma once

#include <array>

#include "data/DataMgr.h"
#include "net/msg/OtherPlayer.h"

namespace QEND {

// The parts of the data. A request adds up those that it asks for.
enum OtherPlayerInfoType : int32_t {
    INFO_TYPE_BASIC = 1,
    INFO_TYPE_DETAIL = 2,
    INFO_TYPE_MOUNT = 4,
    INFO_TYPE_WUHUN = 8,
    INFO_TYPE_EQUIP = 16,
    INFO_TYPE_SUPER_HOLE = 32,
    INFO_TYPE_BODY_TOOL = 64,
    INFO_TYPE_LZ = 128,
    INFO_TYPE_SB = 256
};
void Describe(engine::Type<OtherPlayerInfoType>& type);

class OtherPlayerData : public DataMgr<OtherPlayerData> {
public:
    static void Describe(engine::Type<OtherPlayerData>& type);

    void RegisterNetMsg();

    int64_t RoleID = 0;
    std::array<bool, 3> VIPState{};
    // Null until they have come.
    engine::Ptr<MsgData_sOtherHumanBSInfoRet> BasicInfo;
    engine::Ptr<MsgData_sOtherHumanXXInfoRet> DetailInfo;
    engine::Ptr<MsgData_sOtherMountInfoRet> MountInfo;
    engine::Ptr<MsgData_sOtherBodyTool> BodyToolInfo;

    // Asks for parts of a player's data. When this is another player than before, everything here is forgotten.
    void SendInfoQueryRequest(int64_t id, int32_t type);

    // Returns the player's profession. Like the functions below, it returns 0 until the server has sent that part.
    int32_t Prof() const { return BasicInfo ? BasicInfo->Prof : 0; }
    int32_t RideID() const { return MountInfo ? MountInfo->RideLevel : 0; }
    int32_t GetEquipID(int32_t pos) const;
    int32_t GetDressModelID() const;
    int32_t GetWeaponModelID() const;
    int32_t GetWingModelID() const;
    int32_t GetZhanNuModelID() const;

    void OnInfoResult(MsgData_sOtherHumanInfoRet& msg);
    void OnBasicInfo(MsgData_sOtherHumanBSInfoRet& msg);
    void OnDetailInfo(MsgData_sOtherHumanXXInfoRet& msg);
    void OnMountInfo(MsgData_sOtherMountInfoRet& msg);
    void OnBodyToolInfo(MsgData_sOtherBodyTool& msg);

private:
    template <class T>
    void TryStorePart(engine::Ptr<T>& part, T& msg, GameEvent event);
};

}  // namespace QEND
