/*
 * Builds one table of settings from several texts and answers lookups from it. Instance starts the
 * first load, which merges the layers from the weakest to the strongest; MergeSettings overwrites
 * a key that is already there, so the order of the calls decides which value wins. The getters
 * share Find and differ in what they return for a missing key. A change made through
 * SetValueByKeyAndValue goes into the table and then, with all other settings, into a file. The
 * methods expect mData to be set, which Instance sees to.
 */
#include "config/ClientSetting.h"

#include "core/Log.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "platform/SDKMgr.h"
#include "res/FileHelper.h"

namespace QEND {

void ClientSetting::Describe(engine::Type<ClientSetting>& type) {
    using Self = ClientSetting;
    // SetValueByKeyAndValue has two overloads, so each is picked by a cast and registered under
    // the same name. The private methods can be listed because Describe is a member.
    type.StaticProperties<&Self::Instance>()
        .Methods<&Self::GetBoolValue, &Self::GetIntValue, &Self::GetFloatValue, &Self::GetStringValue>()
        .Method("SetValueByKeyAndValue", static_cast<void (ClientSetting::*)(const std::string&, const std::string&)>(
                                             &Self::SetValueByKeyAndValue))
        .Method("SetValueByKeyAndValue",
                static_cast<void (ClientSetting::*)(const std::string&, int32_t)>(&Self::SetValueByKeyAndValue))
        .Methods<&Self::DataTableToCsvT>()
        .Statics<&Self::FileCSV>()
        .Methods<&Self::ReLoadClientSettingData, &Self::ReLoadClientSettingDataRes, &Self::GetTextFromData,
                 &Self::RelodClientByStreamAssets, &Self::getTextForStreamingAssets, &Self::ReloadClientBackstage,
                 &Self::ReloadBackParam>()
        .Property("ConfigData", &Self::Values)
        .Methods<&Self::WebDonmain, &Self::PartnerId, &Self::PlatformId>();
}

ClientSetting& ClientSetting::Instance() {
    auto& settings = engine::Shared<ClientSetting>();
    // A null mData marks settings that were never loaded. The load creates the table first, so a
    // call of Instance during loading would return instead of starting another load.
    if (!settings.mData) settings.ReLoadClientSettingData();
    return settings;
}

// --- Reading

const std::string* ClientSetting::Find(const std::string& key) const {
    // The pointer that is returned leads into the table, so use it before anything changes or
    // replaces the settings.
    const auto& values = ConfigData().values;
    return engine::Find(values, key);
}

bool ClientSetting::GetBoolValue(const std::string& key) const {
    const std::string* value = Find(key);
    // "1", "2" and "-1" count as true; "0" and a missing key as false.
    return value && engine::ParseOr<int32_t>(*value, 0) != 0;
}

int32_t ClientSetting::GetIntValue(const std::string& key) const {
    const std::string* value = Find(key);
    // A stored "-1" can't be told from a missing key here; GetStringValue shows the difference.
    return value ? engine::ParseOr<int32_t>(*value, 0) : -1;
}

float ClientSetting::GetFloatValue(const std::string& key) const {
    const std::string* value = Find(key);
    return value ? engine::ParseOr<float>(*value, 0) : -1;
}

std::optional<std::string> ClientSetting::GetStringValue(const std::string& key) const {
    const std::string* value = Find(key);
    // Copies the value, so the result stays valid after a reload.
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<std::string> ClientSetting::WebDonmain() const {
    auto address = GetStringValue(GetBoolValue("IsTestDomain") ? "Domain_Test" : "Domain");
    // A key that is there with an empty value counts as not set.
    if (address && !address->empty()) return address;
    log::Error("请配置ClientSetting Domain");
    return std::nullopt;
}

int32_t ClientSetting::PartnerId() const {
    const SDKMgr& channel = SDKMgr::Instance();
    // A channel for several platforms supplies its own number; otherwise the setting is used, with
    // -1 when it is missing.
    return channel.IsMultyPlatform() ? channel.PartnerId : GetIntValue("PartnerId");
}

// --- Loading

void ClientSetting::ReLoadClientSettingData() {
    // Empties the old table before layer 1 can put a new one in its place, so a holder of the old
    // record sees no settings instead of outdated ones. Without layer 1 the emptied table stays in
    // use and the later layers fill it.
    if (mData)
        mData->values.clear();
    else
        mData = engine::New<SettingTable>();

    // Layer 1 has to come first: it replaces the table and would drop whatever had been merged
    // before.
    ReLoadClientSettingDataRes();
    RelodClientByStreamAssets();
    // The kept text is passed as a copy, so the method can move its argument into the same member.
    // With nothing kept, this step merges nothing.
    ReloadClientBackstage(backStageStream);
    ReloadBackParam(backParamString);
}

int32_t ClientSetting::ReLoadClientSettingDataRes() {
    auto packaged = GetTextFromData();
    // Returns before the table is replaced, which keeps the current settings when there is no
    // layer 1.
    if (!packaged) return 0;
    mData = engine::New<SettingTable>();
    MergeSettings(packaged->Text());
    return 1;
}

engine::Ptr<engine::TextAsset> ClientSetting::GetTextFromData() const {
    std::string bundle = FileHelper::CheckBundleName("Data/ClientSetting");
    std::string path = FileHelper::GetAPKPath(FileHelper::SearchFilePath("Lua_Bundles", bundle));
    // Looks for the file first: a game without packaged settings is no fault, but opening a missing bundle would log
    // one.
    std::string file = engine::Shared<engine::Folders>().LocalPath(path).value_or(path);
    // A missing file and a bundle that doesn't open both end as null, which the caller takes as no
    // layer 1.
    auto opened = engine::files::IsFile(file) ? engine::Bundle::Open(file) : nullptr;
    return opened ? opened->Load<engine::TextAsset>("ClientSetting") : nullptr;
}

void ClientSetting::RelodClientByStreamAssets() {
    auto text = getTextForStreamingAssets("/ConfigData/ClientSettingCfg.csv");
    if (!text) return;
    // Counts the settings from before this layer is merged. One or none is logged as an error, but
    // the merge still goes ahead.
    if (mData->values.size() <= 1) log::Error("ResData ClientSetting.csv 读取失败！！！请检查配置文件是否正常");
    MergeSettings(*text);
}

std::optional<std::string> ClientSetting::getTextForStreamingAssets(const std::string& path) const {
    try {
        return engine::files::ReadText(engine::files::SafeJoin(engine::Shared<engine::Folders>().packaged, path));
    } catch (const engine::FileError&) {
        // A file that can't be read becomes an empty result; exceptions of other kinds pass on to
        // the caller.
        return std::nullopt;
    }
}

void ClientSetting::ReloadClientBackstage(std::optional<std::string> text) {
    // Passing nothing forgets the kept text for later reloads, but values that were already merged
    // stay until then.
    backStageStream = std::move(text);
    if (backStageStream) MergeSettings(*backStageStream);
}

void ClientSetting::ReloadBackParam(std::optional<std::string> text) {
    backParamString = std::move(text);
    if (!backParamString || backParamString->empty()) {
        log::Info("ReloadBackParam 文件不存在：");
        return;
    }
    log::Info("StreamReader 文件：ClientSetting");
    // The prefix turns on the logging of keys, which the other layers go without.
    MergeSettings(*backParamString, "ReloadBackParam：key:");
}

void ClientSetting::MergeSettings(std::string_view text, const char* keyLogPrefix) {
    for (std::string_view line : engine::SplitAny(engine::WithoutByteOrderMark(text), "\r\n")) {
        while (!line.empty() && static_cast<unsigned char>(line.front()) < ' ') line.remove_prefix(1);
        size_t equals = line.find('=');
        size_t value = line.find_first_not_of('=', equals);
        // Skips comments, lines without "=", and lines with nothing before or after it. "key="
        // therefore doesn't clear the value of an earlier layer. A run of "=" counts as one
        // separator, so "a==b" stores "b", while "a=b=c" stores "b=c".
        if (line.starts_with("//") || equals == 0 || value == line.npos) continue;
        std::string key(engine::Trim(line.substr(0, equals)));
        // The values may hold keys and passwords of the back end: only the names are logged.
        if (keyLogPrefix) log::Info((mData->values.contains(key) ? "" : "Add ") + (keyLogPrefix + key));
        // Overwrites the value of an earlier layer. The two characters "\n" become a real line
        // break, which DataTableToCsvT turns back.
        mData->values[key] = engine::ReplaceAll(engine::Trim(line.substr(value)), "\\n", "\n");
    }
}

// --- Writing

void ClientSetting::SetValueByKeyAndValue(const std::string& key, const std::string& value) {
    // The table changes first, so the new value can be read at once even if writing the file
    // fails.
    mData->values[key] = value;
    DataTableToCsvT();
}

void ClientSetting::SetValueByKeyAndValue(const std::string& key, int32_t value) {
    SetValueByKeyAndValue(key, std::to_string(value));
}

void ClientSetting::DataTableToCsvT() const {
    std::string text;
    // Line breaks are written as "\n" again, because a real one would split the setting into two
    // lines.
    for (const auto& [key, value] : mData->values)
        text.append(key).append("=").append(engine::ReplaceAll(value, "\n", "\\n")).append("\r\n");
    std::string file = FileCSV("Data/ClientSetting.csv");
    try {
        // Creates the folder before writing, since it may not exist yet.
        engine::files::CreateFolder(engine::files::FolderOf(file));
        engine::files::WriteAtomically(file, text);
    } catch (const engine::FileError& failure) {
        // A failure is logged and not passed on, so callers of SetValueByKeyAndValue don't learn
        // that the file is unchanged.
        log::Error(std::string("client settings are not saved: ") + failure.what());
    }
}

std::string ClientSetting::FileCSV(const std::string& name) {
    // "Data/ClientSetting.csv" becomes "ResData/Data/ClientSetting.csv" under the application's
    // data folder, a different file from the one that layer 2 reads.
    std::string path = engine::Shared<engine::Folders>().applicationData + "/ResData/" + name;
    log::Info(path);
    return path;
}

}  // namespace QEND
