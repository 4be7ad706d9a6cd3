// The client's switches and addresses: lines of key=value from up to four layers, where a later layer wins key by key:
//
//     1  the text asset "Data/ClientSetting" in the content bundles
//     2  the file ConfigData/ClientSettingCfg.csv in the packaged folder
//     3  the settings file that the updater loads from the content network
//     4  the parameters that the back end's web script returns
//
// A line that starts with "//" is a comment; "\n" in a value is a line break.
#pragma once

#include <optional>
#include <string>

#include "engine/assets/TextAsset.h"
#include "engine/text/OrderedMap.h"
#include "engine/type/Type.h"

namespace QEND {

// The merged settings. A record that scripts hold is emptied when the settings are read again.
struct SettingTable : engine::Record {
    static void Describe(engine::Type<SettingTable>& type) { type.Fields<&SettingTable::values>(); }
    engine::OrderedMap<std::string, std::string> values;
};

class ClientSetting : public engine::Record {
public:
    static void Describe(engine::Type<ClientSetting>& type);

    // Returns the game's settings. The first call loads them.
    static ClientSetting& Instance();

    // Returns whether the value is a whole number other than 0; a word such as "true" isn't one.
    bool GetBoolValue(const std::string& key) const;
    // Returns -1 when there is no such key, and 0 for a value that is no number.
    int32_t GetIntValue(const std::string& key) const;
    float GetFloatValue(const std::string& key) const;
    std::optional<std::string> GetStringValue(const std::string& key) const;

    // Changes the key and writes all settings to FileCSV("Data/ClientSetting.csv").
    void SetValueByKeyAndValue(const std::string& key, const std::string& value);
    void SetValueByKeyAndValue(const std::string& key, int32_t value);

    // Reads layers 1 and 2 again, and merges the texts that were kept for layers 3 and 4.
    void ReLoadClientSettingData();
    // Replaces all settings by layer 1. Returns 1, or 0 when the bundles have no such layer: then nothing changes.
    int32_t ReLoadClientSettingDataRes();
    engine::Ptr<engine::TextAsset> GetTextFromData() const;
    // Merges layer 2.
    void RelodClientByStreamAssets();
    // Returns the content of a file in the packaged folder; nothing when it can't be read.
    std::optional<std::string> getTextForStreamingAssets(const std::string& path) const;
    // Merges layer 3, and keeps the text for later reloads.
    void ReloadClientBackstage(std::optional<std::string> text);
    // Merges layer 4, and keeps the text for later reloads.
    void ReloadBackParam(std::optional<std::string> text);

    const SettingTable& ConfigData() const { return *mData; }
    engine::OrderedMap<std::string, std::string>& Values() { return mData->values; }  // for scripts

    // Returns the base address of the back end's web scripts; nothing, with an error in the log, when it isn't set.
    std::optional<std::string> WebDonmain() const;
    int32_t PartnerId() const;
    // The number that the web scripts have for this platform.
    int32_t PlatformId() const { return 2; }

private:
    const std::string* Find(const std::string& key) const;
    void MergeSettings(std::string_view text, const char* keyLogPrefix = nullptr);
    void DataTableToCsvT() const;
    static std::string FileCSV(const std::string& name);

    engine::Ptr<SettingTable> mData;
    std::optional<std::string> backStageStream;
    std::optional<std::string> backParamString;
};

}  // namespace QEND
