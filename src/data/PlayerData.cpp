#include "data/PlayerData.h"

#include "engine/object/Runtime.h"

namespace QEND {

void PlayerData::Describe(engine::Type<PlayerData>& type) {
    type.StaticProperty("Instance", &PlayerData::Instance).Field("RoleID", &PlayerData::RoleID);
}

PlayerData& PlayerData::Instance() { return engine::Shared<PlayerData>(); }

}  // namespace QEND
