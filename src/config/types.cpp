#include "config/types.h"

#include "config/ClientSetting.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddConfigTypes(engine::TypeList& types) { types.Add<ClientSetting>().Add<SettingTable>(); }

}  // namespace QEND
