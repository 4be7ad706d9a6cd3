#include "config/ConfigManager.h"

#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/BeautyWomanConfig.h"
#include "config/CommonConfig.h"
#include "config/ConstsConfig.h"
#include "config/GuildConfig.h"
#include "config/HeroConfig.h"
#include "config/JingJieConfig.h"
#include "config/MapConfig.h"
#include "config/RideConfig.h"
#include "config/ShopConfig.h"
#include "config/SkillConfig.h"
#include "config/StatueConfig.h"
#include "config/TaskConfig.h"
#include "engine/object/Runtime.h"

namespace QEND {

void ConfigManager::Describe(engine::Type<ConfigManager>& type) {
    type.StaticProperty("Instance", &ConfigManager::Instance);
#define DESCRIBE(name, Class, field) type.Property(#name, &ConfigManager::name);
    CONFIG_FAMILIES(DESCRIBE)
#undef DESCRIBE
}

ConfigManager::ConfigManager() = default;
ConfigManager::~ConfigManager() = default;

ConfigManager& ConfigManager::Instance() { return engine::Shared<ConfigManager>(); }

#define GETTER(name, Class, field)                      \
    QEND::Class& ConfigManager::name() {                \
        if (!field) field = engine::New<QEND::Class>(); \
        return *field;                                  \
    }
CONFIG_FAMILIES(GETTER)
#undef GETTER

}  // namespace QEND
