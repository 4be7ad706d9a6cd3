// The tables of mounts and their skins. A skin counts as a mount wherever it is asked for by its id.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define RIDE_TABLES(TABLE)                              \
    TABLE(m_CacheHorseConfig, "t_horse", GetRideConfig) \
    TABLE(m_CacheHorseSkinConfig, "t_horseskn")

class RideConfig : public engine::Record {
public:
    static void Describe(engine::Type<RideConfig>& type);
    RideConfig();

    // What the main player's profession rides: the model, and the path of the model's template.
    int32_t GetModelID(int32_t id) const;
    std::string GetRideSkin(int32_t id, bool bShowUI) const;
    std::string GetRideName(int32_t id) const { return Column<std::string>(RideOrSkin(id), "name"); }
    // How far a way has to be for the player to mount by itself.
    float AutoMountDistance() const { return m_AutoMountDistance; }

    CONFIG_MEMBERS(RIDE_TABLES)
    const ConfigRow& RideOrSkin(int32_t id) const;

    float m_AutoMountDistance = 1;
};

}  // namespace QEND
