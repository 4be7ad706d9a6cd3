// Turns the rows of the XML data files into records. A record lists its fields once, with their places in the file:
//
//     DataFields<SubSkillDesc> SubSkillDesc::Fields() {
//         static constexpr std::array fields{
//             Field<&SubSkillDesc::SkillId>("SkillId", Optional, "skillId"),
//             Field<&SubSkillDesc::DelayTime>("DelayTime", Optional, "delayTime"),
//         };
//         return fields;
//     }
//
// Scripts see the fields of the same list. The initial values of the record are the defaults.
#pragma once

#include <span>

#include "engine/text/XmlElement.h"
#include "engine/type/Type.h"

namespace QEND {

// Tells how an attribute is read, and what happens when it is missing or bad. Numbers have to be well formed; truth
// values are written as whole numbers.
enum class AttributeRule : uint8_t {
    None,             // not in the file
    Required,         // a row without it is broken
    Optional,         // a missing attribute keeps the default
    OptionalOrBlank,  // as Optional, and a blank value keeps the default, too
    ZeroIfBad,        // a missing attribute keeps the default; a text that is no number, also a blank one, reads as 0
    WholeNumber,      // Optional, and without a fraction
    TrueElseFalse,    // "true" is true, all else false
    TrueElseDefault,  // "true" is true, all else keeps the default
    TrueOrFalse,      // Optional, "true" or "false"
    Present           // true when the attribute is there
};

template <class T>
struct DataField {
    std::string_view name;
    AttributeRule rule;
    // The name of the attribute, which stands in the record's own element or in its child element `child`.
    std::string_view child, attribute;
    void (*describe)(engine::Type<T>& type, std::string_view name);
    void (*read)(T& record, const engine::XmlElement& element, std::string_view attribute, AttributeRule rule);
};
template <class T>
using DataFields = std::span<const DataField<T>>;

template <class T>
concept DataRecord = requires {
    T::Fields();
};
// A record whose base lists fields, too.
template <class T>
concept DerivedRecord = requires {
    typename T::BaseRecord;
}
&&!std::same_as<T, typename T::BaseRecord>;

// Read one field, and throw ParseError when the attribute breaks the rule. A text has no rule: it is empty when the
// attribute is missing. A vector takes three attributes and is named by the first: "x", or "angleX".
void ReadField(int32_t& to, const engine::XmlElement& element, std::string_view attribute, AttributeRule rule);
void ReadField(int16_t& to, const engine::XmlElement& element, std::string_view attribute, AttributeRule rule);
void ReadField(float& to, const engine::XmlElement& element, std::string_view attribute, AttributeRule rule);
void ReadField(bool& to, const engine::XmlElement& element, std::string_view attribute, AttributeRule rule);
void ReadField(std::string& to, const engine::XmlElement& element, std::string_view attribute,
               AttributeRule ignoredRule);
void ReadField(engine::Vec3& to, const engine::XmlElement& element, std::string_view xAttribute, AttributeRule rule);
template <class E>
requires std::is_enum_v<E>
void ReadField(E& to, const engine::XmlElement& element, std::string_view attribute, AttributeRule rule) {
    auto number = static_cast<int32_t>(to);
    ReadField(number, element, attribute, rule);
    to = static_cast<E>(number);
}

// Reads the fields whose attributes stand in `element`. This is the record's own element or, with `childName`, a child
// of it that has this name.
template <class T>
void ReadFields(T& record, const engine::XmlElement& element, std::string_view childName = {}) {
    for (const auto& field : T::Fields()) {
        if (field.rule != AttributeRule::None && field.child == childName)
            field.read(record, element, field.attribute, field.rule);
    }
}
// Reads all fields of the record. If two child elements have the same attribute, the later one counts.
template <class T>
void ReadRecord(T& record, const engine::XmlElement& element) {
    if constexpr (DerivedRecord<T>) ReadFields(static_cast<typename T::BaseRecord&>(record), element);
    ReadFields(record, element);
    for (const auto& child : element.Children()) ReadFields(record, child, child.Name());
}
// Reads a child element that is a record of its own; a list gets one more record from each such element. The source is
// written "child/".
template <DataRecord T>
void ReadField(engine::Ptr<T>& to, const engine::XmlElement& child, std::string_view, AttributeRule) {
    auto record = engine::New<T>();
    ReadRecord(*record, child);
    to = std::move(record);
}
template <DataRecord T>
void ReadField(std::vector<engine::Ptr<T>>& to, const engine::XmlElement& child, std::string_view, AttributeRule) {
    auto record = engine::New<T>();
    ReadRecord(*record, child);
    to.push_back(std::move(record));
}

namespace detail {

template <class T, class M>
std::type_identity<T> ClassOf(M T::*);

}  // namespace detail

// Describes a field. `source` is the attribute's name, or "child/attribute"; when left out, it is the field's own name.
template <auto member>
constexpr auto Field(std::string_view name, AttributeRule rule = AttributeRule::None, std::string_view source = {}) {
    using T = typename decltype(detail::ClassOf(member))::type;
    if (source.empty()) source = name;
    size_t slash = source.find('/');
    bool inChild = slash != source.npos;
    DataField<T> field{name,
                       rule,
                       inChild ? source.substr(0, slash) : std::string_view(),
                       inChild ? source.substr(slash + 1) : source,
                       nullptr,
                       nullptr};
    field.describe = [](engine::Type<T>& type, std::string_view fieldName) { type.Field(fieldName, member); };
    if constexpr (requires(T & record, const engine::XmlElement& element) {
                      ReadField(record.*member, element, "", AttributeRule::None);
                  }) {
        field.read = [](T& record, const engine::XmlElement& element, std::string_view attribute,
                        AttributeRule fieldRule) { ReadField(record.*member, element, attribute, fieldRule); };
    }
    return field;
}

// Calls `callback` for each row of a file. A ParseError is logged with the row's line, and the next row follows.
void ForEachXmlRowOrLog(const std::string& fileForFailureLog, const std::vector<engine::XmlElement>& rows,
                        const std::function<void(const engine::XmlElement& row)>& callback);

template <DataRecord T>
void Describe(engine::Type<T>& type) {
    if constexpr (DerivedRecord<T>) type.template Base<typename T::BaseRecord>();
    type.template Constructor<>();
    for (const auto& field : T::Fields()) field.describe(type, field.name);
}

}  // namespace QEND
