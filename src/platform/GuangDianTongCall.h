// Reports once to an advertising platform that the game was installed through one of its advertisements, when a script
// asks for it. The settings "AdReport..." name the platform and the keys.
#pragma once

#include <string>

#include "engine/task/Task.h"
#include "engine/type/Type.h"

namespace QEND {

class GuangDianTongCall : public engine::Record {
public:
    static constexpr const char* UserDataKey = "IsSendGuangDianTong";

    static void Describe(engine::Type<GuangDianTongCall>& type);

    // Sends the report, unless it has been received before, is being sent, or lacks a setting.
    void WWWRequestAtFirst();
    // Sends the report in any case, also without the settings. Start it as a task.
    engine::Task WWWRequest();
    // Writes the address of the report into the log, without its data.
    void Test() const;

    std::string mIDFA;  // an identifier for iPhones; empty, unless scripts set it

    // --- Settings

    std::string appid() const;
    std::string advertiser_id() const;
    std::string sign_key() const;
    std::string encrypt_key() const;
    std::string muid() const;
    std::string conv_type() const { return "MOBILEAPP_ACTIVITE"; }
    std::string app_type() const;

    // --- The report, step by step. conv_time() doesn't change while it is sent, so all parts have the same time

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
    // XORs each UTF-16 unit of the text with one of the key, which is repeated, and gives the low bytes as Base64.
    static std::string EncryptDecryptStr(const std::string& text, const std::string& key);
    // Returns the present Unix time.
    static std::string GetConvTime();

private:
    std::string m_time;  // the time of the report that is being sent
};

}  // namespace QEND
