// The tables of pets and their ranks.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define HERO_TABLES(TABLE)                            \
    TABLE(m_CacheHeroConfig, "t_hero", GetHeroConfig) \
    TABLE(m_CacheHeroShengjieConfig, "t_heroshengjie", GetHeroShengjieConfig)

class HeroConfig : public engine::Record {
public:
    static void Describe(engine::Type<HeroConfig>& type) {
        using Self = HeroConfig;
        HERO_TABLES(CONFIG_DESCRIBE)
    }
    HeroConfig(){HERO_TABLES(CONFIG_READ)}

    CONFIG_MEMBERS(HERO_TABLES)
};

}  // namespace QEND
