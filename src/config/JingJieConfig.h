// The tables of the levels beyond the highest one and of their tree of bonuses.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define JINGJIE_TABLES(TABLE)                        \
    TABLE(mNodeCfg, "t_dianfengnode", GetNodeConfig) \
    TABLE(mLvCfg, "t_dianfenglvup", GetLevelConfig)

class JingJieConfig : public engine::Record {
public:
    static void Describe(engine::Type<JingJieConfig>& type) {
        using Self = JingJieConfig;
        JINGJIE_TABLES(CONFIG_DESCRIBE)
    }
    JingJieConfig() { JINGJIE_TABLES(CONFIG_READ) }

    const ConfigRows& Levels() const { return mLvCfg; }

    CONFIG_MEMBERS(JINGJIE_TABLES)
};

}  // namespace QEND
