// One set of texts in several languages, by key: those of the panels, of the code, of the tables.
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
    enum class Update {
        Replace = 1,  // only what the new text holds stays
        Merge = 2,    // new keys and languages are added, known ones take the new texts
    };

    // Takes in a table: a row of headings with "Key" first and then a language each, which may tell its code as
    // "English [en]"; then a row for each key. Columns called "Type" and "Desc" are notes for translators. The result
    // is empty, or says what is wrong; then nothing has changed.
    std::string Import(std::string_view csv, Update update, char separator = ',');

    const std::vector<Language>& Languages() const { return languages_; }
    std::vector<Language>& Languages() { return languages_; }
    // With `otherRegions`, "English (Canada)" also finds "English", and the other way round. None when missing.
    std::optional<size_t> FindLanguage(std::string_view name, bool otherRegions = true, bool enabledOnly = false) const;

    // None when there is no text, or an empty one. Stays valid until the next import.
    const std::string* Find(std::string_view key, size_t language) const;
    size_t KeyCount() const { return texts_.size(); }

private:
    std::vector<Language> languages_;
    TextMap<std::vector<std::string>> texts_;  // one for each language
};

}  // namespace engine
