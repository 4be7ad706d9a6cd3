// The names of languages in tables, in operating systems and in translation services.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// "Chinese" -> "zh", "English (Canada)" -> "en-CA"; empty for a name that is not known.
std::string LanguageCode(std::string_view name);
// "de" -> "German", also from a system's "de_DE.UTF-8"; empty for an unknown code.
std::string LanguageName(std::string_view code);
// Returns the code that Google's services use: "zh" -> "zh-CN", but for most others just the language, "en-CA" -> "en".
std::string GoogleLanguageCode(std::string_view code);

}  // namespace engine
