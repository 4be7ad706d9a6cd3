// The game's tables by family. The first use of a family reads its tables, so the scripts have to run by then:
//
//     auto monster = ConfigManager::Instance().Actor().GetMonsterConfig(1001);
//     if (monster) int32_t level = monster->Get<int32_t>("level");
//
// Include the family's header too.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class ActorConfig;
class BagItemConfig;
class BeautyWomanConfig;
class CommonConfig;
class ConstsConfig;
class GuildConfig;
class HeroConfig;
class JingJieConfig;
class MapConfig;
class RideConfig;
class ShopConfig;
class SkillConfig;
class StatueConfig;
class TaskConfig;

class ConfigManager : public engine::Record {
public:
    static void Describe(engine::Type<ConfigManager>& type);
    ConfigManager();
    ~ConfigManager() override;

    static ConfigManager& Instance();

    SkillConfig& Skill();
    BagItemConfig& BagItem();
    ShopConfig& Shop();
    ConstsConfig& Consts();
    CommonConfig& Common();
    GuildConfig& Guild();
    JingJieConfig& Jingjie();
    ActorConfig& Actor();
    RideConfig& Ride();
    MapConfig& Map();
    TaskConfig& Task();
    BeautyWomanConfig& BeautyWoman();
    QEND::HeroConfig& HeroConfig();
    QEND::StatueConfig& StatueConfig();

private:
    engine::Ptr<SkillConfig> m_Skill;
    engine::Ptr<BagItemConfig> m_BagItem;
    engine::Ptr<ShopConfig> m_Shop;
    engine::Ptr<ConstsConfig> m_Consts;
    engine::Ptr<CommonConfig> m_Common;
    engine::Ptr<GuildConfig> m_Guild;
    engine::Ptr<JingJieConfig> m_Jingjie;
    engine::Ptr<ActorConfig> m_Actor;
    engine::Ptr<RideConfig> m_Ride;
    engine::Ptr<MapConfig> m_Map;
    engine::Ptr<TaskConfig> m_Task;
    engine::Ptr<BeautyWomanConfig> m_BeautyWoman;
    engine::Ptr<QEND::HeroConfig> m_HeroConfig;
    engine::Ptr<QEND::StatueConfig> m_StatueConfig;
};

}  // namespace QEND
