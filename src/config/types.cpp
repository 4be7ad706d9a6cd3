#include "config/types.h"

#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/BeautyWomanConfig.h"
#include "config/ClientSetting.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/GuildConfig.h"
#include "config/HeroConfig.h"
#include "config/JingJieConfig.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "config/ShopConfig.h"
#include "config/SkillConfig.h"
#include "config/StatueConfig.h"
#include "config/TaskConfig.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddConfigTypes(engine::TypeList& types) {
    types.Add<ClientSetting>().Add<SettingTable>();
    types.Add<ConfigManager>().Add<RawLuaConfig>();
#define ADD(name, Class, field) types.Add<Class>();
    CONFIG_FAMILIES(ADD)
#undef ADD
}

}  // namespace QEND
