// The updater's requests to the web scripts of the back end.
#include <algorithm>

#include "config/ClientSetting.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/text/Json.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"
#include "platform/SDKMgr.h"
#include "ui/MyLoc.h"
#include "update/CVersionManager.h"
#include "update/CurrentBundleVersion.h"

namespace QEND {

struct CVersionManager::WebRequest {
    // These numbers are added to the request's first code; the player sees the sum. After the first five the updater
    // stops, and the player can try again; after the last two it goes on as if the answer were 0.
    enum Error : int32_t { NoDomain = 1, NoAnswer, NoJson, NoValue, BadStatus, EmptyValue, NoNumber };

    const char* tag;
    const char* path;
    const char* requiredField;  // a member that every answer has, besides the value
    const char* answerField;
    int32_t firstCode;
};

namespace {

constexpr int32_t Retries = 3;

struct Review {
    std::string version;
};

// Letters and digits of a value stay readable; all else would break the address or add to it.
std::string Escape(std::string_view value) {
    std::string escaped;
    for (char character : value) {
        auto byte = static_cast<unsigned char>(character);
        if (byte < 0x80 && (std::isalnum(byte) || std::string_view("-._~").find(character) != std::string_view::npos))
            escaped += character;
        else
            escaped.append("%").append({"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]});
    }
    return escaped;
}

// The web scripts write numbers as numbers or as texts.
std::string JsonToText(const engine::Json& value) {
    if (value.Is(engine::Json::Kind::None)) return {};
    return value.Is(engine::Json::Kind::Text) ? value.Text() : value.Write();
}

engine::Json ParseReply(const std::string& body) {
    try {
        return engine::Json::Parse(body);
    } catch (const engine::ParseError&) {
        return {};
    }
}

std::string UnixTimeText() { return std::to_string(Util::GetTimeStamp(engine::DateTime::LocalNow())); }
std::string PartnerIdText() { return std::to_string(ClientSetting::Instance().PartnerId()); }
std::string PlatformIdText() { return std::to_string(ClientSetting::Instance().PlatformId()); }
std::string DeviceId() { return engine::Shared<engine::Device>().uniqueId; }

}  // namespace

engine::Task CVersionManager::SendWebRequest(const WebRequest& request,
                                             std::vector<std::pair<std::string, std::string>> query, Step retryStep,
                                             std::optional<std::string>& answer) {
    auto fail = [&](WebRequest::Error error) {
        SetFailedStep(retryStep);
        ShowErrorCode(request.firstCode + error);
    };
    const std::string domain = ClientSetting::Instance().WebDonmain().value_or("");
    if (domain.empty()) co_return fail(WebRequest::NoDomain);
    std::string address = domain + request.path, loggedAddress = address;
    for (char separator = '?'; const auto& [key, value] : query) {
        address += separator + key + '=' + Escape(value);
        loggedAddress += separator + key + '=' + (key == "DeviceNo" ? "..." : Escape(value));
        separator = '&';
    }
    log::Info(loggedAddress);

    WebText fetched;
    for (int32_t retriesLeft = Retries;; --retriesLeft) {
        engine::Task get = FetchText(address, fetched);
        co_await get;
        if (fetched.error.empty()) break;
        log::Error(request.tag + (" " + fetched.error));
        if (retriesLeft == 0) co_return fail(WebRequest::NoAnswer);
        log::Info(request.tag + (" 重试: " + std::to_string(retriesLeft - 1)));
    }

    const std::string& body = fetched.text;
    log::Info(request.tag + (" " + std::to_string(body.size()) + " bytes"));  // the answer may hold keys
    const engine::Json reply = ParseReply(body);
    if (!reply.Is(engine::Json::Kind::Object)) co_return fail(WebRequest::NoJson);
    if (!reply.Has(request.requiredField) || !reply.Has(request.answerField)) co_return fail(WebRequest::NoValue);
    const engine::Json* status = reply.Find("Status");
    if (status && engine::TryParse<int32_t>(JsonToText(*status)) != 0) {
        const engine::Json* message = reply.Find("Message");
        log::Error(request.tag + (" error, Status:" + JsonToText(*status)) +
                   (message ? " " + JsonToText(*message) : ""));
        co_return fail(WebRequest::BadStatus);
    }
    answer = JsonToText(reply.At(request.answerField));
}

void CVersionManager::ShowErrorCode(int32_t code) {
    ShowError(MyLoc::Get("CS.CVersionManager.226") + std::to_string(code));
}

// Returns 0, and shows the player an error code, for an answer that is no number.
int32_t CVersionManager::ParseNumberOrShowError(const std::string& answer, const WebRequest& request) {
    auto number = engine::TryParse<int32_t>(answer);
    if (!number) {
        log::Error(request.tag + std::string(answer.empty() ? " error, res empty" : " error, res not int"));
        ShowErrorCode(request.firstCode + (answer.empty() ? WebRequest::EmptyValue : WebRequest::NoNumber));
    }
    return number.value_or(0);
}

engine::Task CVersionManager::GetPartnerId() {
    const StepGuard guard(*this, &CVersionManager::GetPartnerId);
    static constexpr WebRequest request{"【GetPartnerId】", "/common/getPartnerId.php", "GetPartnerId", "data", 200};
    std::optional<std::string> answer;
    engine::Task send =
        SendWebRequest(request, {{"sdk", SDKMgr::Instance().GetPlatformId()}}, &CVersionManager::GetPartnerId, answer);
    co_await send;
    if (!answer) co_return;
    SDKMgr::Instance().PartnerId = ParseNumberOrShowError(*answer, request);
    StartTask(RequestLimitResVersion());
}

engine::Task CVersionManager::RequestLimitResVersion() {
    const StepGuard guard(*this, &CVersionManager::RequestLimitResVersion);
    static constexpr WebRequest request{"【RequestLimitResVersion】", "/common/GetClientVersion.php", "Status", "res",
                                        100};
    std::optional<std::string> answer;
    engine::Task send = SendWebRequest(request,
                                       {{"partnerId", PartnerIdText()},
                                        {"targetLang", MyLoc::CurrentLanguage()},
                                        {"system", PlatformIdText()},
                                        {"code", GetAppVersion()},
                                        {"DeviceNo", DeviceId()},
                                        {"t", UnixTimeText()}},
                                       &CVersionManager::RequestLimitResVersion, answer);
    co_await send;
    if (!answer) co_return;
    _resVersionLimit = ParseNumberOrShowError(*answer, request);
    CheckExtractResource1();
}

engine::Task CVersionManager::RequestBackParam() {
    const StepGuard guard(*this, &CVersionManager::RequestBackParam);
    static constexpr WebRequest request{"【RequestBackParam】", "/common/GetApiUrl.php", "Status", "data", 600};
    std::optional<std::string> answer;
    engine::Task send = SendWebRequest(request,
                                       {{"partnerId", PartnerIdText()},
                                        {"targetLang", MyLoc::CurrentLanguage()},
                                        {"system", PlatformIdText()},
                                        {"t", UnixTimeText()},
                                        {"appVer", GetAppVersion()},
                                        {"bundleName", engine::Shared<engine::Device>().packageId},
                                        {"DeviceNo", DeviceId()}},
                                       &CVersionManager::RequestBackParam, answer);
    co_await send;
    if (!answer) co_return;
    ClientSetting::Instance().ReloadBackParam(*answer);
    StartTask(RequestReviewVersion());
}

engine::Task CVersionManager::RequestReviewVersion() {
    const StepGuard guard(*this, &CVersionManager::RequestReviewVersion);
    static constexpr WebRequest request{"【RequestReviewVersion】", "/common/ReviewVersion.php", "Status",
                                        "ReviewVersion", 0};
    std::optional<std::string> answer;
    engine::Task send = SendWebRequest(request,
                                       {{"partnerId", PartnerIdText()},
                                        {"targetLang", MyLoc::CurrentLanguage()},
                                        {"system", PlatformIdText()},
                                        {"t", UnixTimeText()}},
                                       &CVersionManager::RequestReviewVersion, answer);
    co_await send;
    if (!answer) co_return;
    if (answer->empty()) ShowErrorCode(request.firstCode + WebRequest::EmptyValue);
    log::Info(request.tag + (" reviewVersion:" + *answer));
    SetReviewVersion(*answer);
    RequestReviewVersionSuccess();
}

void CVersionManager::RequestReviewVersionSuccess() {
    if (ClientSetting::Instance().GetBoolValue("SubPackageType") || !IsReview()) {
        StartTask(LoadResVersionFile());
        return;
    }
    // The store's testers get the packaged content.
    m_allSubPackagesDownloaded = true;
    OnResourceInited();
}

void CVersionManager::SetReviewVersion(const std::string& version) { engine::Shared<Review>().version = version; }

bool CVersionManager::IsReview() {
    const std::string& review = engine::Shared<Review>().version;
    if (engine::Trim(review).empty() || review == "0") return false;
    return CurrentBundleVersion::AppVersion() >= review;  // as texts: "1.10" comes before "1.9"
}

std::string CVersionManager::GetUrlSign(const std::string& url) {
    if (url.empty()) {
        log::Error("url 空");
        return {};
    }
    auto parts = engine::Split(std::string_view(url), '?');
    std::vector<std::pair<std::string_view, std::string_view>> values;
    for (std::string_view pair : engine::Split(parts.size() == 2 ? parts[1] : std::string_view(url), '&')) {
        auto sides = engine::Split(pair, '=');
        if (sides.size() < 2) throw std::invalid_argument("no value in \"" + std::string(pair) + '"');
        values.emplace_back(sides[0], sides[1]);
    }
    std::ranges::stable_sort(values, [](const auto& a, const auto& b) { return a.first < b.first; });
    std::string signedText;
    for (const auto& [key, value] : values) signedText += value;
    return engine::Md5::Of(signedText + ClientSetting::Instance().GetStringValue("UrlSignCode").value_or(""))
        .LowerHex();
}

}  // namespace QEND
