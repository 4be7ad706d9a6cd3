// The player's picture settings.
#pragma once

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"

namespace QEND {

class SettingManager : public engine::Record {
public:
    static SettingManager& Instance() { return engine::Shared<SettingManager>(); }

    // Notes the size of the screen as it is now.
    void SetScreenResolution() {
        const auto& device = engine::Shared<engine::Device>();
        m_screenWidth = device.screenWidth;
        m_screenHeight = device.screenHeight;
    }

private:
    int32_t m_screenWidth = 0;
    int32_t m_screenHeight = 0;
};

}  // namespace QEND
