/*
 * Hands out the table families and creates each one when it is first asked for. Every accessor
 * passes its own pointer to Read, which fills it once and returns the same object from then on.
 * The cost of reading tables, and any log lines about them, therefore fall on the first caller of
 * a family.
 */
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
    using Self = ConfigManager;
    type.StaticProperties<&Self::Instance>()
        .Properties<&Self::Skill, &Self::BagItem, &Self::Shop, &Self::Consts, &Self::Common, &Self::Guild,
                    &Self::Jingjie, &Self::Actor, &Self::Ride, &Self::Map, &Self::Task, &Self::BeautyWoman,
                    &Self::HeroConfig, &Self::StatueConfig>();
}

ConfigManager::ConfigManager() = default;
// Defined here because the header only declares the families, while the includes above make them
// complete types for the pointers that own them.
ConfigManager::~ConfigManager() = default;

ConfigManager& ConfigManager::Instance() { return engine::Shared<ConfigManager>(); }

namespace {

template <class Family>
Family& Read(engine::Ptr<Family>& family) {
    // The pointer is set only after the constructor has returned. A family's constructor must
    // therefore not ask the manager for its own family, or it would start building another one
    // without end. If the constructor throws, the pointer stays null and the next call tries
    // again.
    if (!family) family = engine::New<Family>();
    return *family;
}

}  // namespace

SkillConfig& ConfigManager::Skill() { return Read(m_Skill); }
BagItemConfig& ConfigManager::BagItem() { return Read(m_BagItem); }
ShopConfig& ConfigManager::Shop() { return Read(m_Shop); }
ConstsConfig& ConfigManager::Consts() { return Read(m_Consts); }
CommonConfig& ConfigManager::Common() { return Read(m_Common); }
GuildConfig& ConfigManager::Guild() { return Read(m_Guild); }
JingJieConfig& ConfigManager::Jingjie() { return Read(m_Jingjie); }
ActorConfig& ConfigManager::Actor() { return Read(m_Actor); }
RideConfig& ConfigManager::Ride() { return Read(m_Ride); }
MapConfig& ConfigManager::Map() { return Read(m_Map); }
TaskConfig& ConfigManager::Task() { return Read(m_Task); }
BeautyWomanConfig& ConfigManager::BeautyWoman() { return Read(m_BeautyWoman); }
// The return type is looked up outside the class, so it still means the type. Inside the class the
// method of the same name hides it, hence the QEND:: in the header.
HeroConfig& ConfigManager::HeroConfig() { return Read(m_HeroConfig); }
StatueConfig& ConfigManager::StatueConfig() { return Read(m_StatueConfig); }

}  // namespace QEND
