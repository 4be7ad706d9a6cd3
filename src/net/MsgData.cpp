/*
 * Writes records as text for the log and copies fields between records, both by means of the
 * engine's type information instead of code for each class. ToText starts AppendFields, which
 * calls AppendValue for each field. AppendValue goes back to AppendFields for a nested record, and
 * calls itself for the items of a list.
 */
#include "net/MsgData.h"

#include <algorithm>

#include "engine/type/Type.h"
#include "net/MsgInfo.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"

namespace QEND {
namespace {

constexpr size_t maxShownItems = 8, maxShownBytes = 200;

// Declared ahead because AppendFields and AppendValue call each other.
void AppendFields(std::string& text, const engine::TypeInfo& type, void* record);

void AppendValue(std::string& text, const engine::ValueType& type, void* address) {
    using Kind = engine::ValueType::Kind;
    if (type.kind == Kind::List) {
        size_t size = type.size(address);
        text += '[';
        for (size_t i = 0; i < std::min(size, maxShownItems); ++i) {
            if (i > 0) text += ", ";
            AppendValue(text, type.element(), type.at(address, static_cast<int64_t>(i)));
        }
        // A list of 11 items shows the first 8 and then ", and 3 more".
        if (size > maxShownItems) text += ", and " + std::to_string(size - maxShownItems) + " more";
        text += ']';
    } else if (type.kind == Kind::Record) {
        engine::Value value = type.read(address);
        // A field that holds no record has no fields to walk through, so it ends here as "-".
        if (value.IsNone()) {
            text += '-';
            return;
        }
        text += '{';
        AppendFields(text, type.type(), value.RecordPtr().Get());
        text += '}';
    } else if (type.kind == Kind::Text) {
        std::string shown = type.read(address).ToText();
        if (shown.size() > maxShownBytes) shown.replace(maxShownBytes, std::string::npos, "...");
        // Line breaks are replaced: a text from the other side can't write log lines of its own.
        std::ranges::replace_if(
            shown, [](unsigned char byte) { return byte < ' ' || byte == 127; }, '?');
        text += '"' + shown + '"';
    } else {
        text += type.read(address).ToText();
    }
}

void AppendFields(std::string& text, const engine::TypeInfo& type, void* record) {
    // The base class comes first, so inherited fields stand before the class's own.
    if (type.Base()) AppendFields(text, *type.Base(), record);
    for (const auto& member : type.Members()) {
        if (member->kind != engine::Member::Kind::Field) continue;
        // No space follows the "{" of a nested record. In ToText the class name is already there,
        // so the first field gets one.
        if (!text.empty() && text.back() != '{') text += ' ';
        text.append(member->name) += '=';
        // `type` is the class at this level of the recursion, so an inherited field is looked up
        // under the name of its base class.
        std::string name = std::string(type.ShortName()) + '.' + std::string(member->name);
        // The binary search needs SecretMsgFields() to be sorted; in an unsorted list a secret
        // field could be missed and its value written out.
        if (std::ranges::binary_search(SecretMsgFields(), name))
            text += "***";
        else
            AppendValue(text, *member->type, member->Address(record));
    }
}

}  // namespace

void MsgData::Describe(engine::Type<MsgData>& type) {
    type.Methods<&MsgData::reset, &MsgData::pack, &MsgData::unpack>();
}

void MsgData::pack(NetWriteBuffer&) const {}

void MsgData::unpack(NetReadBuffer&) {}

void MsgData::CopyFieldsByName(const MsgData& other) {
    auto* otherRecord = static_cast<engine::Record*>(const_cast<MsgData*>(&other));
    // Fields without a counterpart in the other record keep their values.
    for (const auto& member : GetType().Members()) {
        const engine::Member* source = other.GetType().Find(member->name);
        if (source && source->kind == engine::Member::Kind::Field)
            member->Write(static_cast<engine::Record*>(this), source->Read(otherRecord));
    }
}

std::string MsgData::ToText() const {
    std::string text(GetType().ShortName());
    // The cast to engine::Record* comes first because the parameter is a void*, which no longer
    // knows the object's type.
    AppendFields(text, GetType(), static_cast<engine::Record*>(const_cast<MsgData*>(this)));
    return text;
}

}  // namespace QEND
