// What the player reads, in his language, by the keys of the localisation tables. A key that no table has shows itself.
#pragma once

#include <string>
#include <vector>

#include "engine/text/FormatValue.h"
#include "engine/type/Type.h"

namespace QEND {

class MyLoc {
public:
    // The language that all tables have; it helps out where another has no text.
    static constexpr const char* BaseLanguage = "Chinese";
    static constexpr std::string_view CFG_KEY_PRE = "LOC:";

    static void Describe(engine::Type<MyLoc>& type);

    // `paramNum` tells how many places the caller fills; the text does not depend on it.
    static std::string Get(const std::string& key, int32_t paramNum = 0);
    // The text with its places filled; as it is when they do not fit.
    template <class... A>
    static std::string Format(const std::string& key, const A&... arguments) {
        return Fill(Get(key), std::array<engine::FormatValue, sizeof...(A)>{arguments...});
    }
    // Texts of the game's tables are keys when they begin with "LOC:", and plain texts otherwise.
    static std::string Cfg(const std::string& str);

    // As the tables call it: "English".
    static const std::string& CurrentLanguage();
    static void SetCurrentLanguage(const std::string& language);
    static std::vector<std::string> GetAllLanguages(bool SkipDisabled);

    // As Google's services call the languages: "zh-CN".
    static std::string CurrentLanguageGoogleCode();
    static std::string GetGoogleLanguageCodeByLanguage(const std::string& language);
    static std::string DevicesGoogleCode();

private:
    static std::string Fill(const std::string& text, std::span<const engine::FormatValue> arguments);
    template <class... A>
    static std::string FormatValues(const std::string& key, A... arguments);
    static std::string FormatList(const std::string& key, const std::vector<engine::Value>& arguments);
};

}  // namespace QEND
