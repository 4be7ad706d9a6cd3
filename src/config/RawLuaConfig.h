// Any table of the scripts' globals by its name, for the few that belong to no family.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

class RawLuaConfig : public engine::Record {
public:
    static void Describe(engine::Type<RawLuaConfig>& type);

    static RawLuaConfig& Instance();

    // None while there is no such table; the next call looks again.
    const ConfigRows* LoadConfig(const std::string& strRaw);
    // What everybody reads from now on.
    void SetConfig(const std::string& strRaw, const ConfigRows& rows) { m_RawConfig.insert_or_assign(strRaw, rows); }
    const ConfigRow& GetRowData(const std::string& strRaw, int32_t iLine);

private:
    std::unordered_map<std::string, ConfigRows> m_RawConfig;
};

}  // namespace QEND
