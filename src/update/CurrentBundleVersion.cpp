#include "update/CurrentBundleVersion.h"

#include "config/ClientSetting.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

std::string Setting(const char* key) { return ClientSetting::Instance().GetStringValue(key).value_or(""); }

}  // namespace

void CurrentBundleVersion::Describe(engine::Type<CurrentBundleVersion>& type) {
    using Self = CurrentBundleVersion;
    type.StaticProperties<&Self::ResUpdateCdnUrl, &Self::ResUpdateHostUrl, &Self::ResUpdateTestCdnUrl,
                          &Self::ChannelName, &Self::ChannelNameUrl, &Self::AppVersion, &Self::AppVersionClient,
                          &Self::ResVersion, &Self::productName>();
}

std::string CurrentBundleVersion::ResUpdateCdnUrl() { return Setting("ResUpdateCdnUrl") + ChannelNameUrl(); }
std::string CurrentBundleVersion::ResUpdateHostUrl() { return Setting("ResUpdateHostUrl") + ChannelNameUrl(); }
std::string CurrentBundleVersion::ResUpdateTestCdnUrl() { return Setting("ResUpdateTestCdnUrl") + "normal_test/"; }
std::string CurrentBundleVersion::ChannelName() { return Setting("ChannelName"); }
std::string CurrentBundleVersion::AppVersion() { return Setting("version"); }
int32_t CurrentBundleVersion::ResVersion() { return ClientSetting::Instance().GetIntValue("resversion"); }
std::string CurrentBundleVersion::AppVersionClient() { return engine::Shared<engine::Device>().appVersion; }
std::string CurrentBundleVersion::productName() { return engine::Shared<engine::Device>().packageId; }

}  // namespace QEND
