/*
 * Fills the engine's language sources from CSV tables in two stages. InitEnableLanguage() reads
 * only the version table, straight from its bundle; InitLocalize() later reads the small tables
 * and then the large ones through the resource loader, either whole or as one file per language.
 * Every table passes through LoadLocalizeCsv(), which picks the place to read from and imports the
 * text. Both stages end in SetLanguageEnable(), which sets the enabled flags and has the start
 * language chosen.
 */
#include "ui/MyLocalizeMgr.h"

#include "config/ClientSetting.h"
#include "core/AppConst.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Find.h"
#include "engine/io/FileError.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/localisation/Localisation.h"
#include "engine/text/Text.h"
#include "res/FileHelper.h"
#include "res/ResourceLoader.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

using Update = MyLocalizeMgr::Source::ImportMode;

struct Table {
    const char* name;
    MyLocalizeMgr::eLanguageSourceIndex source;
    Update update;
};
// These are read whole in both modes. The version table is among them although the first stage may
// have read it already; this time it comes through the resource loader and is merged.
constexpr Table smallTables[] = {{"Localization_version", MyLocalizeMgr::Version, Update::Merge},
                                 {"Localization_img", MyLocalizeMgr::IMG, Update::Merge},
                                 {"Localization_font", MyLocalizeMgr::FONT, Update::Merge},
                                 {"Localization_effect", MyLocalizeMgr::Effect, Update::Merge}};
// The order matters: Localization_cs and Localization_lua share the source Code. The first is
// imported with Replace and the second with Merge, so the second has to follow to add its texts to
// those of the first.
constexpr Table largeTables[] = {{"Localization_ui", MyLocalizeMgr::UI, Update::Replace},
                                 {"Localization_cfg", MyLocalizeMgr::CFG, Update::Replace},
                                 {"Localization_cs", MyLocalizeMgr::Code, Update::Replace},
                                 {"Localization_lua", MyLocalizeMgr::Code, Update::Merge},
                                 {"Localization_text", MyLocalizeMgr::TEXT, Update::Replace}};

struct Mode {
    bool loadAll = true;
};

// Uses the resource loader, not the bundle's file, so it must not run before CoreEntry has its
// loader.
void Load(const Table& table, const std::string& language, Update update) {
    MyLocalizeMgr::LoadLocalizeCsv(MyLocalizeMgr::GetLanguageSource(table.source), table.name, language, update, false);
}

}  // namespace

// Callers change the mode through the reference. It has to be set before InitLocalize(), which
// decides by it which files to read.
bool& MyLocalizeMgr::_bLoadAllLanguage() { return engine::Shared<Mode>().loadAll; }

void MyLocalizeMgr::InitEnableLanguage() {
    LoadLanguageBeforeVersionUpdate();
    SetLanguageEnable();
}

bool MyLocalizeMgr::LoadLanguageBeforeVersionUpdate() {
    return LoadLocalizeCsv(GetLanguageSource(Version), "Localization_version", "", Update::Merge, true);
}

void MyLocalizeMgr::InitLocalize() {
    for (const Table& table : smallTables) Load(table, "", table.update);
    if (_bLoadAllLanguage()) {
        for (const Table& table : largeTables) Load(table, "", table.update);
    }
    // Does nothing if the large tables were read whole above.
    LoadSingleLanguage(MyLoc::CurrentLanguage());
    // Needed a second time, because the tables just imported may have brought languages whose
    // flags were not set in the first stage.
    SetLanguageEnable();
}

void MyLocalizeMgr::LoadSingleLanguage(const std::string& language) {
    if (_bLoadAllLanguage()) return;
    // Merge is used here in place of the table's own mode, so that loading another language later
    // adds to the sources and keeps those loaded before.
    for (const Table& table : largeTables) Load(table, language, Update::Merge);
}

// Each source has its own list of languages, so the flag is set in all of them. With the setting
// "Chinese,English" only these two stay enabled; a missing or empty setting enables every
// language.
void MyLocalizeMgr::SetLanguageEnable() {
    auto& texts = engine::Shared<engine::Localisation>();
    std::string setting = ClientSetting::Instance().GetStringValue("languages").value_or("");
    auto listed = engine::Split(std::string_view(setting), ',');
    for (size_t i = 0; i < engine::Localisation::SourceCount; ++i) {
        for (auto& language : texts.Source(i)->Languages())
            language.enabled = setting.empty() || engine::Contains(listed, language.name);
    }
    texts.ChooseStartLanguage();
}

