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
LanguageSource::Language ParseHeading(std::string_view heading) {
    size_t codeStart = heading.find('[');
    std::string name(Trim(heading.substr(0, codeStart)));
    if (codeStart == heading.npos) return {name, LanguageCode(name)};
    return {name, std::string(Trim(heading.substr(codeStart + 1, heading.find(']') - codeStart - 1)))};
}

}  // namespace

std::string LanguageSource::Import(std::string_view csv, ImportMode mode, char separator) try {
    CsvReader rows(csv, separator);
    std::vector<std::string> cells;
    if (!rows.Next(cells) || !EqualIgnoringCase(Trim(std::string_view(cells[0])), "Key"))
        return "the first heading has to be Key";

    LanguageSource result;
    if (mode == ImportMode::Merge) result = *this;
    constexpr size_t noteColumn = ~size_t{0};
    std::vector<size_t> columns;  // the language of each column
    for (size_t i = 1; i < cells.size(); ++i) {
        Language language = ParseHeading(cells[i]);
        if (language.name.empty() || language.name == "Type" || language.name == "Desc") {
            columns.push_back(noteColumn);
            continue;
        }
        auto existing = result.FindLanguage(language.name, false);
        columns.push_back(existing.value_or(result.languages_.size()));
        if (!existing) result.languages_.push_back(std::move(language));
    }
    if (result.languages_.empty()) return "there is no language";

    while (rows.Next(cells)) {
        if (cells[0].empty()) continue;
        auto& texts = result.texts_[cells[0]];
        texts.resize(result.languages_.size());
        if (cells.size() > columns.size() + 1)
            return "line " + std::to_string(rows.Line()) + ": more cells than headings";
        for (size_t i = 1; i < cells.size(); ++i) {
            if (columns[i - 1] != noteColumn) texts[columns[i - 1]] = std::move(cells[i]);
        }
    }
    *this = std::move(result);
    return {};
} catch (const std::runtime_error& failure) {
    return failure.what();
}

std::optional<size_t> LanguageSource::FindLanguage(std::string_view name, bool allowOtherRegion,
                                                   bool enabledOnly) const {
    auto search = [&](auto&& same) -> std::optional<size_t> {
        for (size_t i = 0; i < languages_.size(); ++i) {
            if ((!enabledOnly || languages_[i].enabled) && same(std::string_view(languages_[i].name))) return i;
        }
        return std::nullopt;
    };
    auto found = search([&](std::string_view own) { return own == name; });
    if (found || !allowOtherRegion) return found;
    return search([&](std::string_view own) { return WithoutRegion(own) == WithoutRegion(name); });
}

const std::string* LanguageSource::Find(std::string_view key, size_t languageIndex) const {
    auto found = texts_.find(key);
    if (found == texts_.end() || languageIndex >= found->second.size() || found->second[languageIndex].empty())
        return nullptr;
    return &found->second[languageIndex];
}

}  // namespace engine
