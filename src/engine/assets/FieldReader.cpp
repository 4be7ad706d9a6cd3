/*
 * Turns JSON into values by following the type descriptions of the target. ReadFields looks up
 * each member by name, has ReadValue convert the JSON and writes the result; ReadValue calls
 * itself for lists and maps, and comes back to ReadFields through ReadStruct and ReadRecord.
 * Helpers throw when something does not fit, and the nearest ReadFields catches that, reports it
 * and goes on with the next field. The stack in fields_ records the way to the current value, so
 * that the report can name the place.
 */
#include "engine/assets/FieldReader.h"

#include <ranges>

#include "engine/assets/CurveAsset.h"
#include "engine/assets/GradientAsset.h"
#include "engine/base/Find.h"
#include "engine/math/Color.h"
#include "engine/math/Rotation.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

[[noreturn]] void ThrowWithLine(const Json& json, const std::string& problem) {
    // The key of a map has no line of its own; whoever catches this adds that of the map.
    throw TypeMismatch((json.Line() > 0 ? "line " + std::to_string(json.Line()) + ": " : "") + problem);
}

std::string ShortName(const TypeInfo& type) { return std::string(type.ShortName()); }

int64_t ReadEnumMember(const Json& json, const TypeInfo& type) {
    // A number is taken as it is, without a check that some member has it.
    if (json.Is(Json::Kind::Int)) return json.Int();
    auto number = type.NumberOf(json.Text());
    if (!number)
        ThrowWithLine(json, ShortName(type) + " can't be \"" + json.Text() + "\"; it can be " +
                                Join(std::views::keys(type.EnumNames()), ", "));
    return *number;
}

// Reads a mask of several layers, which is written as a list of their names.
int64_t ReadLayers(const Json& json) {
    // Kept in 32 bits, so that a mask with the top bit set widens to a negative number, as a
    // signed 32-bit field reads back. An empty list gives 0.
    int32_t mask = 0;
    for (const Json& name : json.Items()) {
        int32_t layer = LayerNumber(name.Text());
        if (layer < 0) ThrowWithLine(name, "there is no layer " + name.Text());
        mask |= LayerMask(layer);
    }
    return mask;
}

// The members that the items of an array set, in this order.
std::vector<const Member*> StoredMembers(const TypeInfo& type) {
    std::vector<const Member*> members;
    // Inherited members come first: if a base has x and y and the derived type adds z, [1, 2, 3]
    // sets x, y and z.
    if (type.Base()) members = StoredMembers(*type.Base());
    for (const auto& member : type.Members()) {
        if (member->isSettableInContent) members.push_back(member.get());
    }
    return members;
}

constexpr const char* colorExample = ", such as \"#FF8000\" or [1, 0.5, 0]";

// Refuses a single value where a structure of numbers should be. A structure with other members, too, is left alone.
void RefuseSingleValue(const Json& json, const TypeInfo& type) {
    if (&type == &TypeOf<Color>()) json.ThrowWrongKind("a colour", colorExample);
    const auto members = StoredMembers(type);
    for (const Member* member : members) {
        if (member->type->kind != ValueType::Kind::Float && member->type->kind != ValueType::Kind::Int) return;
    }
    // A rotation is asked for as three angles, whatever number of members it stores. For a count
    // of 3 the example becomes [1, 2, 3].
    const size_t count = &type == &TypeOf<Quat>() ? 3 : members.size();
    std::string example = "1";
    for (size_t i = 2; i <= count; ++i) example += ", " + std::to_string(i);
    json.ThrowWrongKind(Format("a list of {0} numbers", count), ", such as [" + example + "]");
}

}  // namespace

std::string FieldReader::DescribePlace(const Json& json) const {
    std::string place = describeOwner ? describeOwner() : std::string();
    for (const std::string& field : fields_) {
        if (!place.empty() && field[0] != '[') place += '.';
        place += field;
    }
    if (json.Line() == 0) return place;
    return place + (place.empty() ? "" : ": ") + "line " + std::to_string(json.Line());
}

