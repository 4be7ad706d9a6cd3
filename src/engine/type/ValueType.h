// Describes, at run time, the C++ type of a field, a list's element or an argument, and converts between such types and
// Value. `Convert<T>` is the one place that tells how a type is converted.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstring>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/type/Value.h"

namespace engine {

// Leads from the objects of a copied tree, and from the records that belong to them alone, to their copies.
struct RefMap {
    Object* Find(const Object* original) const {
        auto found = objects.find(original);
        return found == objects.end() ? nullptr : found->second;
    }
    std::unordered_map<const Object*, Object*> objects;
    std::unordered_map<const Record*, Ptr<Record>> records;
};

class Asset;
class Curve;
class Gradient;
class Request;

struct ValueType {
    enum class Kind : uint8_t { Bool, Int, Float, Text, Enum, Struct, Object, Record, List, Map, Callback, Any, Class };

    Kind kind;
    // The class of an enumeration, plain value, object or record; null for the other kinds.
    const TypeInfo& (*type)() = nullptr;
    // The type of a list's elements or a map's values, and of a map's keys.
    const ValueType& (*element)() = nullptr;
    const ValueType& (*key)() = nullptr;
    // For callbacks: the types of the arguments, with null behind the last one, and the type of the result, null
    // without one.
    const ValueType& (*const* takes)() = nullptr;
    const ValueType& (*result)() = nullptr;

    Value (*read)(const void* address) = nullptr;
    // Writes a value to `address`. Throws TypeMismatch when the value does not fit. With a null address, it only checks
    // that.
    void (*write)(void* address, const Value& value) = nullptr;
    void (*copy)(void* to, const void* from) = nullptr;
    // Makes a copied value independent of its source: references to copied objects lead to the copies, and records are
    // copied, too, except shared ones such as assets and curves. Null when the type holds neither.
    void (*remap)(void* address, RefMap& copies) = nullptr;
    // Creates an empty plain value or record, for callers that fill in one member after another; null when that isn't
    // possible.
    Value (*make)() = nullptr;

    // For lists and maps. `at` returns null for a missing index (from 0) or key; `put` inserts or replaces a map's
    // value, sets a list's item or appends at its end; `remove` does nothing when the item is missing.
    size_t (*size)(const void* address) = nullptr;
    void* (*at)(void* address, const Value& key) = nullptr;
    void (*put)(void* address, const Value& key, const Value& value) = nullptr;
    void (*remove)(void* address, const Value& key) = nullptr;
    void (*clear)(void* address) = nullptr;
    // The keys of a map in its own order.
    std::vector<Value> (*keys)(const void* address) = nullptr;

