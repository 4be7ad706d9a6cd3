// Class descriptions. Each class tells its members once, beside its code:
//
//     void MoveAction::Describe(engine::Type<MoveAction>& type) {
//         type.Base<Action>()
//             .Property<&MoveAction::Target, &MoveAction::SetTarget>()
//             .Methods<&MoveAction::IsMoveToEnd>();
//     }
//
// Members have the names of the source: whoever renames one renames it for scripts, too. One that scripts know by
// another name, or that has several forms, is told by itself: `.Method("Find", &Transform::FindChild)`.
//
// Scripts, content files, copies, timed calls, animation tracks and host messages all read this one description.
// Classes that are not ours have a free `void Describe(engine::Type<X>&)` instead, which plain structs may have, too.
// Enumerations need none: their members are known by the names they have in the source.
#pragma once

#include <atomic>
#include <bit>
#include <string_view>

#include "engine/type/NameOf.h"
#include "engine/type/Signatures.h"

namespace engine {

// What all descriptions do, whatever their class.
class Description {
public:
    // The class's name stands in the signature of a function template for it, as the compiler writes it.
    Description(TypeInfo& info, std::string_view signature);

    // None while nothing is described.
    const Nature* Described() const { return nature_; }

private:
    Member& Add(std::string_view name, Member::Kind kind);

protected:
    void SetBase(const TypeInfo& base) { info_.base_ = &base; }
    void AddField(std::string_view name, const ValueType& type, ptrdiff_t offset, bool stored);
    // Methods of one name are overloads. `function` is the pointer to it.
    void AddFunction(std::string_view name, Member::Kind kind, const Signature& signature, const void* function,
                     size_t size);
    void AddSetter(Signature::Call set, const void* function, size_t size);
    void AddConstant(std::string_view name, Value value);
    void AddDefault(Value value) { last_->defaults.push_back(std::move(value)); }
    void AddName(std::string_view name, int64_t value) { info_.names_.emplace_back(name, value); }
    void SetAnyNumber() { info_.anyNumber_ = true; }
    // Those that detail::Enumerators tells of, counted from the first value.
    void AddNames(std::string_view signature, int64_t first);

    TypeInfo& info_;
    const Nature* nature_ = nullptr;
    Member* last_ = nullptr;
};

namespace detail {

// Members are reached through the class that all of a kind have in common, so that those of one signature share code.
template <class T>
struct RootOf {
    using Type = T;
};
template <ObjectClass T>
struct RootOf<T> {
    using Type = Object;
};
template <RecordClass T>
struct RootOf<T> {
    using Type = Record;
};

template <class T, class... A>
auto Construct(A... arguments) {
    if constexpr (RecordClass<T>)
        return Ptr<Record>(New<T>(std::forward<A>(arguments)...));
    else
        return T{std::forward<A>(arguments)...};
}

// Which hooks a component class overrides, from the class that each of them was declared in. Defined in Component.h.
template <class T>
constexpr uint32_t HooksOf();

template <class T>
constexpr Nature NatureOf() {
    Nature nature;
    if constexpr (ObjectClass<T>) {
        nature.hooks = HooksOf<T>();
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
            nature.makeObject = []() -> Object* { return new T; };
        if constexpr (requires { T::StandIn(); }) nature.standIn = []() -> Object* { return T::StandIn(); };
    }
    if constexpr (RecordClass<T>) {
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
            nature.makeRecord = []() -> Ptr<Record> { return New<T>(); };
        if constexpr (!SharedByCopies<T> && std::is_copy_constructible_v<T>)
            nature.copyRecord = [](const Record& record) -> Ptr<Record> {
                return New<T>(static_cast<const T&>(record));
            };
    }
    return nature;
}
template <class T>
inline constexpr Nature natureOf = NatureOf<T>();

// The names of an enumeration's members with these values, in the signature of this function.
template <class T, T... Values>
constexpr std::string_view Enumerators() {
    return __PRETTY_FUNCTION__;
}

}  // namespace detail

template <class T>
class Type : public Description {
public:
    using Description::Description;

