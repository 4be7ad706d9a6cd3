// The tables of mounts and their skins. A skin's id serves as a mount's id in all functions but GetRideConfig.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

class RideConfig : public engine::Record {
public:
    static void Describe(engine::Type<RideConfig>& type);
    RideConfig();

    // Returns the mount's model for the main player's profession.
    int32_t GetModelID(int32_t id) const;
    // Returns the path of the template of that model.
    std::string GetRideSkin(int32_t id, bool bShowUI) const;
    std::string GetRideName(int32_t id) const { return Column<std::string>(FindMountOrSkin(id), "name"); }
    // Returns how many metres away a target has to be for the player to mount by himself.
    float AutoMountDistance() const { return m_AutoMountDistance; }

    const ConfigRow& GetRideConfig(int32_t id) const { return FindRow(m_CacheHorseConfig, id); }

private:
    ConfigRows m_CacheHorseConfig = ReadRows("t_horse");
    ConfigRows m_CacheHorseSkinConfig = ReadRows("t_horseskn");
    const ConfigRow& FindMountOrSkin(int32_t id) const;

    float m_AutoMountDistance = 1;
};

}  // namespace QEND
