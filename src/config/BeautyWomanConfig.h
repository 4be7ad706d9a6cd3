// The tables of companions and their ranks.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define BEAUTY_WOMAN_TABLES(TABLE)                                     \
    TABLE(m_CacheBeautyWomanConfig, "t_hongyan", GetBeautyWomanConfig) \
    TABLE(m_CacheBeautyWomanShengJieConfig, "t_hongyanshengjie", GetBeautyWomanShengJieConfig)

class BeautyWomanConfig : public engine::Record {
public:
    static void Describe(engine::Type<BeautyWomanConfig>& type) {
        using Self = BeautyWomanConfig;
        BEAUTY_WOMAN_TABLES(CONFIG_DESCRIBE)
    }
    BeautyWomanConfig(){BEAUTY_WOMAN_TABLES(CONFIG_READ)}

    CONFIG_MEMBERS(BEAUTY_WOMAN_TABLES)
};

}  // namespace QEND
