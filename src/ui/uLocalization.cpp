/*
 * Looks up texts by key in one shared table with two stores: rows with a column for each language,
 * read from CSV, and a plain map for a single language. Nothing is loaded until a text, the
 * language or the list of languages is asked for. Then the language comes from the preferences,
 * LoadDictionary reads the files, and SelectLanguage picks the column and keeps the choice in the
 * preferences. While a column is chosen, its rows go before the plain map.
 */
#include "ui/uLocalization.h"

#include <algorithm>

#include "core/CoreEntry.h"
#include "engine/base/Find.h"
#include "engine/io/Preferences.h"
#include "engine/localisation/CsvReader.h"
#include "engine/text/Text.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

constexpr const char* preference = "Language";
constexpr const char* headingKey = "KEY";

struct TextTable {
    // LoadDictionary raises this when it asks for the CSV table, found or not; Set lowers it
    // again.
    bool localizationHasBeenSet = false;
    std::vector<std::string> mLanguages;
    std::map<std::string, std::vector<std::string>> mDictionary;  // a text for each language
    uLocalization::Texts mOldDictionary;                          // the texts of one language
    // The chosen column in the rows of mDictionary, counted without the key; -1 if none is chosen.
    int32_t mLanguageIndex = -1;
    std::string mLanguage;
};
TextTable& SharedTable() { return engine::Shared<TextTable>(); }

std::string PreferredLanguage(const std::string& fallback) {
    return engine::Shared<engine::Preferences>().GetText(preference, fallback);
}

// With the row OK = {Yes, Oui} and the index 1, "OK" gives "Oui". A row too short for the column
// counts as found, with the key as its text. The result may therefore point to `key` itself and
// must not outlive it.
const std::string* FindText(const std::string& key) {
    const TextTable& table = SharedTable();
    if (auto row = table.mDictionary.find(key); table.mLanguageIndex >= 0 && row != table.mDictionary.end()) {
        auto column = static_cast<size_t>(table.mLanguageIndex);
        return column < row->second.size() ? &row->second[column] : &key;
    }
    return engine::Find(table.mOldDictionary, key);
}

}  // namespace

void uLocalization::Describe(engine::Type<uLocalization>& type) {
    using Self = uLocalization;
    type.Statics<&Self::Get, &Self::Exists, &Self::Load, &Self::LoadCSV, &Self::Set, &Self::ReloadData>()
        .StaticProperty<&Self::language, &Self::SetLanguage>()
        .StaticProperties<&Self::knownLanguages>()
        .StaticProperty<&Self::dictionary, &Self::SetDictionary>()
        .StaticProperty<&Self::localizationHasBeenSet, &Self::SetLocalizationHasBeenSet>();
}

std::string uLocalization::Get(const std::string& key) {
    // SetLanguage returns at once if this language is the current one, so texts that were given by
    // Set aren't replaced here.
    if (!localizationHasBeenSet()) SetLanguage(PreferredLanguage("English"));
    const std::string* text = FindText(key);
    return text ? *text : key;
}

bool uLocalization::Exists(const std::string& key) { return FindText(key); }

std::string uLocalization::language() {
    TextTable& table = SharedTable();
    if (table.mLanguage.empty()) {
        const auto& known = knownLanguages();
        table.mLanguage = PreferredLanguage(known.empty() ? "English" : known.front());
        // SetLanguage would do nothing here, as mLanguage already has the new value. The copy is
        // needed because loading may assign mLanguage while LoadAndSelect still reads its
        // argument.
        LoadAndSelect(std::string(table.mLanguage));
    }
    return table.mLanguage;
}

void uLocalization::SetLanguage(const std::string& language) {
    if (SharedTable().mLanguage == language) return;
    SharedTable().mLanguage = language;
    LoadAndSelect(language);
}

const std::vector<std::string>& uLocalization::knownLanguages() {
    if (!localizationHasBeenSet()) LoadDictionary(PreferredLanguage("English"));
    return SharedTable().mLanguages;
}

const uLocalization::Texts& uLocalization::dictionary() {
    if (!localizationHasBeenSet()) SetLanguage(PreferredLanguage("English"));
    return SharedTable().mOldDictionary;
}
void uLocalization::SetDictionary(const Texts& texts) {
    SharedTable().mOldDictionary = texts;
    // Keeps the next Get from loading files, which could clear these texts.
    SharedTable().localizationHasBeenSet = true;
}

