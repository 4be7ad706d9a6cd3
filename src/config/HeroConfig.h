// The tables of pets and their ranks.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

// Both tables are read by the initializers of the fields, once for each object that is created.
// The getters then only look up rows by id in what the object holds, and return references.
class HeroConfig : public engine::Record {
public:
    static void Describe(engine::Type<HeroConfig>& type) {
        type.Methods<&HeroConfig::GetHeroConfig, &HeroConfig::GetHeroShengjieConfig>();
    }

    const ConfigRow& GetHeroConfig(int32_t id) const { return FindRow(m_CacheHeroConfig, id); }
    const ConfigRow& GetHeroShengjieConfig(int32_t id) const { return FindRow(m_CacheHeroShengjieConfig, id); }

private:
    ConfigRows m_CacheHeroConfig = ReadRows("t_hero");
    ConfigRows m_CacheHeroShengjieConfig = ReadRows("t_heroshengjie");
};

}  // namespace QEND
