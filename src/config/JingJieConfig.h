// The tables of the levels beyond the highest one and of their tree of bonuses.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

class JingJieConfig : public engine::Record {
public:
    static void Describe(engine::Type<JingJieConfig>& type) {
        type.Methods<&JingJieConfig::GetNodeConfig, &JingJieConfig::GetLevelConfig>();
    }

    const ConfigRows& Levels() const { return mLvCfg; }

    const ConfigRow& GetNodeConfig(int32_t id) const { return FindRow(mNodeCfg, id); }
    const ConfigRow& GetLevelConfig(int32_t id) const { return FindRow(mLvCfg, id); }

private:
    ConfigRows mNodeCfg = ReadRows("t_dianfengnode");
    ConfigRows mLvCfg = ReadRows("t_dianfenglvup");
};

}  // namespace QEND
