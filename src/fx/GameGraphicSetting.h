// Tells whether expensive parts of the picture are left out, as with the lowest picture setting (SettingManager.h).
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class GameGraphicSetting {
public:
    static void Describe(engine::Type<GameGraphicSetting>& type);

    static bool IsLowQuality();
    // Raises GE_CC_GameGraphicSetting each time, so that the bodies in the world follow the picture setting.
    static void SetIsLowQuality(bool low);
};

}  // namespace QEND
