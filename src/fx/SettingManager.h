// The player's picture settings. Scripts offer them: `SettingManager.Instance.PicSetting = EnumPic.LOW`.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

// The picture settings. HEIGHT is the best and the most expensive one.
enum class EnumPic : int32_t { LOW = 1, MID = 2, HEIGHT = 3 };

class SettingManager : public engine::Record {
public:
    static void Describe(engine::Type<SettingManager>& type);

    static SettingManager& Instance();

    // One of EnumPic, kept in the player's preferences; until he chooses, a setting that fits the device. A change
    // takes effect at once.
    int32_t PicSetting() const;
    void SetPicSetting(int32_t level);
    // Applies the picture setting. Also called before the first frame, as each kind of picture takes its time when it
    // is drawn for the first time.
    void ApplyPicSetting();

    // The number of players that are shown, the main one included: the player's wish, or a number that fits the picture
    // setting.
    int32_t ActorDisplayNum() const;
    void SetActorDisplayNum(int32_t maxPlayers);

    // Fits the picture to the device and to the player's choice. Called when the scripts run, which know the devices.
    void SetScreenResolution();
    // Sets how many pixels the game draws: with 0 three quarters of the screen's width and height, else all.
    void setDesignContentScale(int32_t level);

    // Returns what the device can afford, from 1 to 3: by its memory, its model and its graphics card. Scripts know
    // models and cards, in their function "MatchDeviceQuality".
    int32_t GetPhoneQuality();
    int32_t GetDeviceQuality(int32_t type, const std::string& param);
    int32_t deviceModelMatching(const std::string& devicename);
    int32_t GraphicMatching(const std::string& graphicsDeviceName);

private:
    int32_t ToScaledPixels(int32_t screenPixels) const;

    int32_t ScreenWidth = 1136, ScreenHeight = 640;  // the size of the whole screen, in pixels
    float m_resolutionScale = 1;                     // the share of the screen's width and height that is drawn
    bool m_isWeakDevice = false;
};

}  // namespace QEND
