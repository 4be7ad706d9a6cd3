// The table of the statues that stand on the maps.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

class StatueConfig : public engine::Record {
public:
    static void Describe(engine::Type<StatueConfig>& type) { type.Methods<&StatueConfig::GetStatueConfig>(); }

    const ConfigRow& GetStatueConfig(int32_t id) const { return FindRow(m_CacheStatueConfig, id); }

private:
    ConfigRows m_CacheStatueConfig = ReadRows("t_statue");
};

}  // namespace QEND