    // Whether scripts get a reference to the original and not a copy: so it is for lists, maps and larger plain values.
    bool inPlace = false;
    // For optional values: the type of the value inside, and its address, null while there is none.
    const ValueType& (*innerType)() = nullptr;
    void* (*innerAddress)(void* address) = nullptr;
};

template <class T>
const TypeInfo& TypeOf();
template <class T>
const ValueType& ValueTypeOf();
template <class T>
struct Convert;

// Convert a Value to T, and T to a Value. FromValue throws TypeMismatch when the value does not fit.
template <class T>
auto FromValue(const Value& value) {
    return Convert<std::remove_cvref_t<T>>::From(value);
}
template <class T>
Value ToValue(const T& value) {
    return Convert<T>::To(value);
}
inline Value ToValue(const char* value) { return Value(value); }

namespace detail {

[[noreturn]] void ThrowMismatch(const char* expected, const Value& value);
[[noreturn]] void ThrowMismatch(const TypeInfo& expected, const Value& value);
// For a function that needs an object or record: throws ObjectDestroyed when it got one that is gone, TypeMismatch when
// it got none.
[[noreturn]] void ThrowMissing(const TypeInfo& expected, const Value& value);
// The number in `value`. Throws TypeMismatch unless it is 0 (a field that nobody has set), a member's, several flags
// together, or the enumeration takes any number.
int64_t CheckedEnumNumber(const Value& value, const TypeInfo& type);
// Return the object or record that a value refers to, or null when it is none or gone. Throw TypeMismatch for a value
// of another kind; the class isn't checked.
Object* ObjectOrNull(const Value& value, const TypeInfo& (*typeForError)());
Record* RecordOrNull(const Value& value, const TypeInfo& (*typeForError)());
// Creates a record of a described class; null when the class is abstract or its constructor needs arguments.
Ptr<Record> MakeRecordOrNull(const TypeInfo& type);
// Returns the address of the plain value of this type that `value` holds or refers to. Throws TypeMismatch when there
// is none.
const void* RequireStructAddress(const Value& value, const TypeInfo& type);
// Returns the address of the list, map or part of a record to which `value` refers, if it is exactly of this type and,
// for `onlyWritable`, may be written; else null.
void* FindReferencedPart(const Value& value, const ValueType& type, bool onlyWritable = false);
// Sets the members that a script's table names. Returns false when `value` is no table. Throws TypeMismatch when a
// member doesn't exist or gets a value of the wrong type.
bool FillStruct(void* address, const TypeInfo& type, const Value& value);

template <class T>
concept ObjectClass = std::derived_from<T, Object>;
template <class T>
concept RecordClass = std::derived_from<T, Record>;
// Records that an object and its copies share.
template <class T>
concept SharedByCopies =
    std::is_base_of_v<Asset, T> || std::is_base_of_v<Request, T> || std::same_as<T, Curve> || std::same_as<T, Gradient>;

// Makes the members of a copy independent of its source, as ValueType::remap does.
void RemapMembers(const TypeInfo& type, void* self, RefMap& copies);
// Returns the copy of a record for a copied tree; each record is copied only once. Null for records that copies go on
// sharing.
Ptr<Record> CopyRecordOrNull(const Record* record, RefMap& copies);

// Storage for a container or a larger plain value that a function returned.
template <class T>
class OwnedValue : public PartReference {
public:
    explicit OwnedValue(T value) : PartReference(Value(), &stored_, ValueTypeOf<T>()), stored_(std::move(value)) {}

private:
    T stored_;
};

}  // namespace detail

template <class T>
Ptr<Record> WrapInRecord(T value) {
    return Ptr<Record>(new detail::OwnedValue<T>(std::move(value)));
}

// Returns a type that is read and written through Convert; the specialisations below add what their kind needs. It is
// built at compile time, not while the program runs.
template <class T>
constexpr ValueType PlainValueType(ValueType::Kind kind) {
    ValueType type{kind};
    type.read = [](const void* address) { return Convert<T>::To(*static_cast<const T*>(address)); };
    type.write = [](void* address, const Value& value) {
        decltype(auto) fitting = Convert<T>::From(value);
        if (address) *static_cast<T*>(address) = std::forward<decltype(fitting)>(fitting);
    };
    type.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    return type;
}

template <>
struct Convert<bool> {
    static bool From(const Value& value) {
        if (value.GetKind() != Value::Kind::Bool) detail::ThrowMismatch("bool", value);
        return value.Bool();
    }
    static Value To(bool value) { return value; }
    static constexpr ValueType Type() { return PlainValueType<bool>(ValueType::Kind::Bool); }
};

template <std::integral T>
struct Convert<T> {
    static T From(const Value& value) {
        int64_t whole = value.GetKind() == Value::Kind::Int ? value.Int() : value.ToInt();
        // Numbers beyond the limits of T become the nearest limit. Ids of 64 bits keep their bits instead, since
        // scripts have only signed numbers; so do bytes up to 255, since some texts are kept as signed bytes.
        if constexpr (sizeof(T) == sizeof(whole))
            return static_cast<T>(whole);
        else if (std::same_as<T, int8_t> && whole > 0 && whole <= 255)
            return static_cast<T>(whole);
        else
            return static_cast<T>(
                std::clamp<int64_t>(whole, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
    static Value To(T value) { return static_cast<int64_t>(value); }
    static constexpr ValueType Type() { return PlainValueType<T>(ValueType::Kind::Int); }
};

template <std::floating_point T>
struct Convert<T> {
    static T From(const Value& value) {
        return static_cast<T>(value.GetKind() == Value::Kind::Number ? value.Number() : value.ToNumber());
    }
    static Value To(T value) { return static_cast<double>(value); }
    static constexpr ValueType Type() { return PlainValueType<T>(ValueType::Kind::Float); }
};

template <class T>
requires std::is_enum_v<T>
struct Convert<T> {
    static T From(const Value& value) { return static_cast<T>(detail::CheckedEnumNumber(value, TypeOf<T>())); }
    static Value To(T value) { return static_cast<int64_t>(value); }
    static constexpr ValueType Type() {
        ValueType type = PlainValueType<T>(ValueType::Kind::Enum);
        type.type = &TypeOf<T>;
        return type;
    }
};

template <>
struct Convert<std::string> {
    // By reference: the value outlives the call.
    static const std::string& From(const Value& value) {
        static const std::string none;
        if (value.GetKind() == Value::Kind::None) return none;
        if (value.GetKind() != Value::Kind::Text) detail::ThrowMismatch("text", value);
        return value.Text();
    }
    static Value To(const std::string& value) { return value; }
    static constexpr ValueType Type() { return PlainValueType<std::string>(ValueType::Kind::Text); }
};

template <>
struct Convert<std::string_view> {
    static std::string_view From(const Value& value) { return Convert<std::string>::From(value); }
    static Value To(std::string_view value) { return std::string(value); }
    static constexpr ValueType Type() { return PlainValueType<std::string_view>(ValueType::Kind::Text); }
};

template <>
struct Convert<Value> {
    static const Value& From(const Value& value) { return value; }
    static const Value& To(const Value& value) { return value; }
    static constexpr ValueType Type() { return PlainValueType<Value>(ValueType::Kind::Any); }
};

template <>
struct Convert<const TypeInfo*> {
    static const TypeInfo* From(const Value& value) {
        if (value.GetKind() != Value::Kind::Class) detail::ThrowMismatch("class", value);
        return value.Class();
    }
    static Value To(const TypeInfo* value) { return value; }
    static constexpr ValueType Type() { return PlainValueType<const TypeInfo*>(ValueType::Kind::Class); }
};

// References to objects: none stays none, an object of another class is a mismatch.
template <class T>
struct Convert<Ref<T>> {
    static Ref<T> From(const Value& value) { return Convert<T*>::From(value); }
    static Value To(const Ref<T>& value) { return Ref<Object>(value); }
    static constexpr ValueType Type() {
        ValueType type = PlainValueType<Ref<T>>(ValueType::Kind::Object);
        type.type = &TypeOf<T>;
        type.remap = [](void* address, RefMap& copies) {
            auto& reference = *static_cast<Ref<T>*>(address);
            if (Object* copy = copies.Find(reference.Get())) reference = static_cast<T*>(copy);
        };
        return type;
    }
};

template <class T>
struct Convert<Ptr<T>> {
    static Ptr<T> From(const Value& value) { return Ptr<T>(Convert<T*>::From(value)); }
    static Value To(const Ptr<T>& value) { return value.Stored() ? Value(Ptr<Record>(value)) : Value(); }
    static constexpr ValueType Type() {
        ValueType type = PlainValueType<Ptr<T>>(ValueType::Kind::Record);
        type.type = &TypeOf<T>;
        if constexpr (std::is_default_constructible_v<T>)
            type.make = [] { return Value(detail::MakeRecordOrNull(TypeOf<T>())); };
        if constexpr (!detail::SharedByCopies<T>) {
            type.remap = [](void* address, RefMap& copies) {
                auto& record = *static_cast<Ptr<T>*>(address);
                if (auto copy = detail::CopyRecordOrNull(record.Get(), copies); copy.Stored())
                    record = copy.template As<T>();
            };
        }
        return type;
    }
};

// Pointers and references in the arguments and results of described functions.
template <class T>
requires(detail::ObjectClass<std::remove_const_t<T>> ||
         detail::RecordClass<std::remove_const_t<T>>) struct Convert<T*> {
    using Plain = std::remove_const_t<T>;
    static T* From(const Value& value) {
        // A plain pointer is enough: the value keeps a record alive during the call.
        auto* found = [&] {
            if constexpr (detail::ObjectClass<Plain>)
                return detail::ObjectOrNull(value, &TypeOf<Plain>);
            else
                return detail::RecordOrNull(value, &TypeOf<Plain>);
        }();
        if constexpr (std::same_as<Plain, Object> || std::same_as<Plain, Record>) {
            return found;
        } else {
            Plain* special = dynamic_cast<Plain*>(found);
            if (!special && found) detail::ThrowMismatch(TypeOf<Plain>(), value);
            return special;
        }
    }
    static Value To(T* value) {
        if (!value) return Value();
        if constexpr (detail::ObjectClass<Plain>) {
            return Ref<Object>(const_cast<Plain*>(value));
        } else {
            if (!value->RuntimeType()) throw std::logic_error("a record that New did not make cannot be shared");
            return Ptr<Record>(const_cast<Plain*>(value));
        }
    }
    static constexpr ValueType Type() {
        ValueType type =
            PlainValueType<T*>(detail::ObjectClass<Plain> ? ValueType::Kind::Object : ValueType::Kind::Record);
        type.type = &TypeOf<Plain>;
        return type;
    }
};

// Described plain values and records that are members of something else.
template <class T>
struct Convert {
    static constexpr bool small = std::is_trivially_copyable_v<T> && sizeof(T) <= 16 && alignof(T) <= 8;

    // Small values may also come as a table of their members: `{x = 1, y = 2}`.
    static std::conditional_t<small, T, const T&> From(const Value& value) {
        if constexpr (small && std::default_initializable<T>) {
            T result{};
            if (value.GetKind() == Value::Kind::Record && detail::FillStruct(&result, TypeOf<T>(), value))
                return result;
        }
        return *static_cast<const T*>(detail::RequireStructAddress(value, TypeOf<T>()));
    }
    static Value To(const T& value) {
        if constexpr (small) {
            Value::SmallStruct copy{&TypeOf<T>(), {}};
            std::memcpy(copy.bytes.data(), &value, sizeof(T));
            return copy;
        } else {
            return WrapInRecord<T>(value);
        }
    }
    static constexpr ValueType Type() {
        ValueType type{ValueType::Kind::Struct};
        type.type = &TypeOf<T>;
        if constexpr (std::is_copy_constructible_v<T> && std::is_copy_assignable_v<T>) {
            type = PlainValueType<T>(ValueType::Kind::Struct);
            type.type = &TypeOf<T>;
            // Types that are aligned less strictly than a pointer, such as vectors and colours, can't hold one.
            if constexpr (alignof(T) >= alignof(void*)) {
                type.remap = [](void* address, RefMap& copies) { detail::RemapMembers(TypeOf<T>(), address, copies); };
            }
            if constexpr (std::is_default_constructible_v<T>) type.make = [] { return To(T()); };
        }
        type.inPlace = !small;
        return type;
    }
};

namespace detail {

// The conversions that lists and maps have in common. A value that refers to a container of exactly this type is copied
// as a whole, any other one item by item.
template <class C>
struct ConvertContainer {
    static C From(const Value& value) {
        C result{};
        if (void* container = FindReferencedPart(value, ValueTypeOf<C>())) return *static_cast<const C*>(container);
        Convert<C>::Fill(result, value);
        return result;
    }
    static Value To(const C& value) { return WrapInRecord<C>(value); }
};

template <class C>
constexpr ValueType ListValueType() {
    using Element = typename C::value_type;
    ValueType type = PlainValueType<C>(ValueType::Kind::List);
    type.inPlace = true;
    type.element = &ValueTypeOf<Element>;
    type.remap = [](void* address, RefMap& copies) {
        if (auto remap = ValueTypeOf<Element>().remap) {
            for (auto& element : *static_cast<C*>(address)) remap(&element, copies);
        }
    };
    type.size = [](const void* address) { return static_cast<const C*>(address)->size(); };
    type.at = [](void* address, const Value& key) -> void* {
        auto& list = *static_cast<C*>(address);
        int64_t index = key.ToInt();
        return index >= 0 && static_cast<size_t>(index) < list.size() ? &list[index] : nullptr;
    };
    type.put = [](void* address, const Value& key, const Value& value) {
        auto& list = *static_cast<C*>(address);
        int64_t index = key.ToInt();
        if (index >= 0 && static_cast<size_t>(index) < list.size()) {
            list[index] = Convert<Element>::From(value);
        } else if constexpr (requires { list.push_back(Convert<Element>::From(value)); }) {
            if (static_cast<size_t>(index) != list.size()) throw std::out_of_range("list index out of range");
            list.push_back(Convert<Element>::From(value));
        } else {
            throw std::out_of_range("array index out of range");
        }
    };
    if constexpr (requires(C list) { list.push_back(std::declval<Element>()); }) {
        type.remove = [](void* address, const Value& key) {
            auto& list = *static_cast<C*>(address);
            int64_t index = key.ToInt();
            if (index >= 0 && static_cast<size_t>(index) < list.size()) list.erase(list.begin() + index);
        };
        type.clear = [](void* address) { static_cast<C*>(address)->clear(); };
    }
    return type;
}

template <class C>
constexpr ValueType MapValueType() {
    using Key = typename C::key_type;
    using Mapped = typename C::mapped_type;
    ValueType type = PlainValueType<C>(ValueType::Kind::Map);
    type.inPlace = true;
    type.element = &ValueTypeOf<Mapped>;
    type.key = &ValueTypeOf<Key>;
    type.remap = [](void* address, RefMap& copies) {
        if (auto remap = ValueTypeOf<Mapped>().remap) {
            for (auto& [key, mapped] : *static_cast<C*>(address)) remap(&mapped, copies);
        }
    };
    type.size = [](const void* address) { return static_cast<const C*>(address)->size(); };
    type.at = [](void* address, const Value& key) -> void* {
        auto& map = *static_cast<C*>(address);
        auto found = map.find(Key(Convert<Key>::From(key)));
        return found == map.end() ? nullptr : &found->second;
    };
    type.put = [](void* address, const Value& key, const Value& value) {
        (*static_cast<C*>(address))[Key(Convert<Key>::From(key))] = Convert<Mapped>::From(value);
    };
    type.remove = [](void* address, const Value& key) {
        static_cast<C*>(address)->erase(Key(Convert<Key>::From(key)));
    };
    type.clear = [](void* address) { static_cast<C*>(address)->clear(); };
    type.keys = [](const void* address) {
        std::vector<Value> keys;
        for (const auto& [key, value] : *static_cast<const C*>(address)) keys.push_back(Convert<Key>::To(key));
        return keys;
    };
    return type;
}

// Calls `each` for the items of a sequence of any origin: a value list, a script's table, another list. None counts as
// empty; for any other value, TypeMismatch is thrown.
void ForEachItem(const Value& value, const std::function<void(const Value& item)>& each);
void ForEachPair(const Value& value, const std::function<void(const Value& key, const Value& item)>& each);

// Lists of bytes also take a text.
template <class T>
constexpr bool isByte = std::same_as<T, uint8_t> || std::same_as<T, int8_t>;

// An item of a list; a plain value of any size may also come as a table of its members.
template <class T>
T ItemFrom(const Value& value) {
    if constexpr (requires { Convert<T>::small; } && std::default_initializable<T>) {
        T result{};
        if (value.GetKind() == Value::Kind::Record && FillStruct(&result, TypeOf<T>(), value)) return result;
    }
    return Convert<T>::From(value);
}

}  // namespace detail

template <class T>
struct Convert<std::vector<T>> : detail::ConvertContainer<std::vector<T>> {
    static void Fill(std::vector<T>& list, const Value& value) {
        if constexpr (detail::isByte<T>) {
            if (value.GetKind() == Value::Kind::Text) return list.assign(value.Text().begin(), value.Text().end());
        }
        detail::ForEachItem(value, [&](const Value& item) { list.push_back(detail::ItemFrom<T>(item)); });
    }
    static constexpr ValueType Type() { return detail::ListValueType<std::vector<T>>(); }
};

template <class T, size_t N>
struct Convert<std::array<T, N>> : detail::ConvertContainer<std::array<T, N>> {
    static void Fill(std::array<T, N>& list, const Value& value) {
        size_t index = 0;
        auto add = [&](const auto& item) {
            if (index == N) detail::ThrowMismatch("a shorter list", value);
            list[index++] = item;
        };
        if constexpr (detail::isByte<T>) {
            if (value.GetKind() == Value::Kind::Text) return (void)std::ranges::for_each(value.Text(), add);
        }
        detail::ForEachItem(value, [&](const Value& item) { add(Convert<T>::From(item)); });
    }
    static constexpr ValueType Type() { return detail::ListValueType<std::array<T, N>>(); }
};

template <class C>
requires requires { typename C::mapped_type; }
struct Convert<C> : detail::ConvertContainer<C> {
    static void Fill(C& map, const Value& value) {
        detail::ForEachPair(value, [&](const Value& key, const Value& item) {
            map[typename C::key_type(Convert<typename C::key_type>::From(key))] =
                Convert<typename C::mapped_type>::From(item);
        });
    }
    static constexpr ValueType Type() { return detail::MapValueType<C>(); }
};

// std::optional: no value is not the same as an empty one, such as an empty list.
template <class T>
struct Convert<std::optional<T>> {
    static std::optional<T> From(const Value& value) {
        if (value.GetKind() == Value::Kind::None) return std::nullopt;
        return Convert<T>::From(value);
    }
    static Value To(const std::optional<T>& value) { return value ? Convert<T>::To(*value) : Value(); }
    static constexpr ValueType Type() {
        ValueType type = PlainValueType<std::optional<T>>(ValueTypeOf<T>().kind);
        type.type = ValueTypeOf<T>().type;
        type.element = ValueTypeOf<T>().element;
        type.inPlace = ValueTypeOf<T>().inPlace;
        type.remap = [](void* address, RefMap& copies) {
            auto& value = *static_cast<std::optional<T>*>(address);
            if (auto remap = ValueTypeOf<T>().remap; remap && value) remap(&*value, copies);
        };
        type.innerType = &ValueTypeOf<T>;
        type.innerAddress = [](void* address) -> void* {
            auto& value = *static_cast<std::optional<T>*>(address);
            return value ? &*value : nullptr;
        };
        return type;
    }
};

template <class T>
const ValueType& ValueTypeOf() {
    static const ValueType type = Convert<T>::Type();
    return type;
}

// Types that nearly every description needs are compiled once, in ValueType.cpp.
extern template const ValueType& ValueTypeOf<bool>();
extern template const ValueType& ValueTypeOf<int32_t>();
extern template const ValueType& ValueTypeOf<uint32_t>();
extern template const ValueType& ValueTypeOf<int64_t>();
extern template const ValueType& ValueTypeOf<uint64_t>();
extern template const ValueType& ValueTypeOf<float>();
extern template const ValueType& ValueTypeOf<double>();
extern template const ValueType& ValueTypeOf<std::string>();
extern template const ValueType& ValueTypeOf<std::string_view>();
extern template const ValueType& ValueTypeOf<Value>();
extern template const ValueType& ValueTypeOf<const TypeInfo*>();
extern template const ValueType& ValueTypeOf<std::vector<int32_t>>();
extern template const ValueType& ValueTypeOf<std::vector<std::string>>();

}  // namespace engine
