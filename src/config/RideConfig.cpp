/*
 * Turns the id of a mount or a skin into a row, then into the model number for the player's
 * profession, and from that into the path of the model's template.
 */
#include "config/RideConfig.h"

#include <algorithm>

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "data/PlayerData.h"

namespace QEND {
namespace {

// The profession is appended to the column's name: "model" becomes "model3" for profession 3, and
// "model1" while the profession is still 0.
int32_t ColumnOfProfession(const ConfigRow& row, const char* column) {
    // Others may ride past before the server has said what profession the player has.
    const int32_t job = std::max(PlayerData::Instance().BaseAttr->Prof(), 1);
    return Column<int32_t>(row, column + std::to_string(job));
}

}  // namespace

void RideConfig::Describe(engine::Type<RideConfig>& type) {
    type.Methods<&RideConfig::GetRideConfig, &RideConfig::GetModelID, &RideConfig::GetRideSkin,
                 &RideConfig::GetRideName>()
        .Properties<&RideConfig::AutoMountDistance>();
}

RideConfig::RideConfig() {
    auto distance =
        Column<std::optional<int32_t>>(FindTableOrWarn("ConfigData.ConstsConfig.NameToValue.mountDistance"), "val1");
    // Without the constant, the default of 1 metre from the header stays.
    if (distance) m_AutoMountDistance = static_cast<float>(*distance);
}

// A mount wins over a skin with the same id, as the skins are searched only when no mount is
// found.
const ConfigRow& RideConfig::FindMountOrSkin(int32_t id) const {
    const ConfigRow& mount = GetRideConfig(id);
    return mount ? mount : FindRow(m_CacheHorseSkinConfig, id);
}

int32_t RideConfig::GetModelID(int32_t id) const { return ColumnOfProfession(FindMountOrSkin(id), "model"); }

std::string RideConfig::GetRideSkin(int32_t id, bool bShowUI) const {
    int32_t model = ColumnOfProfession(FindMountOrSkin(id), bShowUI ? "modelui" : "model");
    return Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(model), "skl");
}

}  // namespace QEND
