// What the languages are called in tables, by systems, and by translation services.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// "Chinese" -> "zh", "English (Canada)" -> "en-CA"; empty for a name that is not known.
std::string LanguageCode(std::string_view name);
// "de" -> "German", also from a system's "de_DE.UTF-8"; empty for an unknown code.
std::string LanguageName(std::string_view code);
// As Google's services want it: "zh" -> "zh-CN", while most others have just the language, "en-CA" -> "en".
std::string GoogleLanguageCode(std::string_view code);

}  // namespace engine
