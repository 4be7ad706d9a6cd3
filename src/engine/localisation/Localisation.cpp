#include "engine/localisation/Localisation.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/Find.h"
#include "engine/io/Preferences.h"
#include "engine/localisation/LanguageCodes.h"
#include "engine/localisation/LocalizedAsset.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

constexpr const char* preference = "Localisation.Language";

}  // namespace

Localisation::Localisation() {
    // Desktops look at these variables in the same order.
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        deviceLanguage = LanguageName(value);
        break;
    }
}

const std::string* Localisation::Translate(std::string_view key, std::string_view language) const {
    if (language.empty()) language = current_;
    for (const LanguageSource& source : sources_) {
        auto index = source.FindLanguage(language);
        const std::string* text = index ? source.Find(key, *index) : nullptr;
        if (text) return text;
    }
    return nullptr;
}

bool Localisation::HasLanguage(std::string_view language, bool enabledOnly) const {
    return std::ranges::any_of(sources_, [&](const LanguageSource& source) {
        return source.FindLanguage(language, false, enabledOnly).has_value();
    });
}

void Localisation::ChooseLanguage(std::string_view language) {
    if (!HasLanguage(language, false)) {
        log::Warning("there are no texts in " + std::string(language));
        return;
    }
    current_ = language;
    Shared<Preferences>().SetText(preference, current_);
    for (Component* asset : Runtime::Current().FindComponents(TypeOf<LocalizedAsset>()))
        static_cast<LocalizedAsset*>(asset)->Show();
}

void Localisation::ChooseStartLanguage() {
    auto languages = Languages(true);
    for (const std::string& wanted : {Shared<Preferences>().GetText(preference), current_}) {
        if (!HasLanguage(wanted, true)) continue;
        current_ = wanted;
        return;
    }
    // The device's language has a region, too, which few tables have. English comes next: a player may know it if the
    // tables lack his language, or the device names none.
    for (const std::string& wanted : {deviceLanguage, std::string("English")}) {
        for (const LanguageSource& source : sources_) {
            auto index = source.FindLanguage(wanted, true, true);
            if (!index) continue;
            current_ = source.Languages()[*index].name;
            return;
        }
    }
    if (!languages.empty()) current_ = languages.front();
}

std::vector<std::string> Localisation::Languages(bool enabledOnly) const {
    std::vector<std::string> names;
    for (const LanguageSource& source : sources_) {
        for (const auto& language : source.Languages()) {
            if (enabledOnly && !language.enabled) continue;
            if (!Contains(names, language.name)) names.push_back(language.name);
        }
    }
    return names;
}

void Localisation::AddAssetProvider(const AssetProvider& provider) {
    if (!HasAssetProvider(provider)) providers_.push_back(provider);
}

void Localisation::RemoveAssetProvider(const AssetProvider& provider) { std::erase(providers_, provider); }

bool Localisation::HasAssetProvider(const AssetProvider& provider) const { return Contains(providers_, provider); }

Ptr<Asset> Localisation::FindAsset(std::string_view key) const {
    const std::string* found = Translate(key);
    if (!found) return nullptr;
    std::string path = *found;  // a copy, as a provider may import texts, which moves the original
    for (const AssetProvider& provider : std::vector(providers_)) {
        Ptr<Asset> asset;
        RunAndLogFailure("localisation", [&] { asset = provider(path); });
        if (asset) return asset;
    }
    return nullptr;
}

}  // namespace engine
