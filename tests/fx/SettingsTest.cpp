// The player's picture setting.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "engine/io/Preferences.h"
#include "fx/GameGraphicSetting.h"
#include "fx/SettingManager.h"

namespace QEND {
namespace {

TEST(Settings, ThePictureSettingIsKeptAndTold) {
    engine::Runtime runtime;
    std::vector<std::string> heard;
    auto listen = [&](GameEvent event) {
        CoreEntry::gEventMgr()->AddListener(event, [&](GameEvent event, EventParameter* parameter) {
            heard.push_back(event == GE_SETTING_CHANGE           ? "setting " + std::to_string(parameter->intParameter)
                            : GameGraphicSetting::IsLowQuality() ? "low"
                                                                 : "not low");
        });
    };
    listen(GE_SETTING_CHANGE);
    listen(GE_CC_GameGraphicSetting);

    SettingManager& settings = SettingManager::Instance();
    EXPECT_EQ(settings.PicSetting(), 2);
    for (int32_t level : {1, 3}) {
        settings.SetPicSetting(level);
        EXPECT_EQ(settings.PicSetting(), level);
        EXPECT_EQ(engine::Shared<engine::Preferences>().GetInt("PicSetting"), level);
    }
    EXPECT_THAT(heard, testing::ElementsAre("low", "setting 1", "not low", "setting 3"));
}

}  // namespace
}  // namespace QEND
