#include "config/RawLuaConfig.h"

#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

void RawLuaConfig::Describe(engine::Type<RawLuaConfig>& type) {
    type.StaticProperty("Instance", &RawLuaConfig::Instance)
        .Method("LoadConfig", &RawLuaConfig::LoadConfig)
        .Method("GetRowData", &RawLuaConfig::GetRowData);
}

RawLuaConfig& RawLuaConfig::Instance() { return engine::Shared<RawLuaConfig>(); }

const ConfigRows* RawLuaConfig::LoadConfig(const std::string& strRaw) {
    auto found = m_RawConfig.find(strRaw);
    if (found == m_RawConfig.end()) {
        if (LuaMgr::Instance()->Globals()->Get<engine::Value>(strRaw).GetKind() != engine::Value::Kind::Record)
            return nullptr;
        found = m_RawConfig.emplace(strRaw, ReadRows(strRaw)).first;
    }
    return &found->second;
}

const ConfigRow& RawLuaConfig::GetRowData(const std::string& strRaw, int32_t iLine) {
    static const ConfigRows none;
    const ConfigRows* rows = LoadConfig(strRaw);
    return FindRow(rows ? *rows : none, iLine);
}

}  // namespace QEND
