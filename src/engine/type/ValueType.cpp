/*
 * Holds the parts of the conversions between Value and C++ types that do not depend on a template
 * argument, so the templates of `Convert` call in here with a TypeInfo or ValueType instead. One
 * group checks a value and returns a number, pointer or address, or throws TypeMismatch. A second
 * group walks lists, maps and script tables of any origin through one callback. The copying pair,
 * RemapMembers and CopyRecordOrNull, call each other through the `remap` functions of the field
 * types and share one RefMap.
 */
#include "engine/type/ValueType.h"

#include "engine/object/Object.h"
#include "engine/type/Type.h"

namespace engine {

// --- Helpers of the conversions

namespace detail {

void ThrowMismatch(const char* expected, const Value& value) {
    throw TypeMismatch(std::string("expected ") + expected + ", got " + value.KindName());
}

void ThrowMismatch(const TypeInfo& expected, const Value& value) { ThrowMismatch(expected.Name().c_str(), value); }

// A value of kind Object that ends up here refers to an object that is gone, so it gets the error
// for destroyed objects; none and other kinds count as a mismatch.
void ThrowMissing(const TypeInfo& expected, const Value& value) {
    if (value.GetKind() == Value::Kind::Object) ThrowDestroyed();
    ThrowMismatch(expected, value);
}

void ThrowEmptyPtr() { throw TypeMismatch("used a record that is not there"); }

// Whether each member of the enumeration is a single bit, and the number consists of such bits. An enumeration of only
// 1 and 2 doesn't count as bits.
static bool IsFlagCombination(const TypeInfo& type, int64_t number) {
    int64_t all = 0;
    for (const auto& [name, bit] : type.EnumNames()) {
        // Clearing the lowest set bit leaves 0 only for a single bit or for 0 itself: 4 & 3 is 0,
        // but 6 & 5 is 4, so a member 6 ends the check.
        if (bit & (bit - 1)) return false;
        all |= bit;
    }
    // With members 1, 2 and 4, `all` is 7: 5 passes, since 5 & ~7 is 0, while 8 is refused.
    return all > 3 && (number & ~all) == 0;
}

int64_t CheckedEnumNumber(const Value& value, const TypeInfo& type) {
    // Fractions are cut before the check, so 2.7 is looked up as 2.
    int64_t number = value.ToInt();
    // The tests run from cheap to costly. An enumeration without any described names takes every
    // number, as there is nothing to check against.
    if (number != 0 && !type.EnumNames().empty() && !type.AcceptsUnnamedNumbers() && type.NameOf(number).empty() &&
        !IsFlagCombination(type, number))
        throw TypeMismatch(type.Name() + " has no " + std::to_string(number));
    return number;
}

Object* ObjectOrNull(const Value& value, const TypeInfo& (*typeForError)()) {
    if (value.GetKind() == Value::Kind::None) return nullptr;
    if (value.GetKind() == Value::Kind::Object) return value.ObjectRef().Get();
    // A record can stand in for the object it belongs to. One without a root object, or an empty
    // record pointer, is a mismatch and not null.
    Object* object =
        value.GetKind() == Value::Kind::Record && value.RecordPtr() ? value.RecordPtr()->RootObject() : nullptr;
    if (!object) ThrowMismatch(typeForError(), value);
    return object;
}

Record* RecordOrNull(const Value& value, const TypeInfo& (*typeForError)()) {
    if (value.GetKind() == Value::Kind::None) return nullptr;
    // A text is refused here although Value keeps it in a record, because its kind is Text.
    if (value.GetKind() != Value::Kind::Record) ThrowMismatch(typeForError(), value);
    return value.RecordPtr().Get();
}

Ptr<Record> MakeRecordOrNull(const TypeInfo& type) { return type.makeRecord ? type.makeRecord() : nullptr; }

// The address points into `value` itself or into what it refers to, so it must not be used after
// the value has gone.
const void* RequireStructAddress(const Value& value, const TypeInfo& type) {
    if (value.GetKind() == Value::Kind::Struct && value.Struct().type->Is(type)) return value.Struct().bytes.data();
    if (value.GetKind() == Value::Kind::Record) {
        // A reference is judged by the type it refers to, never by its own class; if that type
        // doesn't fit, the record branch below is not tried.
        if (auto reference = value.RecordPtr().As<PartReference>(); reference.Stored()) {
            if (reference->Type().kind == ValueType::Kind::Struct && reference->Type().type().Is(type))
                return reference->Address();
        } else if (value.RecordPtr().Stored() && value.RecordPtr()->RuntimeType() &&
                   value.RecordPtr()->RuntimeType()->Is(type)) {
            // The cast to void gives the start of the whole object, which need not be where its
            // Record base lies.
            return dynamic_cast<const void*>(value.RecordPtr().Get());
        }
    }
    ThrowMismatch(type, value);
}

void* FindReferencedPart(const Value& value, const ValueType& type, bool onlyWritable) {
    if (value.GetKind() != Value::Kind::Record) return nullptr;
    auto* reference = dynamic_cast<const PartReference*>(value.RecordPtr().Get());
    // Types are compared by address. That works because ValueTypeOf keeps a single static
    // description for each C++ type.
    if (!reference || &reference->Type() != &type || (onlyWritable && reference->IsReadOnly())) return nullptr;
    return reference->Address();
}

// The value must be of kind Record, which callers check first, since RecordPtr may not be called
// for other kinds. When a pair throws, members written before it keep their new values, so callers
// fill a temporary.
bool FillStruct(void* address, const TypeInfo& type, const Value& value) {
    auto* source = dynamic_cast<const ValueSource*>(value.RecordPtr().Get());
    if (!source) return false;
    source->ForEachPair([&](const Value& key, const Value& item) {
        // Keys that aren't texts, such as the index of an array item, fail like an unknown name.
        const Member* member = key.GetKind() == Value::Kind::Text ? type.Find(key.Text()) : nullptr;
        if (!member || member->kind != Member::Kind::Field)
            throw TypeMismatch(type.Name() + " has no member " + key.ToText());
        member->Write(address, item);
    });
    return true;
}

// Works on the copy in place. Fields whose type has no `remap` hold nothing that could lead back
// to the source and are skipped.
void RemapMembers(const TypeInfo& type, void* self, RefMap& copies) {
    if (type.Base()) RemapMembers(*type.Base(), self, copies);
    for (const auto& member : type.Members()) {
        if (member->kind == Member::Kind::Field && member->type->remap)
            member->type->remap(member->Address(self), copies);
    }
}

// Null tells the caller to keep its pointer, so that the record goes on being shared.
Ptr<Record> CopyRecordOrNull(const Record* record, RefMap& copies) {
    if (!record || !record->RuntimeType() || !record->RuntimeType()->copyRecord) return nullptr;
    auto [entry, isNew] = copies.records.try_emplace(record);
    // Two fields that shared a record share its copy afterwards. This also ends cycles: if A leads
    // to B and B back to A, B's field gets the copy of A already entered.
    if (!isNew) return entry->second;
    // The copy is entered before its members are remapped, since they may lead back to the record.
    Ptr<Record> copy = entry->second = record->RuntimeType()->copyRecord(*record);
    RemapMembers(*record->RuntimeType(), copy.Get(), copies);
    // The local pointer is used from here on, as nested copies may have grown the map and made
    // `entry` invalid.
    return copy;
}

void ForEachItem(const Value& value, const std::function<void(const Value&)>& each) {
    if (value.GetKind() == Value::Kind::None) return;
    if (value.GetKind() == Value::Kind::Record) {
        if (auto list = value.RecordPtr().As<ValueList>(); list.Stored()) {
            for (const Value& item : list->items) each(item);
            return;
        }
        if (auto source = value.RecordPtr().As<ValueSource>(); source.Stored()) return source->ForEachArrayItem(each);
        if (auto reference = value.RecordPtr().As<PartReference>();
            reference.Stored() && reference->Type().kind == ValueType::Kind::List) {
            const ValueType& type = reference->Type();
            // Size and address are asked for anew in each round, so a callback that shortens the
            // list ends the loop early instead of reading past the end.
            for (size_t i = 0; i < type.size(reference->Address()); ++i)
                each(type.element().read(type.at(reference->Address(), static_cast<int64_t>(i))));
            return;
        }
    }
    // Also reached by records that are no sequence, such as a ValueMap or a reference to a map.
    ThrowMismatch("list", value);
}

void ForEachPair(const Value& value, const std::function<void(const Value&, const Value&)>& each) {
    if (value.GetKind() == Value::Kind::None) return;
    if (value.GetKind() == Value::Kind::Record) {
        if (auto map = value.RecordPtr().As<ValueMap>(); map.Stored()) {
            // Duplicate keys are all passed on, in order. A caller that assigns by key, as `Fill`
            // does for maps, keeps the last: a = 1, then a = 2 gives 2.
            for (const auto& [key, item] : map->items) each(key, item);
            return;
        }
        if (auto source = value.RecordPtr().As<ValueSource>(); source.Stored()) return source->ForEachPair(each);
        if (auto reference = value.RecordPtr().As<PartReference>();
            reference.Stored() && reference->Type().kind == ValueType::Kind::Map) {
            const ValueType& type = reference->Type();
            // The keys are collected before the first call, so entries that the callback adds
            // don't disturb the walk and aren't visited.
            for (const Value& key : type.keys(reference->Address()))
                each(key, type.element().read(type.at(reference->Address(), key)));
            return;
        }
    }
    ThrowMismatch("map", value);
}

}  // namespace detail

// --- Compiled once, for all source files

template const ValueType& ValueTypeOf<bool>();
// These lines match the `extern template` declarations in the header, which keep other source
// files from instantiating the functions implicitly. A type added there needs its line here, or
// linking can fail.
template const ValueType& ValueTypeOf<int32_t>();
template const ValueType& ValueTypeOf<uint32_t>();
template const ValueType& ValueTypeOf<int64_t>();
template const ValueType& ValueTypeOf<uint64_t>();
template const ValueType& ValueTypeOf<float>();
template const ValueType& ValueTypeOf<double>();
template const ValueType& ValueTypeOf<std::string>();
template const ValueType& ValueTypeOf<std::string_view>();
template const ValueType& ValueTypeOf<Value>();
template const ValueType& ValueTypeOf<const TypeInfo*>();
template const ValueType& ValueTypeOf<std::vector<int32_t>>();
template const ValueType& ValueTypeOf<std::vector<std::string>>();

}  // namespace engine
