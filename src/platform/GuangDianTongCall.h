// When a script asks for it, tells the ad platform once that the game was installed through one of its advertisements.
// The build's settings say to whom and with which keys ("AdReport..."); without all of them nothing is sent.
#pragma once

#include <string>

#include "engine/task/Task.h"
#include "engine/type/Type.h"

namespace QEND {

class GuangDianTongCall : public engine::Record {
public:
    static constexpr const char* UserDataKey = "IsSendGuangDianTong";

    static void Describe(engine::Type<GuangDianTongCall>& type);

    // Unless it has arrived before, or is on its way.
    void WWWRequestAtFirst();
    engine::Task WWWRequest();
    // Writes the address to the log, without what it tells.
    void Test() const;

    std::string mIDFA;  // of the other phone platform; nobody sets it

    // --- Settings

    std::string appid() const;
    std::string advertiser_id() const;
    std::string sign_key() const;
    std::string encrypt_key() const;
    std::string muid() const;
    std::string conv_type() const { return "MOBILEAPP_ACTIVITE"; }
    std::string app_type() const;

    // --- The report, step by step. All of one request tell one time: `conv_time`.

    std::string conv_time() const { return m_time.empty() ? GetConvTime() : m_time; }
    std::string query_string() const;
    std::string pageUrl() const;
    std::string encode_page() const { return UrlEncode(pageUrl()); }
    std::string property() const;
    std::string signature() const;
    std::string base_data() const;
    std::string data() const { return EncryptDecryptStr(base_data(), encrypt_key()); }
    std::string attachment() const;
    std::string GetUrl() const;
    std::string AndroidImei() const;
    std::string IOSIDFA() const;

    static std::string UrlEncode(const std::string& text);
    // Each unit of the text with one of the key, as Base64.
    static std::string EncryptDecryptStr(const std::string& text, const std::string& key);
    // Unix time.
    static std::string GetConvTime();

private:
    std::string m_time;  // of the request that is being sent
};

}  // namespace QEND
