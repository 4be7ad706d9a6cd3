#include "fx/SettingManager.h"

#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/render/SceneLight.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "fx/GameGraphicSetting.h"

namespace QEND {
namespace {

constexpr const char* preference = "PicSetting";
constexpr const char* displayPreference = "ActorDisplayNum";

}  // namespace

void SettingManager::Describe(engine::Type<SettingManager>& type) {
    type.StaticProperty("Instance", &SettingManager::Instance)
        .Property("PicSetting", &SettingManager::PicSetting, &SettingManager::SetPicSetting)
        .Property("ActorDisplayNum", &SettingManager::ActorDisplayNum, &SettingManager::SetActorDisplayNum)
        .Method("SetScreenResolution", &SettingManager::SetScreenResolution);
}

SettingManager& SettingManager::Instance() { return engine::Shared<SettingManager>(); }

int32_t SettingManager::PicSetting() const {
    return engine::Shared<engine::Preferences>().GetInt(preference, static_cast<int32_t>(EnumPic::MID));
}

void SettingManager::SetPicSetting(int32_t level) {
    engine::Shared<engine::Preferences>().SetInt(preference, level);
    ApplyPicSetting();
    GameGraphicSetting::SetIsLowQuality(level == static_cast<int32_t>(EnumPic::LOW));
    CoreEntry::gEventMgr()->TriggerEvent(GE_SETTING_CHANGE, EventParameter::Get(level));
}

int32_t SettingManager::ActorDisplayNum() const {
    if (int32_t wish = engine::Shared<engine::Preferences>().GetInt(displayPreference, 0)) return wish;
    // "a,b,number#a,b,number#...", a group for each picture setting.
    auto groups = engine::Split(ConfigManager::Instance().Consts().GetValue<std::string>(449, "param"), '#');
    size_t group = static_cast<size_t>(PicSetting()) - 1;
    auto parts = group < groups.size() ? engine::Split(std::string(groups[group]), ',') : std::vector<std::string>();
    return parts.size() > 2 ? engine::ParseOr<int32_t>(parts[2], 1) : 1;
}

void SettingManager::SetActorDisplayNum(int32_t number) {
    engine::Shared<engine::Preferences>().SetInt(displayPreference, number);
}

void SettingManager::SetScreenResolution() {
    const auto& device = engine::Shared<engine::Device>();
    m_screenWidth = device.screenWidth;
    m_screenHeight = device.screenHeight;
    ApplyPicSetting();
}

void SettingManager::ApplyPicSetting() {
    engine::SceneLight::SetThrowsShadows(PicSetting() != static_cast<int32_t>(EnumPic::LOW));
}

}  // namespace QEND