    template <class B>
    Type& Base() {
        static_assert(std::is_base_of_v<B, T>);
        SetBase(TypeOf<B>());
        return Known();
    }

    // Data members. Content files may set them and copies take them over, unless they are declared as `States`.
    template <auto... fields>
    Type& Fields() {
        return (Field(nameOf<fields>, fields), ...);
    }
    template <class M, class C>
    Type& Field(std::string_view name, M C::*field) {
        AddField(name, ValueTypeOf<M>(), Offset(field), true);
        return Known();
    }
    // Data members for scripts only: a copy starts with what the constructor leaves.
    template <auto... fields>
    Type& States() {
        return (State(nameOf<fields>, fields), ...);
    }
    template <class M, class C>
    Type& State(std::string_view name, M C::*field) {
        AddField(name, ValueTypeOf<M>(), Offset(field), false);
        return Known();
    }

    // Getters and functions that give a list, a map or a larger plain value by reference let scripts work on the
    // original (or only read it, when it is const). They are called again each time a script uses it.

    // A getter, or a getter and a setter. `Stored` after it lets content files set it and copies take it over.
    template <auto get, auto... set>
    Type& Property() {
        return Property(nameOf<get>, get, set...);
    }
    template <auto... get>
    Type& Properties() {
        return (Property(nameOf<get>, get), ...);
    }
    template <class C, class R>
    Type& Property(std::string_view name, R (C::*get)() const) {
        return Add(name, Member::Kind::Property, static_cast<R (Root::*)() const>(static_cast<R (T::*)() const>(get)));
    }
    template <class C, class R>
    Type& Property(std::string_view name, R (C::*get)()) {
        return Add(name, Member::Kind::Property, static_cast<R (Root::*)()>(static_cast<R (T::*)()>(get)));
    }
    template <class Get, class C, class R, class A>
    Type& Property(std::string_view name, Get get, R (C::*set)(A)) {
        Property(name, get);
        return SetBy(static_cast<R (Root::*)(A)>(static_cast<R (T::*)(A)>(set)));
    }
    Type& Stored() {
        last_->stored = true;
        return *this;
    }

    template <auto... methods>
    Type& Methods() {
        return (Method(nameOf<methods>, methods), ...);
    }
    template <class C, class R, class... A>
    Type& Method(std::string_view name, R (C::*method)(A...)) {
        return Add(name, Member::Kind::Method, static_cast<R (Root::*)(A...)>(static_cast<R (T::*)(A...)>(method)));
    }
    template <class C, class R, class... A>
    Type& Method(std::string_view name, R (C::*method)(A...) const) {
        return Add(name, Member::Kind::Method,
                   static_cast<R (Root::*)(A...) const>(static_cast<R (T::*)(A...) const>(method)));
    }

    template <auto... functions>
    Type& Statics() {
        return (Static(nameOf<functions>, functions), ...);
    }
    // Static functions named "__add", "__sub", "__mul", "__div" and "__unm" are what scripts write as operators.
    template <class R, class... A>
    Type& Static(std::string_view name, R (*function)(A...)) {
        return Add(name, Member::Kind::StaticMethod, function);
    }
    // The values that stand for the last arguments when a call leaves them out.
    template <class... V>
    Type& Defaults(V... values) {
        (AddDefault(ToValue(values)), ...);
        return *this;
    }

