/*
 * Looks up texts by key in the engine's shared Localisation and, for Format, puts arguments into
 * their places. Get() does the lookup, and the Format variants and prefixed texts in Cfg() go
 * through it, so they share its fallbacks. Scripts reach FormatList() and FormatValues() under the
 * name "Format", C++ callers use the template in the header, and both end in FillPlaceholders().
 * The language functions pass their work on to the same Localisation object.
 */
#include "ui/MyLoc.h"

#include "core/Log.h"
#include "engine/localisation/LanguageCodes.h"
#include "engine/localisation/Localisation.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"

namespace QEND {

void MyLoc::Describe(engine::Type<MyLoc>& type) {
    using engine::Value;
    type.Statics<&MyLoc::Get>()
        .Defaults(0)
        .Static("Format", &MyLoc::FormatList)
        .Static("Format", &MyLoc::FormatValues<Value>)
        .Static("Format", &MyLoc::FormatValues<Value, Value>)
        .Static("Format", &MyLoc::FormatValues<Value, Value, Value>)
        .Statics<&MyLoc::Cfg>()
        .StaticProperty<&MyLoc::CurrentLanguage, &MyLoc::SetCurrentLanguage>()
        .StaticProperties<&MyLoc::CurrentLanguageGoogleCode, &MyLoc::DevicesGoogleCode>()
        .Statics<&MyLoc::GetGoogleLanguageCodeByLanguage>()
        .Statics<&MyLoc::GetAllLanguages>()
        .Defaults(true);
}

std::string MyLoc::Get(const std::string& key, int32_t) {
    if (key.empty()) {
        log::Error("MyLoc.Get key.length is 0");
        return {};
    }
    const auto& texts = engine::Shared<engine::Localisation>();
    // A key is tried in the current language, then in Chinese, and at last stands for itself, so a
    // gap in the tables shows up as the key on screen.
    const std::string* text = texts.Translate(key);
    if (!text) text = texts.Translate(key, BaseLanguage);
    return text ? *text : key;
}

std::string MyLoc::FillPlaceholders(const std::string& text, std::span<const engine::FormatValue> arguments) {
    try {
        return engine::Format(text, arguments);
    } catch (const engine::FormatError& failure) {
        // A mismatch between text and arguments is logged and the raw text returned, so a bad
        // translation can't throw into the caller.
        log::Error("\"" + text + "\": " + failure.what());
        return text;
    }
}

template <class... A>
std::string MyLoc::FormatValues(const std::string& key, A... arguments) {
    return FormatList(key, {arguments...});
}

std::string MyLoc::FormatList(const std::string& key, const std::vector<engine::Value>& arguments) {
    std::vector<std::string> texts;  // texts of the arguments, which `values` refers to
    // Each argument adds at most one text, so this capacity is enough and the strings never move.
    // Without it, growth would leave earlier entries of `values` referring to freed strings.
    texts.reserve(arguments.size());
    std::vector<engine::FormatValue> values;
    for (const engine::Value& value : arguments) {
        switch (value.GetKind()) {
            case engine::Value::Kind::Bool:
                values.emplace_back(value.Bool());
                break;
            case engine::Value::Kind::Int:
                values.emplace_back(value.Int());
                break;
            case engine::Value::Kind::Number:
                values.emplace_back(value.Number());
                break;
            default:
                // A None argument fills its place with an empty text.
                values.emplace_back(value.IsNone() ? texts.emplace_back() : texts.emplace_back(value.ToText()));
        }
    }
    return FillPlaceholders(Get(key), values);
}

// The prefix stays part of the key: "LOC:abc" is looked up as "LOC:abc", not as "abc".
std::string MyLoc::Cfg(const std::string& text) { return text.starts_with(CFG_KEY_PRE) ? Get(text) : text; }

const std::string& MyLoc::CurrentLanguage() {
    // The function returns a reference, so the fallback has to outlive the call.
    static const std::string base = BaseLanguage;
    const std::string& language = engine::Shared<engine::Localisation>().CurrentLanguage();
    return language.empty() ? base : language;
}
void MyLoc::SetCurrentLanguage(const std::string& language) {
    engine::Shared<engine::Localisation>().ChooseLanguage(language);
}

std::vector<std::string> MyLoc::GetAllLanguages(bool skipDisabled) {
    return engine::Shared<engine::Localisation>().Languages(skipDisabled);
}

std::string MyLoc::CurrentLanguageGoogleCode() { return GetGoogleLanguageCodeByLanguage(CurrentLanguage()); }

std::string MyLoc::GetGoogleLanguageCodeByLanguage(const std::string& language) {
    return engine::GoogleLanguageCode(engine::LanguageCode(language));
}

std::string MyLoc::DevicesGoogleCode() {
    return GetGoogleLanguageCodeByLanguage(engine::Shared<engine::Localisation>().deviceLanguage);
}

}  // namespace QEND
