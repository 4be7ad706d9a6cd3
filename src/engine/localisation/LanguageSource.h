// A set of texts by key, each in several languages: those of the panels, those of the code, or those of the tables.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Find.h"

namespace engine {

class LanguageSource {
public:
    struct Language {
        std::string name;     // "English"
        std::string code;     // "en"
        bool enabled = true;  // players may choose it
        bool loaded = true;   // its texts are there
    };
    enum class ImportMode {
        Replace = 1,  // all earlier texts and languages go
        Merge = 2,    // new keys and languages are added, known ones take the new texts
    };

    // Reads a table. The first row has the headings: "Key", and then one language for each column, which may have its
    // code behind it, as in "English [en]". A row for each key follows. Columns called "Type" and "Desc" are notes for
    // translators. Returns an empty text, or what is wrong; then nothing has changed.
    std::string Import(std::string_view csv, ImportMode mode, char separator = ',');

    const std::vector<Language>& Languages() const { return languages_; }
    std::vector<Language>& Languages() { return languages_; }
    // Returns the index of a language. With `allowOtherRegion`, "English (Canada)" also finds "English", and the other
    // way round. None if there is no such language.
    std::optional<size_t> FindLanguage(std::string_view name, bool allowOtherRegion = true,
                                       bool enabledOnly = false) const;

    // Returns null if there is no text, or an empty one. The pointer stays valid until the next import.
    const std::string* Find(std::string_view key, size_t languageIndex) const;
    size_t KeyCount() const { return texts_.size(); }

private:
    std::vector<Language> languages_;
    TextMap<std::vector<std::string>> texts_;  // one for each language
};

}  // namespace engine
