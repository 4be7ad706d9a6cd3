/*
 * Turns the abilities of the device and the player's stored choices into a screen size, a shader
 * detail and a quality of the world. SetScreenResolution runs the whole path: it finds the full
 * size of the screen, rates the device, scales the screen and then applies the picture setting.
 * SetPicSetting takes the shorter way of storing, applying and raising an event. The share in
 * m_resolutionScale links the calls, as it tells how the present screen size came from the full
 * one.
 */
#include "fx/SettingManager.h"

#include <algorithm>
#include <cmath>
#include <regex>

#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/render/Shader.h"
#include "engine/render/WorldQuality.h"
#include "engine/script/ScriptTable.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "fx/CheckSwitchScreen.h"
#include "fx/GameGraphicSetting.h"

namespace QEND {
namespace {

constexpr const char* picturePreference = "PicSetting";
constexpr const char* displayPreference = "ActorDisplayNum";

// Passed to the script function as its first argument, to tell whether the text names a model or a
// graphics card.
enum DeviceNames { Model = 1, GraphicsCard = 2 };

// Returns whether the processor draws, for want of a graphics card.
bool IsSoftwareRenderer(const std::string& card) {
    return card.find("llvmpipe") != card.npos || card.find("softpipe") != card.npos;
}

}  // namespace

void SettingManager::Describe(engine::Type<SettingManager>& type) {
    using Self = SettingManager;
    type.StaticProperties<&Self::Instance>()
        .Property<&Self::PicSetting, &Self::SetPicSetting>()
        .Property<&Self::ActorDisplayNum, &Self::SetActorDisplayNum>()
        .ScriptOnlyFields<&Self::ScreenWidth, &Self::ScreenHeight>()
        .Methods<&Self::SetScreenResolution, &Self::setDesignContentScale, &Self::GetPhoneQuality,
                 &Self::GetDeviceQuality, &Self::deviceModelMatching, &Self::GraphicMatching>();
}

SettingManager& SettingManager::Instance() { return engine::Shared<SettingManager>(); }

// The default is worked out at each call and not stored here, so it stays apart from a real
// choice.
int32_t SettingManager::PicSetting() const {
    const bool weak = IsSoftwareRenderer(engine::Shared<engine::Device>().gpuName);
    return engine::Shared<engine::Preferences>().GetInt(picturePreference,
                                                        static_cast<int32_t>(weak ? EnumPic::LOW : EnumPic::MID));
}

void SettingManager::SetPicSetting(int32_t level) {
    engine::Shared<engine::Preferences>().SetInt(picturePreference, level);
    ApplyPicSetting();
    // Comes last, so that a listener that reads PicSetting finds the new level, already applied.
    CoreEntry::gEventMgr()->TriggerEvent(GE_SETTING_CHANGE, EventParameter::Get(level));
}

int32_t SettingManager::ActorDisplayNum() const {
    // A stored 0 counts as no wish, so SetActorDisplayNum(0) brings back the number from the
    // configuration.
    if (int32_t wish = engine::Shared<engine::Preferences>().GetInt(displayPreference, 0)) return wish;
    // "a,b,number#a,b,number#...", a group for each picture setting.
    auto groups = engine::Split(ConfigManager::Instance().Consts().GetValue<std::string>(449, "param"), '#');
    // Settings count from 1, groups from 0. A setting of 0 wraps round to a huge index, which the
    // next line turns into an empty list.
    size_t group = static_cast<size_t>(PicSetting()) - 1;
    auto parts = group < groups.size() ? engine::Split(std::string(groups[group]), ',') : std::vector<std::string>();
    // With "5,6,8#5,6,12", setting 1 gives 8 and setting 2 gives 12. A missing group or number
    // gives 1.
    return parts.size() > 2 ? engine::ParseOr<int32_t>(parts[2], 1) : 1;
}

void SettingManager::SetActorDisplayNum(int32_t maxPlayers) {
    engine::Shared<engine::Preferences>().SetInt(displayPreference, maxPlayers);
}

// --- The device

void SettingManager::SetScreenResolution() {
    const auto& device = engine::Shared<engine::Device>();
    // The screen may still have the size that it was given here the last time.
    auto fullSize = [&](int32_t now, int32_t before) {
        // Division alone can't undo the rounding up: 1135 pixels at 0.75 are drawn as 852, but 852
        // / 0.75 is 1136. So the known full size is kept as long as it still explains the present
        // one.
        return now == ToScaledPixels(before) ? before
                                             : static_cast<int32_t>(static_cast<float>(now) / m_resolutionScale);
    };
    ScreenWidth = fullSize(device.screenWidth, ScreenWidth);
    ScreenHeight = fullSize(device.screenHeight, ScreenHeight);
    int32_t quality = GetPhoneQuality();
    // Quality 1 becomes level 0, the one level that draws fewer pixels.
    setDesignContentScale(quality - 1);
    // Has to be set before ApplyPicSetting, which reads it to limit the shader detail.
    m_isWeakDevice = quality == 1;
    ApplyPicSetting();
}

void SettingManager::setDesignContentScale(int32_t level) {
    const float share = level == 0 ? 0.75f : 1;
    // Reports the change against the last share: going from 1 to 0.75 gives 0.75, going back gives
    // about 1.33, and no change gives 1. The exchange also stores the new share, which
    // ToScaledPixels needs below. As the size is taken from the full one, repeated calls don't
    // shrink the screen further.
    CheckSwitchScreen::NoteResolutionScaled(share / std::exchange(m_resolutionScale, share));
    auto& device = engine::Shared<engine::Device>();
    device.screenWidth = ToScaledPixels(ScreenWidth);
    device.screenHeight = ToScaledPixels(ScreenHeight);
}

int32_t SettingManager::ToScaledPixels(int32_t screenPixels) const {
    return static_cast<int32_t>(std::ceil(static_cast<float>(screenPixels) * m_resolutionScale));
}

int32_t SettingManager::GetPhoneQuality() {
    const auto& device = engine::Shared<engine::Device>();
    // More than 2100 MB gives 3, 1667 to 2100 gives 2, less gives 1.
    int32_t memory = device.memoryMegabytes > 2100 ? 3 : device.memoryMegabytes >= 1667 ? 2 : 1;
    int32_t model = deviceModelMatching(engine::Trim(std::string(device.model)));
    int32_t card = GraphicMatching(engine::Trim(engine::LowerCase(device.gpuName)));
    // The weakest part decides: memory 3, model 2 and card 3 give 2. The lower bound catches
    // negative answers from scripts.
    return std::max(std::min({memory, model, card}), 1);
}

// Returns 0 for "not known": also when there are no globals, when the function is missing, or when
// the call fails before it gives a result.
int32_t SettingManager::GetDeviceQuality(int32_t type, const std::string& param) {
    using Match = engine::Callback<int32_t(int32_t, const std::string&)>;
    auto globals = CoreEntry::gLuaMgr()->Globals();
    auto match = globals ? globals->Get<Match>("MatchDeviceQuality") : Match();
    int32_t quality = 0;
    if (match) engine::RunAndLogFailure("MatchDeviceQuality", [&] { quality = match(type, param); });
    return quality;
}

int32_t SettingManager::deviceModelMatching(const std::string& devicename) {
    int32_t quality = GetDeviceQuality(Model, devicename);
    // An unknown model counts as 3, so that it doesn't pull down the minimum in GetPhoneQuality.
    return quality == 0 ? 3 : quality;
}

int32_t SettingManager::GraphicMatching(const std::string& graphicsDeviceName) {
    // The cut bounds the work of the regular expression below, which may try many ways to match a
    // long name.
    std::string name = engine::LowerCase(graphicsDeviceName).substr(0, 200);
    for (const std::string vendor : {"Adreno", "Mali"}) {
        if (name.find(engine::LowerCase(vendor)) == name.npos) continue;
        // The maker's name by itself, and the first number of three digits behind it.
        std::regex pattern("(?:^|[^a-z])" + engine::LowerCase(vendor) +
                           "(?:[^a-z].*?[^0-9]|[^a-z0-9]?)([0-9]{3})(?:[^0-9]|$)");
        std::smatch match;
        // A name such as "mali-g78" has no number of three digits; it gets 3 without a question to
        // the scripts.
        if (!std::regex_search(name, match, pattern)) return 3;
        // "adreno (tm) 640" becomes "Adreno640", and "mali-t880" becomes "Mali880", without the
        // letter of its series.
        std::string card = vendor + match[1].str();
        log::Info("GPU型号1:{0}", card);
        int32_t quality = GetDeviceQuality(GraphicsCard, card);
        // If the exact card is unknown, its series is tried: "Adreno640" becomes "Adreno6XX".
        if (quality == 0) quality = GetDeviceQuality(GraphicsCard, card.substr(0, card.size() - 2) + "XX");
        return quality == 0 ? 3 : quality;
    }
    return 3;
}

void SettingManager::ApplyPicSetting() {
    int32_t level = PicSetting();
    // A level that is neither of these two, even one outside EnumPic, is treated like MID.
    bool low = level == static_cast<int32_t>(EnumPic::LOW), best = level == static_cast<int32_t>(EnumPic::HEIGHT);
    engine::Shared<engine::WorldQuality>() = {
        .resolutionScale = low ? 0.75f : 1, .samples = best ? 4 : 2, .shadows = !low, .softShadows = best};
    constexpr int32_t plainDetail = 500, fineDetail = 1000;
    // A weak device keeps the plain shaders even with the best picture setting; samples and
    // shadows still follow the setting.
    engine::Shader::SetGreatestDetail(low || m_isWeakDevice ? plainDetail : fineDetail);
    GameGraphicSetting::SetIsLowQuality(low);
}

}  // namespace QEND
