/*
 * Keeps the constants in two indexes, one by id and one by name, whose rows refer to the same
 * script tables. InitConfig fills both and runs from the constructor as well as on request from
 * scripts. Each call replaces the rows, so references from GetLuaTable must not be held across it.
 */
#include "config/ConstsConfig.h"

#include "core/Log.h"

namespace QEND {

void ConstsConfig::Describe(engine::Type<ConstsConfig>& type) {
    using Self = ConstsConfig;
    type.Methods<&Self::InitConfig>()
        .Method("GetLuaTable", static_cast<const ConfigRow& (Self::*)(int32_t) const>(&Self::GetLuaTable))
        .Method("GetLuaTable", static_cast<const ConfigRow& (Self::*)(const std::string&) const>(&Self::GetLuaTable))
        .Method("GetValue",
                static_cast<engine::Value (Self::*)(int32_t, const std::string&) const>(&Self::GetValue<engine::Value>))
        .Method("GetValue", static_cast<engine::Value (Self::*)(const std::string&, const std::string&) const>(
                                &Self::GetValue<engine::Value>));
}

void ConstsConfig::InitConfig() {
    m_ConstsCfg = ReadRows("t_consts");
    // Without this, a second call would keep the old rows and report each name as repeated.
    m_NameIDDict.clear();
    ForEachRowOrLog("t_consts", m_ConstsCfg, [&](int32_t, const ConfigRow& row) {
        auto name = row->Get<std::string>("name");
        // Rows come in the order of their ids, so the lowest id keeps the name. If rows 3 and 9
        // are both called "speed", the name finds row 3, and row 9 can be reached only by its id.
        // Rows without a name are left out of this index.
        if (!name.empty() && !m_NameIDDict.try_emplace(name, row).second)
            log::Error("Config:t_consts: repeated name:" + name);
    });
}

const ConfigRow& ConstsConfig::GetLuaTable(const std::string& name) const {
    static const ConfigRow none;
    auto found = m_NameIDDict.find(name);
    return found == m_NameIDDict.end() ? none : found->second;
}

}  // namespace QEND