void FieldReader::Report(const Json& json, std::string_view problem) const {
    source_.positionInFile = DescribePlace(json);
    source_.Report(problem);
}

// A failure costs only the field in which it is caught. If the third item of a list does not fit,
// the exception passes the Write, so the whole list is left unset, but the fields after it are
// still read.
void FieldReader::ReadFields(const Json& fields, const TypeInfo& type, void* self,
                             std::initializer_list<std::string_view> skipped) {
    for (const auto& [name, json] : fields.Members()) {
        if (Contains(skipped, name)) continue;
        const Member* member = type.Find(name);
        if (!member || !member->isSettableInContent) {
            Report(json, ShortName(type) + " has no field " + name);
            continue;
        }
        size_t depth = fields_.size();
        fields_.push_back(name);
        try {
            // A structure starts from its present value, so that members which the JSON leaves out
            // keep what they had.
            bool isStruct = member->type->kind == ValueType::Kind::Struct;
            Value value = ReadValue(json, *member->type, isStruct ? member->Read(self) : Value());
            member->Write(self, value);
            // Reading the number back shows whether the field could hold it: if 300 comes back as
            // 44, it was cut to eight bits. Properties are not compared.
            if (member->kind == Member::Kind::Field && value.GetKind() == Value::Kind::Int &&
                member->Read(self) != value)
                ThrowWithLine(json, value.ToText() + " is out of range");
        } catch (const std::exception& failure) {
            // A message that begins with its own line gets no second one.
            std::string_view problem = failure.what();
            Report(problem.starts_with("line ") ? Json() : json, problem);
        }
        // An exception from a nested value skips the pop_back calls in ReadValue, so the stack is
        // cut back here. This has to follow Report, which still needs the nested names for the
        // place.
        fields_.resize(depth);
    }
}

Value FieldReader::ReadValue(const Json& json, const ValueType& type, const Value& currentValue) {
    using Kind = ValueType::Kind;
    if (json.Is(Json::Kind::None)) {
        // "None" is a value for references and for what may be absent.
        type.write(nullptr, Value());
        return Value();
    }
    switch (type.kind) {
        case Kind::Bool:
            return json.Bool();
        case Kind::Int:
            // A list stands for a mask of layers, whichever integer member it is written for.
            return json.Is(Json::Kind::Array) ? ReadLayers(json) : json.Int();
        case Kind::Float:
            return json.Number();
        case Kind::Text:
            return json.Text();
        case Kind::Enum: {
            if (!json.Is(Json::Kind::Array)) return ReadEnumMember(json, type.type());
            int64_t flags = 0;
            // Flags are combined bit by bit: members with the numbers 1 and 4 give 5, and an empty
            // list gives 0.
            for (const Json& item : json.Items()) flags |= ReadEnumMember(item, type.type());
            return flags;
        }
        case Kind::Struct:
            // An item of a list or map has no current value, so it starts from a newly made one.
            // If the type cannot make one, ReadStruct throws.
            return ReadStruct(json, type.type(), currentValue.IsNone() && type.make ? type.make() : currentValue);
        case Kind::Object:
            if (!findObject) ThrowWithLine(json, "no object can be referred to here");
            if (!json.Is(Json::Kind::Text)) json.ThrowWrongKind("the path of an object", ", such as \"Frame/Ok\"");
            return findObject(json.Text(), type.type());
        case Kind::Record:
            // Text is the path of a file that holds the record; anything else is the record
            // itself, written in place.
            return json.Is(Json::Kind::Text) ? LoadRecord(json, type.type()) : ReadRecord(json, type);
        case Kind::List: {
            auto list = New<ValueList>();
            for (const Json& item : json.Items()) {
                // The size before the push is the index of the item, counted from 0.
                fields_.push_back("[" + std::to_string(list->items.size()) + "]");
                list->items.push_back(ReadValue(item, type.element()));
                fields_.pop_back();
            }
            return Ptr<Record>(list);
        }
        case Kind::Map: {
            auto map = New<ValueMap>();
            for (const auto& [name, item] : json.Members()) {
                // JSON has only text as names, so the keys of maps with integer or enum keys are
                // converted first.
                Value key = name;
                if (type.key().kind == Kind::Int)
                    key = Parse<int64_t>(name);
                else if (type.key().kind == Kind::Enum)
                    key = ReadEnumMember(Json(name), type.key().type());
                fields_.push_back(name);
                map->items.emplace_back(key, ReadValue(item, type.element()));
                fields_.pop_back();
            }
            return Ptr<Record>(map);
        }
        case Kind::Any:
            if (json.Is(Json::Kind::Bool)) return json.Bool();
            if (json.Is(Json::Kind::Text)) return json.Text();
            // A whole number stays an integer here instead of becoming a float.
            return json.Is(Json::Kind::Int) ? Value(json.Int()) : Value(json.Number());
        case Kind::Class:
            if (const TypeInfo* found = Runtime::Current().Types().Find(json.Text())) return found;
            ThrowWithLine(json, "there is no class " + json.Text());
        case Kind::Callback:
            break;
    }
    ThrowWithLine(json, "a file cannot set this");
}

