/*
 * Keeps the rows of script tables by name, reading each table when it is first asked for. Scripts
 * and C++ share one instance, so rows replaced by SetConfig are seen by both.
 */
#include "config/RawLuaConfig.h"

#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

namespace {

// Scripts call this on the object, and get nil for a missing table.
engine::Value LoadForScripts(RawLuaConfig& tables, const std::string& strRaw) {
    const ConfigRows* rows = tables.LoadConfig(strRaw);
    return rows ? engine::ToValue(*rows) : engine::Value();
}

}  // namespace

void RawLuaConfig::Describe(engine::Type<RawLuaConfig>& type) {
    type.StaticProperties<&RawLuaConfig::Instance>()
        .Static("LoadConfig", &LoadForScripts)
        .Methods<&RawLuaConfig::GetRowData>();
}

RawLuaConfig& RawLuaConfig::Instance() { return engine::Shared<RawLuaConfig>(); }

const ConfigRows* RawLuaConfig::LoadConfig(const std::string& strRaw) {
    auto found = m_RawConfig.find(strRaw);
    if (found == m_RawConfig.end()) {
        // Checked before anything is stored, so a table that scripts define later is still found.
        if (LuaMgr::Instance()->Globals()->Get<engine::Value>(strRaw).GetKind() != engine::Value::Kind::Record)
            return nullptr;
        found = m_RawConfig.emplace(strRaw, ReadRows(strRaw)).first;
    }
    // Stays valid when other tables are added, as entries of an unordered_map don't move.
    return &found->second;
}

const ConfigRow& RawLuaConfig::GetRowData(const std::string& strRaw, int32_t iLine) {
    // Static, because the returned reference must not depend on a local that ends with the call.
    static const ConfigRows none;
    const ConfigRows* rows = LoadConfig(strRaw);
    return FindRow(rows ? *rows : none, iLine);
}

}  // namespace QEND
