// The texts that the player reads, in the language of his choice: `Shared<Localisation>()`.
//
//     const std::string* text = Shared<Localisation>().Translate("CS.HPBar.180.0");
//
// The texts lie in eight sources, searched in their order. Which table goes into which is the game's business.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/localisation/LanguageSource.h"
#include "engine/type/Callback.h"

namespace engine {

class Localisation {
public:
    static constexpr size_t SourceCount = 8;

    Localisation();

    // None beyond the last one.
    LanguageSource* Source(size_t index) { return index < SourceCount ? &sources_[index] : nullptr; }

    // In the current language or the one named; none when no source has a text. Stays valid until the next import.
    const std::string* Translate(std::string_view key, std::string_view language = {}) const;

    // As the tables call it, "Chinese"; empty until one was chosen.
    const std::string& CurrentLanguage() const { return current_; }
    // Remembers the choice, and each LocalizedAsset in sight shows its own for it. A language that no source has is
    // refused with a warning.
    void SetCurrentLanguage(std::string_view language);
    // At the start, and whenever other languages have come: the one that the player chose last, else the present one,
    // else the device's, else English, else the first; enabled ones only.
    void ChooseStartLanguage();

    // Each once, in the order of the sources.
    std::vector<std::string> Languages(bool enabledOnly = false) const;
    // The tables' name of the language that the device speaks; tests and phones set it.
    std::string deviceLanguage;

    // Who can load a picture, font or texture for a language by its path in the tables. Adding one twice changes
    // nothing.
    using Provider = Callback<Ptr<Asset>(const std::string& path)>;
    void AddProvider(const Provider& provider);
    void RemoveProvider(const Provider& provider);
    bool HasProvider(const Provider& provider) const;
    // The asset that a key stands for in the current language: the first that a provider has for its text.
    Ptr<Asset> FindAsset(std::string_view key) const;

private:
    bool Has(std::string_view language, bool enabledOnly) const;

    std::array<LanguageSource, SourceCount> sources_;
    std::string current_;
    std::vector<Provider> providers_;
};

}  // namespace engine
