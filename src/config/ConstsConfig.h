// The table of constants, by id and by name.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

class ConstsConfig : public engine::Record {
public:
    static void Describe(engine::Type<ConstsConfig>& type);
    ConstsConfig() { InitConfig(); }

    // Reads the table again.
    void InitConfig();

    const ConfigRow& GetLuaTable(int32_t id) const { return FindRow(m_ConstsCfg, id); }
    const ConfigRow& GetLuaTable(const std::string& name) const;

    // Returns one column, such as `consts.GetValue<float>(404, "fval")`; 0, null or empty without the row.
    template <class T>
    T GetValue(int32_t id, const std::string& valueName) const {
        return Column<T>(GetLuaTable(id), valueName);
    }
    template <class T>
    T GetValue(const std::string& name, const std::string& valueName) const {
        return Column<T>(GetLuaTable(name), valueName);
    }

private:
    ConfigRows m_ConstsCfg;
    std::unordered_map<std::string, ConfigRow> m_NameIDDict;
};

}  // namespace QEND
