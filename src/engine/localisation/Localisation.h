// The texts that the player reads, in the language that he has chosen. Use `Shared<Localisation>()`:
//
//     const std::string* text = Shared<Localisation>().Translate("CS.HPBar.180.0");
//
// The texts lie in eight sources, which are searched in their order. The game decides which table goes into which
// source.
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

    // Returns null for an index beyond the last source.
    LanguageSource* Source(size_t index) { return index < SourceCount ? &sources_[index] : nullptr; }

    // Returns the text in the current language, or in the one that is named; null if no source has one. The pointer
    // stays valid until the next import.
    const std::string* Translate(std::string_view key, std::string_view language = {}) const;

    // The name that the tables have for the language, such as "Chinese"; empty until one was chosen.
    const std::string& CurrentLanguage() const { return current_; }
    // Remembers the choice and calls `Show` on the LocalizedAssets of all active objects. A language that no source has
    // is refused with a warning.
    void ChooseLanguage(std::string_view language);
    // Chooses the language at the start, and whenever languages were added: the one that the player chose last, else
    // the present one, the device's, English, or the first. Only enabled languages count.
    void ChooseStartLanguage();

    // Lists each language once, in the order of the sources.
    std::vector<std::string> Languages(bool enabledOnly = false) const;
    // The name that the tables have for the device's language; tests and phones set it.
    std::string deviceLanguage;

    // Loads a picture, font or texture of a language by its path in the tables. Adding a provider twice changes
    // nothing.
    using AssetProvider = Callback<Ptr<Asset>(const std::string& path)>;
    void AddAssetProvider(const AssetProvider& provider);
    void RemoveAssetProvider(const AssetProvider& provider);
    bool HasAssetProvider(const AssetProvider& provider) const;
    // Returns the asset that a key stands for in the current language. Its text is a path; the first provider that has
    // an asset there counts. None if there is none.
    Ptr<Asset> FindAsset(std::string_view key) const;

private:
    bool HasLanguage(std::string_view language, bool enabledOnly) const;

    std::array<LanguageSource, SourceCount> sources_;
    std::string current_;
    std::vector<AssetProvider> providers_;
};

}  // namespace engine
