#include "types.h"

#include "data/PlayerData.h"
#include "data/RoleUtility.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddDataTypes(engine::TypeList& types) {
    types.Add<PlayerData>()
        .Add<BagData>()
        .Add<BagInfo>()
        .Add<ItemInfo>()
        .Add<BagType>()
        .Add<ShopData>()
        .Add<TeamData>()
        .Add<GuildData>()
        .Add<EquipDataMgr>()
        .Add<EquipPosInfo>()
        .Add<RoleUtility>();
}

}  // namespace QEND
