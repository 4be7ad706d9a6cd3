/*
 * Turns the text of XML attributes into values of the record fields. The overloads for numbers
 * pass through one template that applies the rule; the one for truth values settles the "true"
 * rules itself and sends the remaining ones there as well. A value that breaks its rule ends in a
 * ParseError naming element and attribute, and the row loop at the end catches it, so one bad row
 * costs only itself.
 */
#include "config/DataFields.h"

#include "core/Log.h"
#include "engine/text/Format.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

using engine::XmlElement;

[[noreturn]] void ThrowParseError(const XmlElement& element, std::string_view attribute, std::string_view problem) {
    throw engine::ParseError(engine::Format("<{0}> {1}: {2}", element.Name(), attribute, problem));
}

template <class T>
void ReadNumber(T& to, const XmlElement& element, std::string_view attribute, AttributeRule rule) {
    auto text = element.Attribute(attribute);
    // A missing attribute returns before any assignment, so `to` keeps the default it came with.
    if (!text) {
        if (rule == AttributeRule::Required) ThrowParseError(element, attribute, "missing");
        return;
    }
    if (rule == AttributeRule::OptionalOrBlank && engine::Trim(std::string_view(*text)).empty()) return;
    if (rule == AttributeRule::ZeroIfBad) {
        to = engine::ParseOr<T>(*text, 0);
        return;
    }
    try {
        to = rule == AttributeRule::WholeNumber ? static_cast<T>(engine::Parse<int32_t>(*text))
                                                : engine::Parse<T>(*text);
    } catch (const engine::ParseError& failure) {
        // The parser is given only the text, so the error is thrown again with the element and
        // attribute in front. `to` is still unchanged here.
        ThrowParseError(element, attribute, failure.what());
    }
}

}  // namespace

void ReadField(int32_t& to, const XmlElement& element, std::string_view attribute, AttributeRule rule) {
    ReadNumber(to, element, attribute, rule);
}
void ReadField(int16_t& to, const XmlElement& element, std::string_view attribute, AttributeRule rule) {
    ReadNumber(to, element, attribute, rule);
}
void ReadField(float& to, const XmlElement& element, std::string_view attribute, AttributeRule rule) {
    ReadNumber(to, element, attribute, rule);
}

void ReadField(bool& to, const XmlElement& element, std::string_view attribute, AttributeRule rule) {
    auto text = element.Attribute(attribute);
    switch (rule) {
        case AttributeRule::TrueElseFalse:
            // A missing attribute is not equal to "true" either, so this overwrites even a default
            // of true.
            to = text == "true";
            break;
        case AttributeRule::TrueElseDefault:
            to = to || text == "true";
            break;
        case AttributeRule::Present:
            // The value isn't looked at: "false" sets the flag, too.
            to = to || text;
            break;
        case AttributeRule::TrueOrFalse:
            if (!text) break;
            to = engine::EqualIgnoringCase(*text, "true");
            if (!to && !engine::EqualIgnoringCase(*text, "false"))
                ThrowParseError(element, attribute, "\"" + *text + "\" is neither true nor false");
            break;
        default: {
            // Starting from the current value lets a missing attribute keep the default. "0" gives
            // false, and "2" gives true.
            int32_t number = to;
            ReadNumber(number, element, attribute, rule);
            to = number != 0;
        }
    }
}

void ReadField(std::string& to, const XmlElement& element, std::string_view attribute, AttributeRule) {
    to = element.Text(attribute);
}

void ReadField(engine::Vec3& to, const XmlElement& element, std::string_view xAttribute, AttributeRule rule) {
    std::string name(xAttribute);
    for (float* part : {&to.x, &to.y, &to.z}) {
        ReadNumber(*part, element, name, rule);
        // "angleX" becomes "angleY", then "angleZ", so the name must not be empty. Each part
        // follows the rule alone: a missing optional y keeps its default while x and z are read.
        ++name.back();  // from "x" to "y" to "z"
    }
}

void ForEachXmlRowOrLog(const std::string& fileForFailureLog, const std::vector<XmlElement>& rows,
                        const std::function<void(const XmlElement&)>& callback) {
    for (const XmlElement& row : rows) {
        try {
            callback(row);
        } catch (const engine::ParseError& failure) {
            log::Error("{0}: line {1}: {2}", fileForFailureLog, row.Line(), failure.what());
        }
    }
}

}  // namespace QEND
