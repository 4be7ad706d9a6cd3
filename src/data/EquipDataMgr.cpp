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

EquipDataMgr& EquipDataMgr::Instance() { return *PlayerData::Instance().EquipMgr; }

void EquipDataMgr::ResisterMsg() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_EQUIP_POSINFO, {this, &EquipDataMgr::OnEquipPosInfo});
    events->AddListener(GE_EQUIP_STARSELECT, {this, &EquipDataMgr::OnEquipStarSelect});
    events->AddListener(GE_CLEANUP_USER_DATA, {this, &EquipDataMgr::OnClearData});
}

engine::Ptr<EquipPosInfo> EquipDataMgr::GetEquipPosInfo(int32_t pos) {
    auto& info = mEquipPosInfoData[pos];
    if (!info) info = engine::New<EquipPosInfo>();
    return info;
}

int32_t EquipDataMgr::GetFashionStar(int32_t equipstarid) const {
    return Column<int32_t>(RawLuaConfig::Instance().GetRowData("t_equipstarup", equipstarid), "fashions_effectlv");
}

void EquipDataMgr::OnEquipPosInfo(GameEvent, EventParameter* parameter) {
    auto msg = MessageOf<MsgData_sEquipPosInfo>(parameter);
    if (!msg) return;
    selectstar = msg->selectstar;
    for (const auto& item : msg->items) GetEquipPosInfo(item->pos)->UpdateEquipInfo(*item);
}

void EquipDataMgr::OnEquipStarSelect(GameEvent, EventParameter* parameter) {
    auto msg = MessageOf<MsgData_sEquipPosStarSelect>(parameter);
    if (msg && msg->result == 0) selectstar = msg->star;
}

}  // namespace QEND
