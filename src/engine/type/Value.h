// One value of any kind that crosses between code, scripts, content files and calls by name. Numbers, short vectors and
// references travel without allocation.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Record.h"
#include "engine/object/Ref.h"

namespace engine {

class Object;
class TypeInfo;
struct ValueType;

class Value {
public:
    enum class Kind : uint8_t { None, Bool, Int, Number, Text, Object, Record, Struct, Class };

    // A described plain value of at most 16 bytes: a vector, a rotation, a colour.
    struct Small {
        const TypeInfo* type;
        alignas(8) std::array<std::byte, 16> bytes;
        bool operator==(const Small&) const = default;
    };

    Value() = default;
    Value(bool value) : data_(value) {}
    Value(int32_t value) : data_(int64_t{value}) {}
    Value(int64_t value) : data_(value) {}
    Value(double value) : data_(value) {}
    Value(std::string value) : data_(std::move(value)) {}
    Value(const char* value) : data_(std::string(value)) {}
    Value(Ref<Object> value) : data_(value) {}
    Value(Ptr<Record> value) : data_(std::move(value)) {}
    Value(const Small& value) : data_(value) {}
    Value(const TypeInfo* value) : data_(value) {}

    Kind GetKind() const { return static_cast<Kind>(data_.index()); }
    // None, an object that is gone and a released record all read as none.
    bool IsNone() const;
    bool IsNumber() const { return GetKind() == Kind::Int || GetKind() == Kind::Number; }

    // The parts themselves; each may be asked only for its own kind.
    bool Bool() const { return *std::get_if<bool>(&data_); }
    int64_t Int() const { return *std::get_if<int64_t>(&data_); }
    double Number() const { return *std::get_if<double>(&data_); }
    const std::string& Text() const { return *std::get_if<std::string>(&data_); }
    const Ref<Object>& ObjectRef() const { return *std::get_if<Ref<Object>>(&data_); }
    const Ptr<Record>& RecordPtr() const { return *std::get_if<Ptr<Record>>(&data_); }
    const Small& Struct() const { return *std::get_if<Small>(&data_); }
    const TypeInfo* Class() const { return *std::get_if<const TypeInfo*>(&data_); }

    // Any number as this kind: whole numbers cut fractions and stop at the limits. Other kinds fail with TypeMismatch.
    int64_t ToInt() const;
    double ToNumber() const;

    // What logs and formatted texts show.
    std::string ToText() const;
    // "number", "text", "QEND.ActorObj": for messages about a wrong kind.
    std::string KindName() const;

    bool operator==(const Value& other) const = default;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, Ref<Object>, Ptr<Record>, Small, const TypeInfo*>
        data_;
};

// A value that lives inside something else and is passed by reference: a list, a map or a part of a record. Reading and
// writing through it reaches the original; the owner is kept (a record) or asked first (an object).
class Place : public Record {
public:
    Place(Value owner, void* address, const ValueType& type)
        : owner_(std::move(owner)), address_(address), type_(&type) {}

    // Throws ObjectDestroyed when the owner is gone.
    virtual void* Address() const;
    const ValueType& Type() const { return *type_; }
    // Whether others may only read it.
    bool Constant() const { return constant_; }

protected:
    Value owner_;
    void* address_;
    const ValueType* type_;
    bool constant_ = false;
};

// Values that somebody else keeps, read one by one: a table of the running scripts.
class ValueSource : public Record {
public:
    virtual void ForEachItem(const std::function<void(const Value& item)>& each) const = 0;
    virtual void ForEachPair(const std::function<void(const Value& key, const Value& item)>& each) const = 0;
};

// A sequence of values made by a caller who has no typed list at hand, such as a content file.
class ValueList : public Record {
public:
    std::vector<Value> items;
};

class ValueMap : public Record {
public:
    std::vector<std::pair<Value, Value>> items;  // in the order of the source
};

// A function of the running scripts as a native callback. The same function always gives the same record, so equality
// of callbacks is equality of pointers.
class ScriptFunction : public Record {
public:
    // Calls the function and gives its first result. Throws ScriptError, or ObjectDestroyed when the script environment
    // has been disposed of or the script met a dead object.
    virtual Value Call(const Value* arguments, size_t count) = 0;
    virtual std::vector<Value> CallAll(const Value* arguments, size_t count) = 0;
};

}  // namespace engine
