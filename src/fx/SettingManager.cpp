#include "fx/SettingManager.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/render/SceneLight.h"
#include "fx/GameGraphicSetting.h"

namespace QEND {
namespace {

constexpr const char* preference = "PicSetting";

}  // namespace

void SettingManager::Describe(engine::Type<SettingManager>& type) {
    type.StaticProperty("Instance", &SettingManager::Instance)
        .Property("PicSetting", &SettingManager::PicSetting, &SettingManager::SetPicSetting)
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