// Accepts an object with named members or a list of values by position, and for colours also text.
// Members that are not mentioned keep what `value` holds.
Value FieldReader::ReadStruct(const Json& json, const TypeInfo& type, Value value) {
    if (value.IsNone()) ThrowWithLine(json, "a " + ShortName(type) + " cannot be made");
    if (&type == &TypeOf<Color>() && json.Is(Json::Kind::Text)) {
        if (auto color = ParseHashHexColor(json.Text())) return ToValue(*color);
        ThrowWithLine(json, '"' + json.Text() + "\" where a colour should be" + colorExample);
    }
    // Points into `value` itself, so whatever is written through it is in the value that is
    // returned.
    void* self = TypeInfo::SelfAddress(value, type);
    if (!json.Is(Json::Kind::Array)) {
        if (!json.Is(Json::Kind::Object)) RefuseSingleValue(json, type);
        ReadFields(json, type, self);
        return value;
    }
    const auto& items = json.Items();
    // Three numbers are Euler angles. A list of another length goes on to set the stored members
    // directly.
    if (&type == &TypeOf<Quat>() && items.size() == 3)
        return ToValue(FromEuler({static_cast<float>(items[0].Number()), static_cast<float>(items[1].Number()),
                                  static_cast<float>(items[2].Number())}));
    auto members = StoredMembers(type);
    if (items.size() > members.size())
        ThrowWithLine(json, Format("this has {0} values, but can have {1} at most", items.size(), members.size()));
    // A shorter list is allowed and sets only the first members.
    for (size_t i = 0; i < items.size(); ++i) members[i]->Write(self, ReadValue(items[i], *members[i]->type));
    return value;
}

Value FieldReader::LoadRecord(const Json& path, const TypeInfo& kind) {
    // Set before loading, so that a problem with the file is reported at the field that names it.
    source_.positionInFile = DescribePlace(path);
    // Curves and gradients are wrapped in assets of their own when they are in files, so the field
    // gets what the asset holds, shared by all who load it. If loading fails, the field gets none.
    if (&kind == &TypeOf<Curve>()) {
        auto asset = source_.LoadOrReport<CurveAsset>(path.Text());
        return asset ? ToValue(asset->GetCurve()) : Value();
    }
    if (&kind == &TypeOf<Gradient>()) {
        auto asset = source_.LoadOrReport<GradientAsset>(path.Text());
        return asset ? ToValue(asset->GetGradient()) : Value();
    }
    if (!kind.Is(TypeOf<Asset>()))
        ThrowWithLine(path, "a path can't stand here; write the " + ShortName(kind) + " itself, between { and }");
    return ToValue(source_.LoadOfKindOrReport(path.Text(), kind));
}

