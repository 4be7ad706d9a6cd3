// The game's tables by family. The first use of a family reads its tables, so the scripts have to be up:
//
//     auto monster = ConfigManager::Instance().Actor().GetMonsterConfig(1001);
//     if (monster) int32_t level = monster->Get<int32_t>("level");
//
// Include the family's header too.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

#define CONFIG_FAMILIES(FAMILY)                           \
    FAMILY(Skill, SkillConfig, m_Skill)                   \
    FAMILY(BagItem, BagItemConfig, m_BagItem)             \
    FAMILY(Shop, ShopConfig, m_Shop)                      \
    FAMILY(Consts, ConstsConfig, m_Consts)                \
    FAMILY(Common, CommonConfig, m_Common)                \
    FAMILY(Guild, GuildConfig, m_Guild)                   \
    FAMILY(Jingjie, JingJieConfig, m_Jingjie)             \
    FAMILY(Actor, ActorConfig, m_Actor)                   \
    FAMILY(Ride, RideConfig, m_Ride)                      \
    FAMILY(Map, MapConfig, m_Map)                         \
    FAMILY(Task, TaskConfig, m_Task)                      \
    FAMILY(BeautyWoman, BeautyWomanConfig, m_BeautyWoman) \
    FAMILY(HeroConfig, HeroConfig, m_HeroConfig)          \
    FAMILY(StatueConfig, StatueConfig, m_StatueConfig)

#define CONFIG_FAMILY_CLASS(name, Class, field) class Class;
CONFIG_FAMILIES(CONFIG_FAMILY_CLASS)
#undef CONFIG_FAMILY_CLASS

class ConfigManager : public engine::Record {
public:
    static void Describe(engine::Type<ConfigManager>& type);
    ConfigManager();
    ~ConfigManager() override;

    static ConfigManager& Instance();

#define CONFIG_FAMILY_MEMBERS(name, Class, field) \
public:                                           \
    QEND::Class& name();                          \
                                                  \
private:                                          \
    engine::Ptr<QEND::Class> field;
    CONFIG_FAMILIES(CONFIG_FAMILY_MEMBERS)
#undef CONFIG_FAMILY_MEMBERS
};

}  // namespace QEND
