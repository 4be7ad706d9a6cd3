// A value of any kind, as it is passed between code, scripts, content files and calls by name. Numbers, short vectors
// and references need no allocation.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <string>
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
    struct SmallStruct {
        const TypeInfo* type;
        alignas(8) std::array<std::byte, 16> bytes;
        bool operator==(const SmallStruct&) const = default;
    };

    Value() : kind_(Kind::None) {}
    Value(bool value) : kind_(Kind::Bool) { data_.boolean = value; }
    Value(int32_t value) : kind_(Kind::Int) { data_.whole = value; }
    Value(int64_t value) : kind_(Kind::Int) { data_.whole = value; }
    Value(double value) : kind_(Kind::Number) { data_.number = value; }
    Value(std::string value);
    Value(const char* value) : Value(std::string(value)) {}
    Value(Ref<Object> value) : kind_(Kind::Object) { data_.object = value; }
    Value(Ptr<Record> value) : kind_(Kind::Record) { new (&data_.record) Ptr<Record>(std::move(value)); }
    Value(const SmallStruct& value) : kind_(Kind::Struct) { data_.small = value; }
    Value(const TypeInfo* value) : kind_(Kind::Class) { data_.type = value; }

    Value(const Value& other) : kind_(other.kind_) {
        if (HoldsCountedReference()) {
            new (&data_.record) Ptr<Record>(other.data_.record);
        } else {
            CopyBytes(other);
        }
    }
    Value(Value&& other) noexcept : kind_(other.kind_) {
        CopyBytes(other);
        other.kind_ = Kind::None;
    }
    Value& operator=(Value other) noexcept {
        if (HoldsCountedReference()) data_.record.~Ptr();
        kind_ = other.kind_;
        CopyBytes(other);
        other.kind_ = Kind::None;
        return *this;
    }
    ~Value() {
        if (HoldsCountedReference()) data_.record.~Ptr();
    }

    Kind GetKind() const { return kind_; }
    // Also true for an object that is gone and for a released record.
    bool IsNone() const {
        if (kind_ == Kind::Object) return !data_.object.Alive();
        return kind_ == Kind::Record ? !data_.record : kind_ == Kind::None;
    }
    // Whether the value counts as true in a script's condition: all but none and false do.
    bool IsTruthy() const { return kind_ == Kind::Bool ? data_.boolean : !IsNone(); }
    bool IsNumber() const { return kind_ == Kind::Int || kind_ == Kind::Number; }

    // The content. Each function may only be called for its own kind.
    bool Bool() const { return data_.boolean; }
    int64_t Int() const { return data_.whole; }
    double Number() const { return data_.number; }
    const std::string& Text() const;
    const Ref<Object>& ObjectRef() const { return data_.object; }
    const Ptr<Record>& RecordPtr() const { return data_.record; }
    const SmallStruct& Struct() const { return data_.small; }
    const TypeInfo* Class() const { return data_.type; }

    // Convert any number. ToInt cuts fractions and stops at the limits. Other kinds throw TypeMismatch.
    int64_t ToInt() const;
    double ToNumber() const;

    // Returns the value as logs and formatted texts show it.
    std::string ToText() const;
    // Returns the name of the value's kind or class, such as "number", "text" or "QEND.ActorObj", for messages about a
    // wrong kind.
    std::string KindName() const;

    bool operator==(const Value& other) const;

private:
    // Whether the value holds a counted reference. A text is kept in a record, so that only these two kinds need care
    // when values are copied.
    bool HoldsCountedReference() const { return kind_ == Kind::Record || kind_ == Kind::Text; }
    void CopyBytes(const Value& other) {
        std::memcpy(static_cast<void*>(&data_), static_cast<const void*>(&other.data_), sizeof(data_));
    }

    union Data {
        Data() {}
        ~Data() {}
        bool boolean;
        int64_t whole;
        double number;
        Ref<Object> object;
        Ptr<Record> record;
        SmallStruct small;
        const TypeInfo* type;
    };

    Data data_;
    Kind kind_;
};

// A reference to a list, a map or a part of a record that lives inside another object or record. Reading and writing
// through it reaches the original. A record that owns the original is kept alive, an object isn't.
class PartReference : public Record {
public:
    PartReference(Value owner, void* address, const ValueType& type)
        : owner_(std::move(owner)), address_(address), type_(&type) {}

    // Throws ObjectDestroyed when the owner is gone.
    virtual void* Address() const;
    const ValueType& Type() const { return *type_; }
    // Whether the original may only be read.
    bool IsReadOnly() const { return isReadOnly_; }

protected:
    Value owner_;
    void* address_;
    const ValueType* type_;
    bool isReadOnly_ = false;
};

// A sequence or map whose values are kept elsewhere and read one by one, such as a table of the running scripts.
class ValueSource : public Record {
public:
    virtual void ForEachArrayItem(const std::function<void(const Value& item)>& each) const = 0;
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
    virtual std::vector<Value> CallForAllResults(const Value* arguments, size_t count) = 0;
    // Whether its scripts have been disposed of, so that no call can reach it any more.
    virtual bool HaveScriptsEnded() const { return false; }
};

}  // namespace engine
