#include "data/PlayerData.h"

#include "engine/object/Runtime.h"

namespace QEND {

void PlayerData::Describe(engine::Type<PlayerData>& type) {
    type.StaticProperty("Instance", &PlayerData::Instance).Field("RoleID", &PlayerData::RoleID);
}

PlayerData& PlayerData::Instance() { return engine::Shared<PlayerData>(); }

void PlayerData::OnUpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs) {
    for (const auto& attr : attrs) {
        if (attr->AttrType == eaLevel) BaseAttr.Level = static_cast<int32_t>(attr->AttrValue);
    }
}

}  // namespace QEND
