#include "data/EquipDataMgr.h"

#include "config/RawLuaConfig.h"
#include "engine/object/Runtime.h"

namespace QEND {

EquipDataMgr& EquipDataMgr::Instance() { return engine::Shared<EquipDataMgr>(); }

int32_t EquipDataMgr::GetFashionStar(int32_t equipstarid) const {
    return Column<int32_t>(RawLuaConfig::Instance().GetRowData("t_equipstarup", equipstarid), "fashions_effectlv");
}

}  // namespace QEND
