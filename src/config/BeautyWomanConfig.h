// The tables of companions and their ranks, for scripts.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

// Reads t_hongyan and t_hongyanshengjie when it is constructed and offers scripts one lookup by id
// for each. Nothing changes the tables afterwards, and the rows are returned by reference, so they
// shouldn't be kept longer than this object.
class BeautyWomanConfig : public engine::Record {
public:
    static void Describe(engine::Type<BeautyWomanConfig>& type) {
        type.Methods<&BeautyWomanConfig::GetBeautyWomanConfig, &BeautyWomanConfig::GetBeautyWomanShengJieConfig>();
    }

    const ConfigRow& GetBeautyWomanConfig(int32_t id) const { return FindRow(m_CacheBeautyWomanConfig, id); }
    const ConfigRow& GetBeautyWomanShengJieConfig(int32_t id) const {
        return FindRow(m_CacheBeautyWomanShengJieConfig, id);
    }

private:
    ConfigRows m_CacheBeautyWomanConfig = ReadRows("t_hongyan");
    ConfigRows m_CacheBeautyWomanShengJieConfig = ReadRows("t_hongyanshengjie");
};

}  // namespace QEND