bool MyLocalizeMgr::LoadLocalizeCsv(Source* source, const std::string& fileName, const std::string& language,
                                    Source::ImportMode mode, bool fromBundle) {
    // Table "Localization_ui" with language "English" gives "Localization_ui_English"; without a
    // language the name stays as it is.
    std::string name = language.empty() ? fileName : fileName + "_" + language;
    if (!source) {
        log::Error("source null " + name);
        return false;
    }
    std::string path = name + ".csv";
    std::optional<std::string> text;
    // A table missing from the player's folder is no failure: `text` stays empty and the packed
    // table is read below.
    if (ClientSetting::Instance().GetBoolValue("localize_test")) {
        text = LoadTextFormPersistentDataPath(path);
        if (text)
            log::DebugError("读取本地化文件，非bundle成功：" + mstrWWWPersistentDataPath() + "/" + name);
        else
            log::Warning("LoadTextFormPersistentDataPath error:" + path);
    }
    if (!text) {
        path = "Data/Localization/" + name;
        auto asset = fromBundle ? LoadLocalizeCsvByFromBundle(path)
                                : CoreEntry::gResLoader()->LoadTextAsset(path, ResourceLoader::AssetType::Csv, false);
        if (!asset) {
            log::Warning("本地化文件不存在:" + path);
            return false;
        }
        text = asset->Text();
    }
    // Import() reports failure by a text; an empty one means success.
    std::string error = source->Import(*text, mode);
    if (!error.empty()) {
        log::Error("LoadLocalizeCsv import error:" + path + " error:" + error);
        return false;
    }
    // Comes after the import, which may be what adds the language to the source. Whole tables have
    // no single language to mark, so they leave the `loaded` flags alone.
    auto languageIndex = language.empty() ? std::nullopt : source->FindLanguage(language, true, true);
    if (languageIndex) source->Languages()[*languageIndex].loaded = true;
    return true;
}

// Returns null if bundles are not in use, the file is not found or it can't be opened;
// LoadLocalizeCsv() then logs a warning and returns false. Inside the bundle the table goes by its
// bare name, such as "Localization_version".
engine::Ptr<engine::TextAsset> MyLocalizeMgr::LoadLocalizeCsvByFromBundle(const std::string& csvPath) {
    if (!AppConst::UseAssetBundle) return nullptr;
    std::string file = FileHelper::SearchFilePath("Lua_Bundles", FileHelper::CheckBundleName(csvPath));
    auto bundle = file.empty() ? nullptr : engine::Bundle::Open(FileHelper::GetAPKPath(file));
    return bundle ? bundle->Load<engine::TextAsset>(engine::Stem(csvPath)) : nullptr;
}

std::optional<std::string> MyLocalizeMgr::LoadTextFormPersistentDataPath(const std::string& fileName) {
    try {
        return engine::files::ReadText(engine::files::SafeJoin(engine::Shared<engine::Folders>().persistent, fileName));
    } catch (const engine::FileError& failure) {
        log::Warning("LoadTextFormPersistentDataPath error : " + std::string(failure.what()) +
                     " path:" + mstrWWWPersistentDataPath() + "/" + fileName);
        return std::nullopt;
    }
}

std::string MyLocalizeMgr::mstrWWWPersistentDataPath() {
    // The folder in the form of a URL. Reading uses the plain folder path instead.
    return "file://" + engine::Shared<engine::Folders>().persistent + "/";
}

// The enumerators are the indices of the engine's sources, so their values must match its order. A
// null result is passed on, and LoadLocalizeCsv() turns it into a failed load.
MyLocalizeMgr::Source* MyLocalizeMgr::GetLanguageSource(eLanguageSourceIndex idx) {
    Source* source = engine::Shared<engine::Localisation>().Source(static_cast<size_t>(idx));
    if (!source) log::Error("多语言sources未找到，index：" + std::to_string(idx));
    return source;
}

}  // namespace QEND
