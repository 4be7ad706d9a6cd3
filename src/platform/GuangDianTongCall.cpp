#include "platform/GuangDianTongCall.h"

#include <chrono>
#include <cmath>

#include "config/ClientSetting.h"
#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "engine/codec/Base64.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/network/HttpFetch.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

std::string Setting(const char* name) { return ClientSetting::Instance().GetStringValue(name).value_or(""); }
std::string ServerAddress() { return Setting("AdReportServer"); }

struct Sending {
    bool now = false;
};

}  // namespace

void GuangDianTongCall::Describe(engine::Type<GuangDianTongCall>& type) {
    using Call = GuangDianTongCall;
    type.Constructor<>()
        .ScriptOnlyFields<&Call::mIDFA>()
        .Methods<&Call::WWWRequestAtFirst, &Call::WWWRequest, &Call::Test>()
        .Properties<&Call::appid, &Call::advertiser_id, &Call::sign_key, &Call::encrypt_key, &Call::muid,
                    &Call::conv_type, &Call::app_type, &Call::conv_time, &Call::query_string, &Call::pageUrl,
                    &Call::encode_page, &Call::property, &Call::signature, &Call::base_data, &Call::data,
                    &Call::attachment, &Call::GetUrl, &Call::AndroidImei, &Call::IOSIDFA>()
        .Statics<&Call::UrlEncode, &Call::EncryptDecryptStr, &Call::GetConvTime>();
}

std::string GuangDianTongCall::appid() const { return Setting("AdReportApp"); }
std::string GuangDianTongCall::advertiser_id() const { return Setting("AdReportAdvertiser"); }
std::string GuangDianTongCall::sign_key() const { return Setting("AdReportSignKey"); }
std::string GuangDianTongCall::encrypt_key() const { return Setting("AdReportEncryptKey"); }
std::string GuangDianTongCall::muid() const { return Setting("AdReportDevice"); }

std::string GuangDianTongCall::app_type() const {
    return engine::Shared<engine::Device>().platform == engine::Platform::Android ? "ANDROID" : "IOS";
}

std::string GuangDianTongCall::GetConvTime() {
    const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    return std::to_string(std::llround(now.count()));
}

std::string GuangDianTongCall::UrlEncode(const std::string& text) {
    constexpr std::string_view escaped = "@&;:<>=?\"'/\\!#%+$,{}|^[]`", digits = "0123456789ABCDEF";
    std::string encoded;
    for (char c : text) {
        const auto byte = static_cast<uint8_t>(c);
        if (c == ' ')
            encoded += '+';
        else if (byte > 0x20 && byte < 0x7F && escaped.find(c) == escaped.npos)
            encoded += c;
        else
            (encoded += '%') += {digits[byte >> 4], digits[byte & 15]};
    }
    return encoded;
}

std::string GuangDianTongCall::EncryptDecryptStr(const std::string& text, const std::string& key) {
    const std::u16string units = engine::ToUtf16(text), keys = engine::ToUtf16(key);
    std::vector<uint8_t> bytes(units.size());
    for (size_t i = 0; i < units.size(); ++i)
        bytes[i] = static_cast<uint8_t>(keys.empty() ? units[i] : units[i] ^ keys[i % keys.size()]);
    return engine::EncodeBase64(bytes);
}

std::string GuangDianTongCall::query_string() const {
    return engine::Format("muid={0}&conv_time={1}", UrlEncode(muid()), UrlEncode(conv_time()));
}
std::string GuangDianTongCall::pageUrl() const {
    return ServerAddress() + engine::Format("/conv/app/{0}/conv?{1}", appid(), query_string());
}
std::string GuangDianTongCall::property() const { return engine::Format("{0}&GET&{1}", sign_key(), encode_page()); }
std::string GuangDianTongCall::signature() const { return engine::Md5::Of(property()).UpperHex(); }
std::string GuangDianTongCall::base_data() const { return engine::Format("{0}&sign={1}", query_string(), signature()); }
std::string GuangDianTongCall::attachment() const {
    return engine::Format("conv_type={0}&app_type={1}&advertiser_id={2}", UrlEncode(conv_type()), UrlEncode(app_type()),
                          UrlEncode(advertiser_id()));
}
std::string GuangDianTongCall::GetUrl() const {
    return ServerAddress() + engine::Format("/conv/app/{0}/conv?v={1}&{2}", appid(), UrlEncode(data()), attachment());
}

std::string GuangDianTongCall::AndroidImei() const {
    return engine::LowerCase(engine::Shared<engine::Device>().uniqueId);
}
std::string GuangDianTongCall::IOSIDFA() const { return engine::Md5::Of(mIDFA).LowerHex(); }

void GuangDianTongCall::Test() const { log::Info("{0}/conv/app/{1}/conv", ServerAddress(), appid()); }

void GuangDianTongCall::WWWRequestAtFirst() {
    if (engine::Shared<Sending>().now || engine::Shared<engine::Preferences>().GetInt(UserDataKey) != 0) return;
    for (const std::string& needed : {ServerAddress(), appid(), advertiser_id(), sign_key(), encrypt_key(), muid()}) {
        if (needed.empty()) return;
    }
    MonoInstance::Instance().StartTask(WWWRequest());
}

engine::Task GuangDianTongCall::WWWRequest() {
    engine::Ptr<GuangDianTongCall> self(this);  // keeps this object while the request is being sent
    m_time = GetConvTime();
    log::Info("请求广点通:{0}", ServerAddress());
    const std::string address = GetUrl();
    m_time.clear();
    auto fetch = engine::HttpFetch::Start(CheckedAddress(address));
    engine::Shared<Sending>().now = true;
    co_await fetch;
    engine::Shared<Sending>().now = false;
    if (fetch->Error().empty()) {
        log::Info("WWWRequestStatus:{0}", fetch->Text());
        auto& preferences = engine::Shared<engine::Preferences>();
        preferences.SetInt(UserDataKey, 1);
        preferences.Save();  // at once: if the game is killed later, it must not send the report again
    } else {
        log::Error("{0}", fetch->Error());
    }
}

}  // namespace QEND
