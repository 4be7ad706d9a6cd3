// Class descriptions. Each class tells its members once, beside its code:
//
//     void MoveAction::Describe(engine::Type<MoveAction>& type) {
//         type.Base<Action>()
//             .Property<&MoveAction::Target, &MoveAction::SetTarget>()
//             .Methods<&MoveAction::IsMoveToEnd>();
//     }
//
// Scripts know members by their names in the source, so renaming one renames it for scripts, too. A member that scripts
// know by another name, or that has overloads, is described by itself: `.Method("Find", &Transform::FindChild)`.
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

// The part of a description that is the same code for all classes.
class Description {
public:
    // `signature` is that of a function template for the class, as the compiler writes it: the class's name is taken
    // from it.
    Description(TypeInfo& info, std::string_view signature);

    // Null while nothing is described.
    const ClassTraits* Traits() const { return traits_; }

private:
    Member& Add(std::string_view name, Member::Kind kind);

protected:
    void SetBase(const TypeInfo& base) { info_.base_ = &base; }
    void AddField(std::string_view name, const ValueType& type, ptrdiff_t offset, bool isSettableInContent);
    // Adds a function; methods with the same name are overloads. `function` is the address of the function pointer,
    // `size` the size of that pointer.
    void AddFunction(std::string_view name, Member::Kind kind, const Signature& signature, const void* function,
                     size_t size);
    void AddSetter(Signature::Call set, const void* function, size_t size);
    void AddConstant(std::string_view name, Value value);
    void AddDefault(Value value) { last_->defaults.push_back(std::move(value)); }
    void AddEnumName(std::string_view name, int64_t value) { info_.enumNames_.emplace_back(name, value); }
    void AcceptUnnamedNumbers() { info_.acceptsUnnamedNumbers_ = true; }
    // Adds the names in a signature of `detail::Enumerators`, whose values count up from `first`.
    void AddEnumNames(std::string_view signature, int64_t first);

    TypeInfo& info_;
    const ClassTraits* traits_ = nullptr;
    Member* last_ = nullptr;
};

namespace detail {

// The class through which a member is called: Object, Record, or for plain values the class itself. So all members with
// the same signature share code.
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

// Returns the hooks that a component class overrides, one bit for each `Hook`. Defined in Component.h.
template <class T>
constexpr uint32_t OverriddenHooks();

template <class T>
constexpr ClassTraits TraitsOf() {
    ClassTraits traits;
    if constexpr (ObjectClass<T>) {
        traits.hooks = OverriddenHooks<T>();
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
            traits.makeObject = []() -> Object* { return new T; };
        if constexpr (requires { T::StandIn(); }) traits.standIn = []() -> Object* { return T::StandIn(); };
    }
    if constexpr (RecordClass<T>) {
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
            traits.makeRecord = []() -> Ptr<Record> { return New<T>(); };
        if constexpr (!SharedByCopies<T> && std::is_copy_constructible_v<T>)
            traits.copyRecord = [](const Record& record) -> Ptr<Record> {
                return New<T>(static_cast<const T&>(record));
            };
    }
    return traits;
}
template <class T>
inline constexpr ClassTraits traitsOf = TraitsOf<T>();

// Returns its own signature, in which the compiler writes the names of the enumeration's members with these values.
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
        return SetTraits();
    }

    // Data members. Content files may set them and copies take them over, unless they are declared as
    // `ScriptOnlyFields`.
    template <auto... fields>
    Type& Fields() {
        return (Field(nameOf<fields>, fields), ...);
    }
    template <class M, class C>
    Type& Field(std::string_view name, M C::*field) {
        AddField(name, ValueTypeOf<M>(), Offset(field), true);
        return SetTraits();
    }
    // Data members for scripts only: content files can't set them. A copied component starts with the values that the
    // constructor gives them; a copied record keeps them.
    template <auto... fields>
    Type& ScriptOnlyFields() {
        return (ScriptOnlyField(nameOf<fields>, fields), ...);
    }
    template <class M, class C>
    Type& ScriptOnlyField(std::string_view name, M C::*field) {
        AddField(name, ValueTypeOf<M>(), Offset(field), false);
        return SetTraits();
    }

    // When a getter or function returns a list, a map or a larger plain value by reference, scripts work on the
    // original (or only read it, when it is const). The function is called again each time a script uses the result.

    // A getter, or a getter and a setter. `SettableInContent` after it lets content files set it and copies take it
    // over.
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
        return AddSetterToLast(static_cast<R (Root::*)(A)>(static_cast<R (T::*)(A)>(set)));
    }
    Type& SettableInContent() {
        last_->isSettableInContent = true;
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
    // Static functions named "__add", "__sub", "__mul", "__div" and "__unm" are called for the operators in scripts.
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
        return AddSetterToLast(set);
    }
    // Describes a static variable, to which `place` returns a reference. Scripts change lists and maps in place.
    template <auto place>
    Type& StaticField(std::string_view name) {
        using V = std::remove_cvref_t<decltype(place())>;
        return StaticProperty(
            name, place, +[](V value) { place() = std::move(value); });
    }
    template <class V>
    Type& Constant(std::string_view name, const V& value) {
        AddConstant(name, ToValue(value));
        return SetTraits();
    }

    // Lets scripts create a value of this class: `Native.engine.Vec3(1, 2, 3)`.
    template <class... A>
    Type& Constructor() {
        static_assert(!std::is_base_of_v<Object, T>, "objects are made by their runtime");
        return Add("new", Member::Kind::Constructor, &detail::Construct<T, A...>);
    }

    // Adds a member of an enumeration. Only needed for values that AddNamesOfSmallValues doesn't find.
    Type& Name(std::string_view name, T value) requires std::is_enum_v<T> {
        AddEnumName(name, static_cast<int64_t>(value));
        return *this;
    }
    // Adds all members with values from -1 to 126, under the names they have in the source.
    Type& AddNamesOfSmallValues() requires std::is_enum_v<T> {
        [this]<int... Index>(std::integer_sequence<int, Index...>) {
            static constexpr std::string_view names = detail::Enumerators<T, static_cast<T>(Index - 1)...>();
            AddEnumNames(names, -1);
        }
        (std::make_integer_sequence<int, 128>());
        return *this;
    }

    // Values of this enumeration may also be numbers that no member has, so all code that takes one has to deal with
    // those. Other enumerations take no such numbers but 0 and, if each member is a single bit, several members
    // together.
    Type& AllowUnnamedNumbers() requires std::is_enum_v<T> {
        AcceptUnnamedNumbers();
        return *this;
    }

