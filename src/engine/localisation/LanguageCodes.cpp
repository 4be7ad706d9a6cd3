#include "engine/localisation/LanguageCodes.h"

#include <algorithm>

#include "engine/text/Text.h"

namespace engine {
namespace {

struct Language {
    std::string_view name, code, google;
};

// If several languages have the same code, LanguageName returns the first one.
constexpr Language languages[] = {
    {"Chinese", "zh", "zh-CN"},
    {"Chinese (Simplified)", "zh-CN", "zh-CN"},
    {"Chinese (Traditional)", "zh-TW", "zh-TW"},
    {"Chinese (Hong Kong)", "zh-HK", "zh-TW"},
    {"Arabic", "ar", "ar"},
    {"Czech", "cs", "cs"},
    {"Dutch", "nl", "nl"},
    {"English", "en", "en"},
    {"English (Canada)", "en-CA", "en"},
    {"English (United Kingdom)", "en-GB", "en"},
    {"English (United States)", "en-US", "en"},
    {"Filipino", "fil", "tl"},
    {"French", "fr", "fr"},
    {"German", "de", "de"},
    {"Greek", "el", "el"},
    {"Hebrew", "he", "iw"},
    {"Hindi", "hi", "hi"},
    {"Hungarian", "hu", "hu"},
    {"Indonesian", "id", "id"},
    {"Italian", "it", "it"},
    {"Japanese", "ja", "ja"},
    {"Korean", "ko", "ko"},
    {"Malay", "ms", "ms"},
    {"Polish", "pl", "pl"},
    {"Portuguese", "pt", "pt"},
    {"Portuguese (Brazil)", "pt-BR", "pt"},
    {"Romanian", "ro", "ro"},
    {"Russian", "ru", "ru"},
    {"Spanish", "es", "es"},
    {"Spanish (Mexico)", "es-MX", "es"},
    {"Swedish", "sv", "sv"},
    {"Thai", "th", "th"},
    {"Turkish", "tr", "tr"},
    {"Ukrainian", "uk", "uk"},
    {"Vietnamese", "vi", "vi"},
};

// Searches the code with its region, and then without.
const Language* FindLanguageByCode(std::string_view code) {
    auto find = [&](std::string_view wanted) -> const Language* {
        auto found = std::find_if(std::begin(languages), std::end(languages),
                                  [&](const Language& each) { return EqualIgnoringCase(each.code, wanted); });
        return found == std::end(languages) ? nullptr : found;
    };
    const Language* exact = find(code);
    return exact ? exact : find(code.substr(0, code.find('-')));
}

}  // namespace

std::string LanguageCode(std::string_view name) {
    for (const Language& each : languages) {
        if (each.name == name) return std::string(each.code);
    }
    return {};
}

std::string LanguageName(std::string_view code) {
    std::string plain = ReplaceAll(code.substr(0, code.find_first_of(".@")), "_", "-");
    const Language* found = FindLanguageByCode(plain);
    return found ? std::string(found->name) : std::string();
}

std::string GoogleLanguageCode(std::string_view code) {
    const Language* found = FindLanguageByCode(code);
    return found ? std::string(found->google) : std::string(code);
}

}  // namespace engine
