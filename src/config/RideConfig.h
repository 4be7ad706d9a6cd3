// The tables of mounts and their skins. A skin counts as a mount wherever it is asked for by its id.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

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

    const ConfigRow& GetRideConfig(int32_t id) const { return FindRow(m_CacheHorseConfig, id); }

private:
    ConfigRows m_CacheHorseConfig = ReadRows("t_horse");
    ConfigRows m_CacheHorseSkinConfig = ReadRows("t_horseskn");
    const ConfigRow& RideOrSkin(int32_t id) const;

    float m_AutoMountDistance = 1;
};

}  // namespace QEND
