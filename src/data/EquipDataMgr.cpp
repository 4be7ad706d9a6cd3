#include "data/EquipDataMgr.h"

#include "config/RawLuaConfig.h"
#include "data/PlayerData.h"
#include "data/Tell.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

void EquipPosInfo::Describe(engine::Type<EquipPosInfo>& type) {
    type.State("level", &EquipPosInfo::level)
        .State("exp", &EquipPosInfo::exp)
        .State("starLevel", &EquipPosInfo::starLevel)
        .State("vip1", &EquipPosInfo::vip1)
        .State("vip2", &EquipPosInfo::vip2)
        .State("vip3", &EquipPosInfo::vip3)
        .State("madness", &EquipPosInfo::madness);
}

void EquipDataMgr::Describe(engine::Type<EquipDataMgr>& type) {
    type.StaticProperty("Instance", &EquipDataMgr::Instance)
        .State("selectstar", &EquipDataMgr::selectstar)
        .Method("GetEquipPosInfo", &EquipDataMgr::GetEquipPosInfo)
        .Method("GetFashionStar", &EquipDataMgr::GetFashionStar);
}

void EquipDataMgr::ResisterMsg() {
    Hear<&EquipDataMgr::OnEquipPosInfo>(GE_EQUIP_POSINFO);
    Hear<&EquipDataMgr::OnEquipStarSelect>(GE_EQUIP_STARSELECT);
    Hear<&EquipDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

engine::Ptr<EquipPosInfo> EquipDataMgr::GetEquipPosInfo(int32_t pos) {
    auto& info = mEquipPosInfoData[pos];
    if (!info) info = engine::New<EquipPosInfo>();
    return info;
}

int32_t EquipDataMgr::GetFashionStar(int32_t equipstarid) const {
    return Column<int32_t>(RawLuaConfig::Instance().GetRowData("t_equipstarup", equipstarid), "fashions_effectlv");
}

void EquipDataMgr::OnEquipPosInfo(MsgData_sEquipPosInfo& msg) {
    selectstar = msg.selectstar;
    for (const auto& item : msg.items) GetEquipPosInfo(item->pos)->UpdateEquipInfo(*item);
}

void EquipDataMgr::OnEquipStarSelect(MsgData_sEquipPosStarSelect& msg) {
    if (msg.result == 0) selectstar = msg.star;
}

}  // namespace QEND
