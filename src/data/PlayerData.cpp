#include "data/PlayerData.h"

#include <charconv>

#include "engine/object/Runtime.h"

namespace QEND {

void PlayerData::Describe(engine::Type<PlayerData>& type) {
    type.StaticProperty("Instance", &PlayerData::Instance).Field("RoleID", &PlayerData::RoleID);
}

PlayerData& PlayerData::Instance() { return engine::Shared<PlayerData>(); }

void PlayerData::OnUpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs) {
    for (const auto& attr : attrs) {
        BaseAttr->SetBasicAttrValue(BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType), attr->AttrValue);
    }
}

std::string PlayerData::GetPlayerName(const std::string& sname, int32_t& server) {
    server = 0;
    const char* end = sname.data() + sname.size();
    int32_t number = 0;
    if (!sname.starts_with('[')) return sname;
    auto [after, error] = std::from_chars(sname.data() + 1, end, number);
    if (error != std::errc() || number < 0 || after == end || *after != ']') return sname;
    server = number;
    return std::string(after + 1, end);
}

}  // namespace QEND
