/*
 * Holds the parts of a script value that depend on its kind: making text, comparing, converting to
 * numbers and text, and naming the kind for messages. Nearly all of it branches on the kind first,
 * since that decides which part of `data_` may be read. Text shares the storage of records, so a
 * string is reached through a record pointer. Conversions between the two number kinds succeed,
 * while other kinds end in `detail::ThrowMismatch`.
 */
#include "engine/type/Value.h"

#include <cmath>
#include <limits>

#include "engine/object/Object.h"
#include "engine/text/Numbers.h"
#include "engine/type/Type.h"

namespace engine {
namespace {

struct TextRecord : Record {
    explicit TextRecord(std::string text) : text(std::move(text)) {}
    std::string text;
};

}  // namespace

Value::Value(std::string value) : kind_(Kind::Text) {
    new (&data_.record) Ptr<Record>(new TextRecord(std::move(value)));
}

// The cast is unchecked, so callers have to make sure that the kind is Text first.
const std::string& Value::Text() const { return static_cast<const TextRecord*>(data_.record.Get())->text; }

// Kinds have to match before contents count: Int 1 and Number 1.0 are unequal, and a NaN differs
// even from itself.
bool Value::operator==(const Value& other) const {
    if (kind_ != other.kind_) return false;
    switch (kind_) {
        case Kind::None:
            return true;
        case Kind::Bool:
            return Bool() == other.Bool();
        case Kind::Int:
            return Int() == other.Int();
        case Kind::Number:
            return Number() == other.Number();
        case Kind::Text:
            return Text() == other.Text();
        case Kind::Object:
            return ObjectRef() == other.ObjectRef();
        case Kind::Record:
            return RecordPtr() == other.RecordPtr();
        case Kind::Struct:
            return Struct() == other.Struct();
        case Kind::Class:
            return Class() == other.Class();
    }
    return false;
}

int64_t Value::ToInt() const {
    if (GetKind() == Kind::Int) return Int();
    if (GetKind() != Kind::Number) detail::ThrowMismatch("number", *this);
    double number = Number();
    if (std::isnan(number)) return 0;
    // The limit is 2^63, one above the largest int64_t, which a double can't hold exactly. Casting
    // a number outside the range would be undefined, so it is clamped first; within it, the cast
    // drops the fraction: -2.7 gives -2.
    if (number >= 9223372036854775808.0) return std::numeric_limits<int64_t>::max();
    if (number < -9223372036854775808.0) return std::numeric_limits<int64_t>::min();
    return static_cast<int64_t>(number);
}

// Integers beyond 2^53 may be rounded: 9007199254740993 becomes 9007199254740992.
double Value::ToNumber() const {
    if (GetKind() == Kind::Number) return Number();
    if (GetKind() != Kind::Int) detail::ThrowMismatch("number", *this);
    return static_cast<double>(Int());
}

std::string Value::ToText() const {
    switch (GetKind()) {
        case Kind::None:
            return {};
        case Kind::Bool:
            return Bool() ? "True" : "False";
        case Kind::Int:
            return std::to_string(Int());
        case Kind::Number:
            return engine::ToText(Number());
        case Kind::Text:
            return Text();
        default:
            // Without the test, an empty reference would read "none" instead of giving empty text
            // like `Kind::None`.
            return IsNone() ? std::string() : KindName();
    }
}

std::string Value::KindName() const {
    switch (GetKind()) {
        case Kind::None:
            return "none";
        case Kind::Bool:
            return "bool";
        case Kind::Int:
        case Kind::Number:
            return "number";
        case Kind::Text:
            return "text";
        case Kind::Object:
            return ObjectRef() ? ObjectRef()->GetType().Name() : "destroyed object";
        case Kind::Record: {
            if (!RecordPtr().Stored()) return "none";
            // The first match wins, so the order matters: a reference is named after the part it
            // refers to, and a `ValueList` is tested before `ValueSource`.
            if (auto reference = RecordPtr().As<PartReference>(); reference.Stored()) {
                if (reference->Type().kind == ValueType::Kind::List) return "list";
                if (reference->Type().kind == ValueType::Kind::Map) return "map";
                return reference->Type().type ? reference->Type().type().Name() : "value";
            }
            if (RecordPtr().As<ScriptFunction>().Stored()) return "function";
            if (RecordPtr().As<ValueList>().Stored()) return "list";
            if (RecordPtr().As<ValueSource>().Stored()) return "table";
            return RecordPtr()->RuntimeType() ? RecordPtr()->RuntimeType()->Name() : "record";
        }
        case Kind::Struct:
            return Struct().type->Name();
        case Kind::Class:
            return "class " + Class()->Name();
    }
    return {};
}

void* PartReference::Address() const {
    // Checked at each call, because the owner may be destroyed while this reference lives on.
    if (owner_.GetKind() == Value::Kind::Object && !owner_.ObjectRef()) throw ObjectDestroyed();
    return address_;
}

}  // namespace engine
