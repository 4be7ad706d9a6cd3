// An older table of texts that scripts still read: one file with a column for each language, or a list of key = value
// lines for one language. All other code uses MyLoc.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/assets/TextAsset.h"

namespace QEND {

class uLocalization : public engine::Record {
public:
    using Texts = std::map<std::string, std::string>;

    static void Describe(engine::Type<uLocalization>& type);

    // Returns the key itself if there is no text.
    static std::string Get(const std::string& key);
    static std::string Localize(const std::string& key) { return Get(key); }
    static bool Exists(const std::string& key);

    // The language of the texts. Setting it also keeps it in the preferences; texts that are shown already stay.
    static std::string language();
    static void SetLanguage(const std::string& language);
    static const std::vector<std::string>& knownLanguages();
    // Only the texts of a file for one language. Those in the table of all languages are used first.
    static const Texts& dictionary();
    static void SetDictionary(const Texts& texts);
    static bool localizationHasBeenSet();
    static void SetLocalizationHasBeenSet(bool isSet);

    // Reads the table of all languages, or else the file `fileName` of one language.
    static bool LoadDictionary(const std::string& fileName);
    static bool LoadAndSelect(const std::string& language);
    static bool SelectLanguage(const std::string& language);
    static void reloadDictionary(const std::string& language);
    static void ReloadData() {}  // does nothing; for scripts

    static void Load(const engine::TextAsset& asset);
    static bool LoadCSV(const engine::TextAsset& asset);
    static void AddCSV(const std::vector<std::string>& row);
    static void Set(const std::string& languageName, const Texts& texts);
};

}  // namespace QEND