bool uLocalization::localizationHasBeenSet() { return SharedTable().localizationHasBeenSet; }
void uLocalization::SetLocalizationHasBeenSet(bool isSet) { SharedTable().localizationHasBeenSet = isSet; }

bool uLocalization::LoadDictionary(const std::string& fileName) {
    auto loader = CoreEntry::gResLoader();
    if (!localizationHasBeenSet()) {
        auto table = loader->LoadTextAsset("Data/Localization", ResourceLoader::AssetType::Csv, true);
        // Raised whatever the result, so that a later call goes straight to the file of one
        // language for as long as the flag stays up.
        SharedTable().localizationHasBeenSet = true;
        if (table && LoadCSV(*table)) return true;
    }
    auto texts = fileName.empty() ? nullptr : loader->LoadTextAsset(fileName, ResourceLoader::AssetType::Xml, true);
    if (texts) Load(*texts);
    return texts.Stored();
}

bool uLocalization::LoadAndSelect(const std::string& language) {
    TextTable& table = SharedTable();
    if (!language.empty()) {
        // Once there are rows, a change of language just picks another column and reads no file.
        if (table.mDictionary.empty() && !LoadDictionary(language)) return false;
        if (SelectLanguage(language)) return true;
    }
    table.mOldDictionary.clear();
    if (language.empty()) engine::Shared<engine::Preferences>().Delete(preference);
    return false;
}

bool uLocalization::SelectLanguage(const std::string& language) {
    TextTable& table = SharedTable();
    // If the language isn't found, no column stays chosen, and FindText turns to the plain map.
    table.mLanguageIndex = -1;
    auto row = table.mDictionary.find(headingKey);
    if (row == table.mDictionary.end()) return false;
    // The heading row lists the languages in the order of the columns: with {English, French},
    // "French" is at 1, and so is its text in each full row.
    auto column = std::ranges::find(row->second, language);
    if (column == row->second.end()) return false;
    table.mLanguageIndex = static_cast<int32_t>(column - row->second.begin());
    table.mOldDictionary.clear();
    table.mLanguage = language;
    engine::Shared<engine::Preferences>().SetText(preference, language);
    return true;
}

void uLocalization::reloadDictionary(const std::string& language) {
    // Makes LoadDictionary read the CSV table again. The column has to be chosen anew afterwards,
    // since the new table may order its languages differently.
    SharedTable().localizationHasBeenSet = false;
    LoadDictionary(language);
    SelectLanguage(language);
}

void uLocalization::Load(const engine::TextAsset& asset) {
    Texts texts;
    std::string text = asset.Text();
    for (std::string_view line : engine::Split(std::string_view(text), '\n')) {
        size_t equals = line.find('=');
        // The first "=" divides the line, so "a = b=c" gives the key "a" and the text "b=c". If a
        // key comes twice, the later line wins.
        if (equals == line.npos || line.starts_with("//")) continue;
        texts[std::string(engine::Trim(line.substr(0, equals)))] =
            engine::ReplaceAll(engine::Trim(line.substr(equals + 1)), "\\n", "\n");
    }
    // The name of the asset becomes the name of the language.
    Set(asset.Name(), texts);
}

bool uLocalization::LoadCSV(const engine::TextAsset& asset) {
    std::string text = asset.Text();
    engine::CsvReader reader(text);
    std::vector<std::string> row;
    // Checked before anything is cleared, so a file without a language column leaves the old table
    // as it was.
    if (!reader.Next(row) || row.size() < 2) return false;
    // SelectLanguage looks for the heading row under this key, whatever the file has in its first
    // cell.
    row[0] = headingKey;
    SharedTable().mLanguages.assign(row.begin() + 1, row.end());
    SharedTable().mDictionary.clear();
    // The heading row is still in `row` and is stored first, like any other.
    do AddCSV(row);
    while (reader.Next(row));
    return true;
}

void uLocalization::AddCSV(const std::vector<std::string>& row) {
    // A row without a text is skipped; a repeated key replaces the earlier row.
    if (row.size() >= 2) SharedTable().mDictionary[row[0]].assign(row.begin() + 1, row.end());
}

void uLocalization::Set(const std::string& languageName, const Texts& texts) {
    TextTable& table = SharedTable();
    table.mLanguage = languageName;
    engine::Shared<engine::Preferences>().SetText(preference, languageName);
    table.mOldDictionary = texts;
    table.localizationHasBeenSet = false;
    // Without a column, FindText passes over rows left from a CSV table and uses the texts set
    // here.
    table.mLanguageIndex = -1;
    table.mLanguages = {languageName};
}

}  // namespace QEND
