// The player's picture settings. Scripts offer them: `SettingManager.Instance.PicSetting = EnumPic.LOW`.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

// How much the picture may cost.
enum class EnumPic : int32_t { LOW = 1, MID = 2, HEIGHT = 3 };

class SettingManager : public engine::Record {
public:
    static void Describe(engine::Type<SettingManager>& type);

    static SettingManager& Instance();

    // One of EnumPic, kept in the player's preferences. Everybody who goes by it is told at once.
    int32_t PicSetting() const;
    void SetPicSetting(int32_t level);

    // How many players are shown, the main one included: the player's wish, or what fits the picture setting.
    int32_t ActorDisplayNum() const;
    void SetActorDisplayNum(int32_t number);

    // Fits the picture to the device and to the player's choice. Once the scripts run.
    void SetScreenResolution();

private:
    void ApplyPicSetting();

    int32_t m_screenWidth = 0;
    int32_t m_screenHeight = 0;
};

}  // namespace QEND
