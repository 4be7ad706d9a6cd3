#include "engine/localisation/LanguageSource.h"

#include <algorithm>
#include <stdexcept>

#include "engine/localisation/CsvReader.h"
#include "engine/localisation/LanguageCodes.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

std::string_view WithoutRegion(std::string_view name) { return Trim(name.substr(0, name.find('('))); }

// Reads a heading such as "English [en]".
LanguageSource::Language FromHeading(std::string_view heading) {
    size_t code = heading.find('[');
    std::string name(Trim(heading.substr(0, code)));
    if (code == heading.npos) return {name, LanguageCode(name)};
    return {name, std::string(Trim(heading.substr(code + 1, heading.find(']') - code - 1)))};
}

}  // namespace

std::string LanguageSource::Import(std::string_view csv, ImportMode update, char separator) try {
    CsvReader rows(csv, separator);
    std::vector<std::string> cells;
    if (!rows.Next(cells) || !EqualIgnoringCase(Trim(std::string_view(cells[0])), "Key"))
        return "the first heading has to be Key";

    LanguageSource made;
    if (update == ImportMode::Merge) made = *this;
    constexpr size_t note = ~size_t{0};
    std::vector<size_t> columns;  // the language of each column
    for (size_t i = 1; i < cells.size(); ++i) {
        Language language = FromHeading(cells[i]);
        if (language.name.empty() || language.name == "Type" || language.name == "Desc") {
            columns.push_back(note);
            continue;
        }
        auto known = made.FindLanguage(language.name, false);
        columns.push_back(known.value_or(made.languages_.size()));
        if (!known) made.languages_.push_back(std::move(language));
    }
    if (made.languages_.empty()) return "there is no language";

    while (rows.Next(cells)) {
        if (cells[0].empty()) continue;
        auto& texts = made.texts_[cells[0]];
        texts.resize(made.languages_.size());
        if (cells.size() > columns.size() + 1)
            return "line " + std::to_string(rows.Line()) + ": more cells than headings";
        for (size_t i = 1; i < cells.size(); ++i) {
            if (columns[i - 1] != note) texts[columns[i - 1]] = std::move(cells[i]);
        }
    }
    *this = std::move(made);
    return {};
} catch (const std::runtime_error& failure) {
    return failure.what();
}

std::optional<size_t> LanguageSource::FindLanguage(std::string_view name, bool otherRegions, bool enabledOnly) const {
    auto search = [&](auto&& same) -> std::optional<size_t> {
        for (size_t i = 0; i < languages_.size(); ++i) {
            if ((!enabledOnly || languages_[i].enabled) && same(std::string_view(languages_[i].name))) return i;
        }
        return std::nullopt;
    };
    auto found = search([&](std::string_view own) { return own == name; });
    if (found || !otherRegions) return found;
    return search([&](std::string_view own) { return WithoutRegion(own) == WithoutRegion(name); });
}

const std::string* LanguageSource::Find(std::string_view key, size_t language) const {
    auto found = texts_.find(key);
    if (found == texts_.end() || language >= found->second.size() || found->second[language].empty()) return nullptr;
    return &found->second[language];
}

}  // namespace engine
