// Returns the texts of the game in the player's language, by the keys of the localisation tables. For a key that no
// table has, it returns the key itself.
#pragma once

#include <string>
#include <vector>

#include "engine/text/FormatValue.h"
#include "engine/type/Type.h"

namespace QEND {

class MyLoc {
public:
    // The language that all tables have; its text is taken where another language has none.
    static constexpr const char* BaseLanguage = "Chinese";
    static constexpr std::string_view CFG_KEY_PRE = "LOC:";

    static void Describe(engine::Type<MyLoc>& type);

    // Returns the text of a key. `paramNum` has no effect: it tells how many places the caller is going to fill.
    static std::string Get(const std::string& key, int32_t paramNum = 0);
    // Returns the text of a key with its places filled, or unfilled if the arguments don't fit.
    template <class... A>
    static std::string Format(const std::string& key, const A&... arguments) {
        return FillPlaceholders(Get(key), std::array<engine::FormatValue, sizeof...(A)>{arguments...});
    }
    // Translates a text of the game's tables: it is a key if it begins with "LOC:", and returned as it is otherwise.
    static std::string Cfg(const std::string& text);

    // Returns the player's language as the tables call it, such as "English".
    static const std::string& CurrentLanguage();
    static void SetCurrentLanguage(const std::string& language);
    static std::vector<std::string> GetAllLanguages(bool skipDisabled);

    // Returns the code that Google's services use for the language, such as "zh-CN".
    static std::string CurrentLanguageGoogleCode();
    static std::string GetGoogleLanguageCodeByLanguage(const std::string& language);
    static std::string DevicesGoogleCode();

private:
    static std::string FillPlaceholders(const std::string& text, std::span<const engine::FormatValue> arguments);
    template <class... A>
    static std::string FormatValues(const std::string& key, A... arguments);
    static std::string FormatList(const std::string& key, const std::vector<engine::Value>& arguments);
};

}  // namespace QEND
