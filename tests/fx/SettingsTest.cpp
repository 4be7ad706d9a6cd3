// The player's picture setting.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/WorldQuality.h"
#include "fx/EffectSetting.h"
#include "fx/GameGraphicSetting.h"
#include "fx/MaterialSetting.h"
#include "fx/SettingManager.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

// Changes the picture level through SettingManager and checks what follows from it: the saved
// preference, the events, objects and materials in the scene, and the world's render quality.
// Components such as EffectSetting and MaterialSetting react to the change by themselves, so the
// tests only set a level and look. The last test goes the other way and derives a quality and a
// resolution from the hardware of a simulated device.
TEST(PictureSettings, ChangesAreSavedAndAnnounced) {
    engine::Runtime runtime;
    std::vector<std::string> raisedEvents;
    auto listen = [&](GameEvent event) {
        CoreEntry::gEventMgr()->AddListener(event, [&](GameEvent event, EventParameter* parameter) {
            // The quality is read while the event is being handled, so the text shows whether the
            // new level was already in force then. The parameter is touched for GE_SETTING_CHANGE
            // only.
            raisedEvents.push_back(event == GE_SETTING_CHANGE ? "setting " + std::to_string(parameter->intParameter)
                                   : GameGraphicSetting::IsLowQuality() ? "low"
                                                                        : "not low");
        });
    };
    listen(GE_SETTING_CHANGE);
    listen(GE_CC_GameGraphicSetting);

    SettingManager& settings = SettingManager::Instance();
    EXPECT_EQ(settings.PicSetting(), 2);
    // The level starts at 2, so both values are real changes.
    for (int32_t level : {1, 3}) {
        settings.SetPicSetting(level);
        EXPECT_EQ(settings.PicSetting(), level);
        EXPECT_EQ(engine::Shared<engine::Preferences>().GetInt("PicSetting"), level);
    }
    // The graphics event comes first and already sees the new quality. The setting event with the
    // level follows.
    EXPECT_THAT(raisedEvents, testing::ElementsAre("low", "setting 1", "not low", "setting 3"));
}

TEST(PictureSettings, ObjectsAndMaterialsFollowSetting) {
    engine::Runtime runtime;
    engine::SceneObject *low = runtime.Create("low"), *high = runtime.Create("high"), *body = runtime.Create("body");
    auto* parts = runtime.Create("parts")->AddComponent<EffectSetting>();
    // The list may hold an empty entry, and also the object that carries the component. That
    // object is switched off at level 1 and must still hear of level 2 to come back.
    parts->LowObjs = {low, nullptr, &parts->Owner()};
    parts->MidObjs = {high};
    auto ownMaterial = engine::New<engine::Material>(), cheapMaterial = engine::New<engine::Material>();
    auto* renderer = body->AddComponent<engine::MeshRenderer>();
    renderer->SetSharedMaterial(ownMaterial);
    body->AddComponent<MaterialSetting>()->mats = {cheapMaterial};
    // Begins with the lowest level, so that level 2 has to bring back the renderer's own material
    // and the hidden objects.
    for (int32_t level : {1, 2, 3}) {
        SettingManager::Instance().SetPicSetting(level);
        EXPECT_EQ(low->ActiveSelf(), level > 1);
        EXPECT_EQ(parts->Owner().ActiveSelf(), level > 1);
        EXPECT_EQ(high->ActiveSelf(), level > 2);
        EXPECT_EQ(renderer->SharedMaterial(), level > 1 ? ownMaterial : cheapMaterial);
        EXPECT_EQ(engine::Shared<engine::WorldQuality>().softShadows, level > 2);
        EXPECT_EQ(engine::Shared<engine::WorldQuality>().resolutionScale == 1, level > 1);
    }
    SettingManager::Instance().SetPicSetting(1);
    // Once returned to the pool, the object no longer follows the setting. Otherwise level 3 would
    // switch it on while nobody uses it.
    parts->OnReturned();
    SettingManager::Instance().SetPicSetting(3);
    EXPECT_FALSE(parts->Owner().ActiveSelf()) << "it lies in a pool";
}

class Devices : public PackedContent {};

TEST_F(Devices, HardwareDeterminesQualityAndResolution) {
    // An answer of 0 means that the script doesn't know the name, and then the memory decides.
    Pack({{"Lua/main.lua", R"(
        local known = {Adreno630 = 2, Adreno5XX = 1, Mali880 = 2, ["Old phone"] = 1}
        function MatchDeviceQuality(kind, name) return known[name] or 0 end)"}});
    auto& device = engine::Shared<engine::Device>();
    auto& settings = SettingManager::Instance();
    struct Row {
        const char *model, *card;
        int32_t memory, quality;
    };
    // By memory, 1666 gives 1, 1667 to 2100 give 2, and more gives 3. Names are reduced before the
    // lookup: "Adreno (TM) 630" finds Adreno630, 530 finds the entry of its series, Adreno5XX, and
    // "Mali-T880" finds Mali880. "GeForce 630" must not pass for an Adreno. Blanks around a model
    // don't count.
    for (const Row& row :
         {Row{"", "", 2101, 3}, Row{"", "", 2100, 2}, Row{"", "", 1667, 2}, Row{"", "", 1666, 1},
          Row{"", "Adreno (TM) 630", 8000, 2}, Row{"", "Adreno (TM) 530", 8000, 1}, Row{"", "Mali-T880", 8000, 2},
          Row{"", "Mali-G76 MP10", 8000, 3}, Row{"", "GeForce 630", 8000, 3}, Row{" Old phone ", "", 8000, 1},
          Row{"", "llvmpipe (LLVM 15.0.6, 256 bits)", 8000, 3}, Row{"Old phone", "", 8000, 1}}) {
        device.model = row.model;
        device.gpuName = row.card;
        device.memoryMegabytes = row.memory;
        EXPECT_EQ(settings.GetPhoneQuality(), row.quality) << row.model << row.card << row.memory;
    }
    device.screenWidth = 855;
    device.screenHeight = 480;
    // The last row left a model of quality 1. 480 lines become 360, and 855 * 360 / 480 = 641.25
    // gives a width of 642. The second call must start from the full size again and not shrink the
    // reduced one.
    for (int time = 0; time < 2; ++time) {  // also when the game starts anew
        settings.SetScreenResolution();
        EXPECT_EQ(device.screenWidth, 642);
        EXPECT_EQ(device.screenHeight, 360);
    }
    device.model = "";
    settings.SetScreenResolution();
    // With the model unknown, the 8000 megabytes decide, and the full size from before the
    // reduction returns.
    EXPECT_EQ(device.screenWidth, 855);
    EXPECT_EQ(settings.PicSetting(), 2) << "until the player chooses";
    device.gpuName = "llvmpipe (LLVM 15.0.6, 256 bits)";
    settings.SetScreenResolution();
    EXPECT_EQ(settings.PicSetting(), 1) << "the processor draws";
}

}  // namespace
}  // namespace QEND
