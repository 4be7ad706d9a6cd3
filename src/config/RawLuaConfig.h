// Returns any table of the scripts' globals by its name, for the few that belong to no family.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

class RawLuaConfig : public engine::Record {
public:
    static void Describe(engine::Type<RawLuaConfig>& type);

    static RawLuaConfig& Instance();

    // Returns the rows of a table; null while there is no such table. The next call looks again then.
    const ConfigRows* LoadConfig(const std::string& strRaw);
    // Replaces the rows of a table for all callers.
    void SetConfig(const std::string& tableName, const ConfigRows& rows) {
        m_RawConfig.insert_or_assign(tableName, rows);
    }
    const ConfigRow& GetRowData(const std::string& strRaw, int32_t iLine);

private:
    std::unordered_map<std::string, ConfigRows> m_RawConfig;
};

}  // namespace QEND