private:
    // Pointers to members are converted to T first, then to this class. So the members of a base that isn't described
    // can be described as members of T.
    using Root = typename detail::RootOf<T>::Type;

    // Called whenever a member is described, so that the code that makes objects of this class is compiled beside its
    // description, and not wherever the class is used.
    Type& SetTraits() {
        traits_ = &detail::traitsOf<T>;
        return *this;
    }
    template <class M, class C>
    static ptrdiff_t Offset(M C::*field) {
        return std::bit_cast<ptrdiff_t>(static_cast<M Root::*>(static_cast<M T::*>(field)));
    }
    template <class Function>
    Type& Add(std::string_view name, Member::Kind kind, Function function) {
        AddFunction(name, kind, detail::signatureOf<Function>, &function, sizeof function);
        return SetTraits();
    }
    template <class Function>
    Type& AddSetterToLast(Function set) {
        AddSetter(&detail::Thunk<Function>::Call, &set, sizeof set);
        return *this;
    }
};

// The description of one class, made at the first call of `Get`.
class TypeSlot {
public:
    explicit constexpr TypeSlot(const ClassTraits* (*describe)(TypeInfo& info)) : describe_(describe) {}

    const TypeInfo& Get() {
        const TypeInfo* description = made_.load(std::memory_order_acquire);
        return description ? *description : CreateDescription();
    }

private:
    const TypeInfo& CreateDescription();

    const ClassTraits* (*describe_)(TypeInfo& info);
    std::atomic<const TypeInfo*> made_{nullptr};
    const TypeInfo* making_ = nullptr;
};

namespace detail {

template <class T>
const ClassTraits* DescribeType(TypeInfo& info) {
    Type<T> type(info, __PRETTY_FUNCTION__);
    if constexpr (requires { T::Describe(type); }) {
        T::Describe(type);
    } else if constexpr (requires { Describe(type); }) {
        Describe(type);
    } else if constexpr (std::is_enum_v<T>) {
        type.AddNamesOfSmallValues();
    } else {
        static_assert(!ObjectClass<T>, "a component class has to describe its base and members");
        return &traitsOf<T>;
    }
    return type.Traits();
}

}  // namespace detail

template <class T>
const TypeInfo& TypeOf() {
    static constinit TypeSlot slot(&detail::DescribeType<T>);
    return slot.Get();
}

}  // namespace engine

#include "engine/type/MathTypes.h"