// Builds a new record instead of changing the current one, so members that are left out have the
// values that a new record starts with, unlike those of a structure.
Value FieldReader::ReadRecord(const Json& json, const ValueType& type) {
    const TypeInfo& kind = type.type();
    if (&kind == &TypeOf<Curve>()) return ToValue(ReadCurve(json));
    if (&kind == &TypeOf<Gradient>()) return ToValue(ReadGradient(json));
    if (kind.Is(TypeOf<Asset>())) ThrowWithLine(json, "this must be the path of a " + ShortName(kind) + ", in quotes");

    // A record of a derived class names that class in its member "class".
    const TypeInfo* recordType = &kind;
    Value record;
    if (const Json* name = json.Find("class")) {
        recordType = Runtime::Current().Types().Find(name->Text());
        if (!recordType || !recordType->Is(kind))
            ThrowWithLine(*name, "there is no " + ShortName(kind) + " called " + name->Text());
        if (recordType->Constructor()) record = TypeInfo::Call(*recordType->Constructor(), nullptr, {});
    } else if (type.make) {
        record = type.make();
    }
    // Without a usable "class" the author has to name a derived one; the next check is for a named
    // class that has no constructor.
    if (record.IsNone() && recordType == &kind)
        ThrowWithLine(json, "\"class\" must name the kind of " + ShortName(kind));
    if (record.IsNone()) ThrowWithLine(json, "a " + ShortName(*recordType) + " cannot be made");
    // "class" has been dealt with above and would otherwise be looked up as a member.
    ReadFields(json, *recordType, TypeInfo::SelfAddress(record, *recordType), {"class"});
    return record;
}

Ptr<Curve> ReadCurve(const Json& json) {
    const Json& keys = json.Is(Json::Kind::Object) ? json.At("keys") : json;
    std::vector<CurveKey> curveKeys;
    std::vector<bool> smooth;
    for (const Json& key : keys.Items()) {
        const auto& items = key.Items();
        if (items.size() < 2 || items.size() > 4)
            ThrowWithLine(
                key, Format("a key must be [time, value], or have one or two slopes, too, but this has {0} numbers",
                            items.size()));
        auto number = [&](size_t index) { return static_cast<float>(items[index].Number()); };
        CurveKey result{number(0), number(1)};
        if (items.size() > 2) {
            result.inTangent = number(2);
            // With three numbers this is index 2 again, so [0, 1, 5] has slope 5 on both sides;
            // [0, 1, 5, -5] has 5 before and -5 after.
            result.outTangent = number(items.size() - 1);
        }
        // Equal times pass, so two keys can make a step.
        if (!curveKeys.empty() && result.time < curveKeys.back().time)
            ThrowWithLine(key, "the keys are not in order of time");
        curveKeys.push_back(result);
        smooth.push_back(items.size() == 2);
    }
    auto curve = New<Curve>(std::move(curveKeys));
    for (size_t i = 0; i < smooth.size(); ++i) {
        // Only keys written without slopes are smoothed, after the curve has received all its
        // keys.
        if (smooth[i]) curve->SmoothTangents(i, 0);
    }
    curve->SetLoops(json.Bool("loops", false));
    return curve;
}

Ptr<Gradient> ReadGradient(const Json& json) {
    std::vector<GradientKey> keys;
    // The reader keeps a reference to its source, so this must outlive it. It can be empty, as a
    // colour needs no other file.
    AssetSource nothing;
    FieldReader colors(nothing);
    for (const Json& key : json.Items()) {
        if (key.Items().size() != 2)
            ThrowWithLine(key, "a key must be a time and a colour, such as [0.5, \"#FF8000\"]");
        Value color = colors.ReadValue(key.Items()[1], ValueTypeOf<Color>());
        keys.push_back({static_cast<float>(key.Items()[0].Number()), FromValue<Color>(color)});
    }
    return New<Gradient>(std::move(keys));
}

}  // namespace engine