    template <auto get, auto... set>
    Type& StaticProperty() {
        return StaticProperty(nameOf<get>, get, set...);
    }
    template <auto... get>
    Type& StaticProperties() {
        return (StaticProperty(nameOf<get>, get), ...);
    }
    template <class R>
    Type& StaticProperty(std::string_view name, R (*get)()) {
        return Add(name, Member::Kind::StaticProperty, get);
    }
    template <class R, class A>
    Type& StaticProperty(std::string_view name, R (*get)(), void (*set)(A)) {
        StaticProperty(name, get);
        return SetBy(set);
    }
    // What a class has once for all its objects: the value that `place` gives by reference. Lists and maps are changed
    // in place.
    template <auto place>
    Type& StaticState(std::string_view name) {
        using V = std::remove_cvref_t<decltype(place())>;
        return StaticProperty(
            name, place, +[](V value) { place() = std::move(value); });
    }
    template <class V>
    Type& Constant(std::string_view name, const V& value) {
        AddConstant(name, ToValue(value));
        return Known();
    }

    // How scripts make one: `Native.engine.Vec3(1, 2, 3)`.
    template <class... A>
    Type& Constructor() {
        static_assert(!std::is_base_of_v<Object, T>, "objects are made by their runtime");
        return Add("new", Member::Kind::Constructor, &detail::Construct<T, A...>);
    }

    // A member of an enumeration, for one with values beyond those that AllNames finds.
    Type& Name(std::string_view name, T value) requires std::is_enum_v<T> {
        AddName(name, static_cast<int64_t>(value));
        return *this;
    }
    // All members with values from -1 to 126, under the names they have in the source.
    Type& AllNames() requires std::is_enum_v<T> {
        [this]<int... Index>(std::integer_sequence<int, Index...>) {
            static constexpr std::string_view names = detail::Enumerators<T, static_cast<T>(Index - 1)...>();
            AddNames(names, -1);
        }
        (std::make_integer_sequence<int, 128>());
        return *this;
    }

    // Also numbers that no member has, where all who take one have an answer for these, too. Others refuse them.
    Type& AnyNumber() requires std::is_enum_v<T> {
        SetAnyNumber();
        return *this;
    }

private:
    // Members of an undescribed base are members of this class for all who ask.
    using Root = typename detail::RootOf<T>::Type;

    // How objects of this class are made is compiled beside its description, not wherever it is used.
    Type& Known() {
        nature_ = &detail::natureOf<T>;
        return *this;
    }
    template <class M, class C>
    static ptrdiff_t Offset(M C::*field) {
        return std::bit_cast<ptrdiff_t>(static_cast<M Root::*>(static_cast<M T::*>(field)));
    }
    template <class Function>
    Type& Add(std::string_view name, Member::Kind kind, Function function) {
        AddFunction(name, kind, detail::signatureOf<Function>, &function, sizeof function);
        return Known();
    }
    template <class Function>
    Type& SetBy(Function set) {
        AddSetter(&detail::Thunk<Function>::Call, &set, sizeof set);
        return *this;
    }
};

// The description of one class, made when somebody first asks for it.
class TypeSlot {
public:
    explicit constexpr TypeSlot(const Nature* (*describe)(TypeInfo& info)) : describe_(describe) {}

    const TypeInfo& Get() {
        const TypeInfo* made = made_.load(std::memory_order_acquire);
        return made ? *made : Make();
    }

private:
    const TypeInfo& Make();

    const Nature* (*describe_)(TypeInfo& info);
    std::atomic<const TypeInfo*> made_{nullptr};
    const TypeInfo* making_ = nullptr;
};

namespace detail {

template <class T>
const Nature* DescribeType(TypeInfo& info) {
    Type<T> type(info, __PRETTY_FUNCTION__);
    if constexpr (requires { T::Describe(type); }) {
        T::Describe(type);
    } else if constexpr (requires { Describe(type); }) {
        Describe(type);
    } else if constexpr (std::is_enum_v<T>) {
        type.AllNames();
    } else {
        static_assert(!ObjectClass<T>, "a component class has to describe its base and members");
        return &natureOf<T>;
    }
    return type.Described();
}

}  // namespace detail

template <class T>
const TypeInfo& TypeOf() {
    static constinit TypeSlot slot(&detail::DescribeType<T>);
    return slot.Get();
}

}  // namespace engine

#include "engine/type/MathTypes.h"
