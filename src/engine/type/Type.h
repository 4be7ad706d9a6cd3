// Class descriptions. Each class tells its members once, beside its code:
//
//     void TimeMgr::Describe(engine::Type<TimeMgr>& type) {
//         type.Base<engine::Component>()
//             .Property("TimeScale", &TimeMgr::TimeScale, &TimeMgr::SetTimeScale)
//             .Method("ResetValue", &TimeMgr::ResetValue);
//     }
//
// Scripts, content files, copies, timed calls, animation tracks and host messages all read this one description.
// Classes that are not ours and plain structs have a free `void Describe(engine::Type<X>&)` instead. Enumerations need
// none: their members are known by the names they have in the source.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/base/Errors.h"
#include "engine/type/ValueType.h"

namespace engine {

class TypeInfo;

// Which of the frame's hooks a component class has; only those are called.
enum class Hook : uint8_t {
    FirstFrame,
    Frame,
    LateFrame,
    LevelLoaded,
    TriggerEnter,
    TriggerExit,
    Pause,
    Quit,
    Draw,
    Count
};

// The arguments of one call; makes no more values than there are.
class Arguments {
public:
    static constexpr size_t Most = 16;

    Arguments() {}
    ~Arguments() { Cut(0); }
    Arguments(const Arguments&) = delete;

    template <class... V>
    void Add(V&&... value) {
        if (count_ == Most) throw TypeMismatch("too many arguments");
        new (First() + count_) Value(std::forward<V>(value)...);
        ++count_;
    }
    void Cut(size_t count) {
        while (count_ > count) std::destroy_at(First() + --count_);
    }
    size_t Count() const { return count_; }
    Value* First() { return reinterpret_cast<Value*>(bytes_); }
    std::span<const Value> All() { return {First(), count_}; }

private:
    alignas(Value) std::byte bytes_[Most * sizeof(Value)];
    size_t count_ = 0;
};

struct Member {
    enum class Kind : uint8_t { Field, Property, Method, StaticProperty, StaticMethod, Constructor };

    std::string_view name;
    Kind kind;
    bool stored = false;              // content files may set it and copies take it over
    const ValueType* type = nullptr;  // of a field or property, and of what `locate` gives
    ptrdiff_t offset = 0;             // of a field

    // Properties and methods: `self` is an Object*, a Record* or the plain value's address, as the class is.
    Value (*get)(const Member& member, void* self) = nullptr;
    void (*set)(const Member& member, void* self, const Value& value) = nullptr;
    Value (*call)(const Member& member, void* self, Value* arguments) = nullptr;
    // Tells overloads apart: 0 when the arguments do not fit, else more for the closer kinds.
    int (*accepts)(const Value* arguments) = nullptr;
    // Of what gives a reference to a list, map or larger plain value: its present place. Never called for others.
    void* (*locate)(const Member& member, void* self, Value* arguments) = nullptr;
    bool constant = false;  // the place that `locate` gives may only be read
    bool gives = false;     // whether a call has a result besides the outgoing arguments
    uint8_t arguments = 0;
    uint32_t outgoing = 0;        // bit n: argument n is written by the call and comes back as a further result
    std::vector<Value> defaults;  // for the last arguments

    alignas(16) std::array<std::byte, 32> target{};  // the pointers to member or function
    std::unique_ptr<Member> overload;                // of the same name

    void* Address(void* self) const { return static_cast<std::byte*>(self) + offset; }
    Value Read(void* self) const { return kind == Kind::Field ? type->read(Address(self)) : get(*this, self); }
    void Write(void* self, const Value& value) const;
    bool Writable() const { return kind == Kind::Field || set; }
};

class TypeInfo {
public:
    enum class Category : uint8_t { Object, Record, Struct, Enum, Static };

    // "QEND.EventMgr", "QEND.EventMgr.EventNode": namespace, dot, class.
    const std::string& Name() const { return name_; }
    std::string_view ShortName() const { return std::string_view(name_).substr(name_.rfind('.') + 1); }
    const TypeInfo* Base() const { return base_; }
    Category GetCategory() const { return category_; }
    uint32_t Id() const { return id_; }
    bool Is(const TypeInfo& other) const {
        for (const TypeInfo* type = this; type; type = type->base_) {
            if (type == &other) return true;
        }
        return false;
    }

    // Own members first, then those of the bases; none when missing.
    const Member* Find(std::string_view name) const;
    // The own members in the order of their description, overloads behind their first.
    const std::vector<std::unique_ptr<Member>>& Members() const { return members_; }
    const Member* Constructor() const { return constructor_.get(); }

    bool Has(Hook hook) const { return hooks_ >> static_cast<int>(hook) & 1; }
    // Makes an object of this class, or none when it is abstract.
    Object* (*makeObject)() = nullptr;
    // What a reference to one that is gone leads to; none for most classes, whose use fails then.
    Object* (*standIn)() = nullptr;
    // Of records that belong to the object that holds them, so that a copy of that gets its own; else none.
    Ptr<Record> (*copyRecord)(const Record& record) = nullptr;

    // Enumerations.
    const std::vector<std::pair<std::string, int64_t>>& Names() const { return names_; }
    std::optional<int64_t> NumberOf(std::string_view name) const;
    std::string_view NameOf(int64_t number) const;

    // Whether some form of a method can be called with so many arguments.
    static bool Takes(const Member& member, size_t count);
    // The overload that takes these arguments best; what they leave out at the end is filled in.
    static const Member& Choose(const Member& member, Arguments& arguments);
    // Calls the best overload of `member` with the given arguments; results beyond the first are the outgoing ones.
    static Value Call(const Member& member, void* self, std::span<const Value> arguments,
                      std::vector<Value>* further = nullptr);
    // The address that members of `type` take for the thing in `value`: throws when it is gone or of another class.
    static void* Self(const Value& value, const TypeInfo& type);

private:
    template <class T>
    friend class Type;
    template <class T>
    friend const TypeInfo& TypeOf();

    TypeInfo(std::string_view cxxName, Category category);
    Member& Add(std::string_view name, Member::Kind kind);
    Member& AddOverload(std::string_view name, Member::Kind kind);

    std::string name_;
    const TypeInfo* base_ = nullptr;
    Category category_;
    uint32_t id_;
    uint32_t hooks_ = 0;
    std::vector<std::unique_ptr<Member>> members_;
    std::unordered_map<std::string_view, Member*> byName_;
    std::unique_ptr<Member> constructor_;
    std::vector<std::pair<std::string, int64_t>> names_;
};

namespace detail {

template <class T>
constexpr std::string_view CxxName() {
    std::string_view text = __PRETTY_FUNCTION__;
    size_t from = text.find("T = ") + 4;
    return text.substr(from, text.find(';', from) == text.npos ? text.rfind(']') - from : text.find(';', from) - from);
}

// The name of an enumeration's member as the source spells it; empty when no member has this value.
template <auto Value>
constexpr std::string_view EnumeratorName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text = text.substr(text.find("Value = ") + 8);
    text = text.substr(0, text.find_first_of(";]"));
    return text.front() == '(' ? std::string_view() : text.substr(text.rfind(':') + 1);
}

template <class T>
constexpr TypeInfo::Category CategoryOf() {
    if constexpr (std::is_enum_v<T>)
        return TypeInfo::Category::Enum;
    else if constexpr (std::derived_from<T, Object>)
        return TypeInfo::Category::Object;
    else if constexpr (std::derived_from<T, Record>)
        return TypeInfo::Category::Record;
    else
        return TypeInfo::Category::Struct;
}

// `self` as the class that a member was declared in.
template <class C>
C* SelfAs(void* self) {
    if constexpr (std::derived_from<C, Object>)
        return static_cast<C*>(static_cast<Object*>(self));
    else if constexpr (std::derived_from<C, Record>)
        return static_cast<C*>(static_cast<Record*>(self));
    else
        return static_cast<C*>(self);
}

template <class C>
__attribute__((no_sanitize("undefined"))) ptrdiff_t SelfOffset() {
    // The distance from the address that members take to the object itself; no object is touched.
    auto* object = reinterpret_cast<C*>(uintptr_t{1} << 16);
    if constexpr (std::derived_from<C, Object>)
        return reinterpret_cast<std::byte*>(object) - reinterpret_cast<std::byte*>(static_cast<Object*>(object));
    else if constexpr (std::derived_from<C, Record>)
        return reinterpret_cast<std::byte*>(object) - reinterpret_cast<std::byte*>(static_cast<Record*>(object));
    else
        return 0;
}

template <class C, class M>
__attribute__((no_sanitize("undefined"))) ptrdiff_t FieldOffset(M C::*field) {
    auto* object = reinterpret_cast<C*>(uintptr_t{1} << 16);
    return reinterpret_cast<std::byte*>(&(object->*field)) - reinterpret_cast<std::byte*>(object) + SelfOffset<C>();
}

// Shared things are handed to functions as themselves, not as copies.
template <class T>
concept PassedByPointer = ObjectClass<T> || RecordClass<T> || std::same_as<T, TypeInfo>;

template <class A>
constexpr bool outgoing = std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>> &&
                          !PassedByPointer<std::remove_cvref_t<A>>;

// Lists, maps and larger plain values stay where they are when a function gives or takes them by reference.
template <class A>
constexpr bool IsInPlace() {
    using Plain = std::remove_cvref_t<A>;
    if constexpr (!std::is_lvalue_reference_v<A> || PassedByPointer<Plain>)
        return false;
    else if constexpr (requires { Convert<Plain>::small; })
        return !Convert<Plain>::small;
    else
        return std::derived_from<Convert<Plain>, ConvertContainer<Plain>>;
}
template <class A>
constexpr bool inPlace = IsInPlace<A>();

// 0 when the value does not fit, 1 when it can be converted, 2 when it is of this kind.
int Fits(const Value& value, const ValueType& type);

// One argument on its way into a C++ function: converted, and written back when the function changes it.
template <class A>
struct Argument;

template <class A>
requires inPlace<A>
struct Argument<A> {
    using Plain = std::remove_cvref_t<A>;

    explicit Argument(Value& value) : slot(value) {
        place = static_cast<Plain*>(PlaceAddress(value, ValueTypeOf<Plain>(), outgoing<A>));
        if (place) return;
        if constexpr (std::is_copy_constructible_v<Plain>) {
            if constexpr (outgoing<A> && std::default_initializable<Plain>) {
                if (value.GetKind() == Value::Kind::None) place = &own.emplace();
            }
            if (!place) place = &own.emplace(Convert<Plain>::From(value));
        } else {
            ThrowMismatch("a place in another value", value);
        }
    }
    A Pass() { return *place; }
    void WriteBack() {
        if constexpr (outgoing<A> && std::is_copy_constructible_v<Plain>) {
            if (own) slot = Boxed<Plain>(std::move(*own));
        }
    }

    Value& slot;
    Plain* place;
    std::optional<Plain> own;
};

template <class A>
struct Argument {
    using Plain = std::remove_cvref_t<A>;
    static constexpr bool byPointer = std::is_reference_v<A> && PassedByPointer<Plain>;
    using Pointer = std::conditional_t<std::same_as<Plain, TypeInfo>, const Plain*, Plain*>;

    static decltype(auto) Take(const Value& value) {
        if constexpr (byPointer)
            return Convert<Pointer>::From(value);
        else if constexpr (outgoing<A>)
            return value.GetKind() == Value::Kind::None ? Plain{} : Plain(Convert<Plain>::From(value));
        else
            return Convert<Plain>::From(value);
    }
    explicit Argument(Value& value) : slot(value), value(Take(value)) {}

    decltype(auto) Pass() {
        if constexpr (byPointer) {
            if (!value) ThrowMissing(TypeOf<Plain>(), slot);
            return static_cast<A>(*value);
        } else if constexpr (outgoing<A>) {
            return static_cast<A>(value);
        } else if constexpr (std::is_reference_v<A>) {
            return static_cast<A>(const_cast<Plain&>(static_cast<const Plain&>(value)));
        } else {
            return static_cast<const Plain&>(value);
        }
    }
    void WriteBack() {
        if constexpr (outgoing<A>) slot = Convert<Plain>::To(value);
    }

    using Held =
        std::conditional_t<byPointer, Pointer, std::conditional_t<std::is_same_v<Plain, Value>, const Value&, Plain>>;
    Value& slot;
    std::conditional_t<outgoing<A>, Plain, Held> value;
};

template <class R, class... A, class Function, size_t... I>
Value CallWith(Function&& function, Value* arguments, std::index_sequence<I...>) {
    std::tuple<Argument<A>...> taken(arguments[I]...);
    if constexpr (std::is_void_v<R>) {
        function(std::get<I>(taken).Pass()...);
        (std::get<I>(taken).WriteBack(), ...);
        return Value();
    } else if constexpr (std::is_reference_v<R> &&
                         (ObjectClass<std::remove_cvref_t<R>> || RecordClass<std::remove_cvref_t<R>>)) {
        Value result = ToValue(&function(std::get<I>(taken).Pass()...));
        (std::get<I>(taken).WriteBack(), ...);
        return result;
    } else {
        Value result = Convert<std::remove_cvref_t<R>>::To(function(std::get<I>(taken).Pass()...));
        (std::get<I>(taken).WriteBack(), ...);
        return result;
    }
}

// The place of what a function gives by reference.
template <class R, class... A, class Function, size_t... I>
void* LocateWith(Function&& function, Value* arguments, std::index_sequence<I...>) {
    [[maybe_unused]] std::tuple<Argument<A>...> taken(arguments[I]...);
    return const_cast<std::remove_cvref_t<R>*>(&function(std::get<I>(taken).Pass()...));
}

// A reference that may lead into an argument is not kept.
template <class R, class... A>
constexpr bool locatable = inPlace<R> && !(inPlace<A> || ...);

template <class R>
void DescribePlace(Member& member, decltype(Member::locate) locate) {
    member.type = &ValueTypeOf<std::remove_cvref_t<R>>();
    member.constant = std::is_const_v<std::remove_reference_t<R>>;
    member.locate = locate;
}

template <class P>
void StoreTarget(Member& member, P pointer, size_t at = 0) {
    static_assert(sizeof(P) <= 16 && std::is_trivially_copyable_v<P>);
    std::memcpy(member.target.data() + at, &pointer, sizeof(P));
}
template <class P>
P LoadTarget(const Member& member, size_t at = 0) {
    P pointer;
    std::memcpy(&pointer, member.target.data() + at, sizeof(P));
    return pointer;
}

template <class A>
int Accepts(const Value& value) {
    if (outgoing<A> && value.GetKind() == Value::Kind::None) return 2;
    if constexpr (std::is_reference_v<A> && PassedByPointer<std::remove_cvref_t<A>>)
        return Fits(value, ValueTypeOf<typename Argument<A>::Pointer>());
    else
        return Fits(value, ValueTypeOf<std::remove_cvref_t<A>>());
}

template <class... A>
void DescribeArguments(Member& member) {
    member.arguments = sizeof...(A);
    int index = 0;
    ((member.outgoing |= outgoing<A> ? 1u << index : 0u, ++index), ...);
    member.accepts = [](const Value* arguments) {
        (void)arguments;
        [[maybe_unused]] int at = 0;
        int total = 1;
        [[maybe_unused]] auto add = [&total](int closeness) { return total = closeness > 0 ? total + closeness : 0; };
        return (add(Accepts<A>(arguments[at++])) && ...) ? total : 0;
    };
}

template <class C, class P, class R, class... A>
void BindMethod(Member& member, P method) {
    StoreTarget(member, method);
    DescribeArguments<A...>(member);
    member.gives = !std::is_void_v<R>;
    member.call = [](const Member& member, void* self, Value* arguments) {
        C* object = SelfAs<C>(self);
        P method = LoadTarget<P>(member);
        return CallWith<R, A...>(
            [&](auto&&... values) -> R { return (object->*method)(std::forward<decltype(values)>(values)...); },
            arguments, std::index_sequence_for<A...>());
    };
    if constexpr (locatable<R, A...>) {
        DescribePlace<R>(member, [](const Member& member, void* self, Value* arguments) {
            C* object = SelfAs<C>(self);
            P method = LoadTarget<P>(member);
            return LocateWith<R, A...>(
                [&](auto&&... values) -> R { return (object->*method)(std::forward<decltype(values)>(values)...); },
                arguments, std::index_sequence_for<A...>());
        });
    }
}

template <class R, class... A>
void BindFunction(Member& member, R (*function)(A...)) {
    StoreTarget(member, function);
    DescribeArguments<A...>(member);
    member.gives = !std::is_void_v<R>;
    member.call = [](const Member& member, void*, Value* arguments) {
        auto function = LoadTarget<R (*)(A...)>(member);
        return CallWith<R, A...>(
            [&](auto&&... values) -> R { return function(std::forward<decltype(values)>(values)...); }, arguments,
            std::index_sequence_for<A...>());
    };
    if constexpr (locatable<R, A...>) {
        DescribePlace<R>(member, [](const Member& member, void*, Value* arguments) {
            return LocateWith<R, A...>(LoadTarget<R (*)(A...)>(member), arguments, std::index_sequence_for<A...>());
        });
    }
}

template <class R>
Value ResultValue(R&& result) {
    using Plain = std::remove_cvref_t<R>;
    if constexpr (std::is_reference_v<R> && (ObjectClass<Plain> || RecordClass<Plain>))
        return ToValue(&result);
    else
        return Convert<Plain>::To(result);
}

// The type that describes what a getter gives.
template <class R>
using Read = std::conditional_t<std::is_reference_v<R> &&
                                    (ObjectClass<std::remove_cvref_t<R>> || RecordClass<std::remove_cvref_t<R>>),
                                std::remove_cvref_t<R>*, std::remove_cvref_t<R>>;

// Which hooks a component class overrides, from the class that each of them was declared in. Defined in Component.h.
template <class T>
uint32_t HooksOf();

}  // namespace detail

template <class T>
class Type {
public:
    explicit Type(TypeInfo& info) : info_(info) {}

    template <class B>
    Type& Base() {
        static_assert(std::derived_from<T, B>);
        info_.base_ = &TypeOf<B>();
        return *this;
    }

    // A data member. Content files may set it and copies take it over, unless it is declared as `Hidden`.
    template <class M, class C>
    Type& Field(std::string_view name, M C::*field) {
        return AddField(name, field, true);
    }
    // A data member for scripts only: a copy starts with what the constructor leaves.
    template <class M, class C>
    Type& State(std::string_view name, M C::*field) {
        return AddField(name, field, false);
    }

    // Getters and functions that give a list, a map or a larger plain value by reference let scripts work on the
    // original (or only read it, when it is const). They are called again each time a script uses it.

    // A getter, or a getter and a setter. `Stored` after it lets content files set it and copies take it over.
    template <class C, class R>
    Type& Property(std::string_view name, R (C::*get)() const) {
        return AddGetter<const C, R>(name, get);
    }
    template <class C, class R>
    Type& Property(std::string_view name, R (C::*get)()) {
        return AddGetter<C, R>(name, get);
    }
    template <class Get, class C, class R, class A>
    Type& Property(std::string_view name, Get get, R (C::*set)(A)) {
        Property(name, get);
        detail::StoreTarget(*last_, set, 16);
        last_->set = [](const Member& member, void* self, const Value& value) {
            auto set = detail::LoadTarget<R (C::*)(A)>(member, 16);
            Value slot = value;
            detail::Argument<A> argument(slot);
            (detail::SelfAs<C>(self)->*set)(argument.Pass());
        };
        return *this;
    }
    Type& Stored() {
        last_->stored = true;
        return *this;
    }

    template <class C, class R, class... A>
    Type& Method(std::string_view name, R (C::*method)(A...)) {
        last_ = &info_.AddOverload(name, Member::Kind::Method);
        detail::BindMethod<Owner<C>, R (Owner<C>::*)(A...), R, A...>(*last_, method);
        return *this;
    }
    template <class C, class R, class... A>
    Type& Method(std::string_view name, R (C::*method)(A...) const) {
        last_ = &info_.AddOverload(name, Member::Kind::Method);
        detail::BindMethod<Owner<C>, R (Owner<C>::*)(A...) const, R, A...>(*last_, method);
        return *this;
    }

    // Static functions named "__add", "__sub", "__mul", "__div" and "__unm" are what scripts write as operators.
    template <class R, class... A>
    Type& Static(std::string_view name, R (*function)(A...)) {
        last_ = &info_.AddOverload(name, Member::Kind::StaticMethod);
        detail::BindFunction(*last_, function);
        return *this;
    }
    // The values that stand for the last arguments when a call leaves them out.
    template <class... V>
    Type& Defaults(V... values) {
        (last_->defaults.push_back(ToValue(values)), ...);
        return *this;
    }

    template <class R>
    Type& StaticProperty(std::string_view name, R (*get)()) {
        last_ = &info_.Add(name, Member::Kind::StaticProperty);
        detail::StoreTarget(*last_, get);
        last_->type = &ValueTypeOf<detail::Read<R>>();
        last_->get = [](const Member& member, void*) {
            return detail::ResultValue<R>(detail::LoadTarget<R (*)()>(member)());
        };
        if constexpr (detail::locatable<R>) {
            detail::DescribePlace<R>(*last_, [](const Member& member, void*, Value*) {
                return detail::LocateWith<R>(detail::LoadTarget<R (*)()>(member), nullptr, std::index_sequence<>());
            });
        }
        return *this;
    }
    template <class R, class A>
    Type& StaticProperty(std::string_view name, R (*get)(), void (*set)(A)) {
        StaticProperty(name, get);
        detail::StoreTarget(*last_, set, 16);
        last_->set = [](const Member& member, void*, const Value& value) {
            Value slot = value;
            detail::Argument<A> argument(slot);
            detail::LoadTarget<void (*)(A)>(member, 16)(argument.Pass());
        };
        return *this;
    }
    template <class V>
    Type& Constant(std::string_view name, const V& value) {
        last_ = &info_.Add(name, Member::Kind::StaticProperty);
        last_->defaults.push_back(ToValue(value));
        last_->get = [](const Member& member, void*) { return member.defaults.front(); };
        return *this;
    }

    // How scripts make one: `Native.engine.Vec3(1, 2, 3)`.
    template <class... A>
    Type& Constructor() {
        static_assert(!std::derived_from<T, Object>, "objects are made by their runtime");
        auto made = std::make_unique<Member>();
        made->kind = Member::Kind::Constructor;
        made->name = "new";
        detail::DescribeArguments<A...>(*made);
        made->gives = true;
        made->call = [](const Member&, void*, Value* arguments) {
            return detail::CallWith<Made, A...>(
                [](auto&&... values) -> Made {
                    if constexpr (detail::RecordClass<T>)
                        return New<T>(std::forward<decltype(values)>(values)...);
                    else
                        return T{std::forward<decltype(values)>(values)...};
                },
                arguments, std::index_sequence_for<A...>());
        };
        auto* at = &info_.constructor_;
        while (*at) at = &(*at)->overload;
        *at = std::move(made);
        return *this;
    }

    // A member of an enumeration, for one with values beyond those that AllNames finds.
    Type& Name(std::string_view name, T value) requires std::is_enum_v<T> {
        info_.names_.emplace_back(name, static_cast<int64_t>(value));
        return *this;
    }
    // All members with values from -1 to 126, under the names they have in the source.
    Type& AllNames() requires std::is_enum_v<T> {
        [this]<int... Index>(std::integer_sequence<int, Index...>) {
            constexpr std::string_view names[] = {detail::EnumeratorName<static_cast<T>(Index - 1)>()...};
            for (int value = -1; const auto& name : names) {
                if (!name.empty()) Name(name, static_cast<T>(value));
                ++value;
            }
        }
        (std::make_integer_sequence<int, 128>());
        return *this;
    }

private:
    // Members of an undescribed base are members of this class for all who ask.
    template <class C>
    using Owner = T;
    using Made =
        std::conditional_t<detail::RecordClass<T>, Ptr<std::conditional_t<detail::RecordClass<T>, T, Record>>, T>;

    template <class M, class C>
    Type& AddField(std::string_view name, M C::*field, bool stored) {
        last_ = &info_.Add(name, Member::Kind::Field);
        last_->stored = stored;
        last_->type = &ValueTypeOf<M>();
        last_->offset = detail::FieldOffset<T, M>(static_cast<M T::*>(field));
        return *this;
    }

    template <class C, class R, class P>
    Type& AddGetter(std::string_view name, P get) {
        last_ = &info_.Add(name, Member::Kind::Property);
        detail::StoreTarget(*last_, get);
        last_->type = &ValueTypeOf<detail::Read<R>>();
        last_->get = [](const Member& member, void* self) {
            return detail::ResultValue<R>((detail::SelfAs<T>(self)->*detail::LoadTarget<P>(member))());
        };
        if constexpr (detail::locatable<R>) {
            detail::DescribePlace<R>(*last_, [](const Member& member, void* self, Value*) {
                auto get = [&]() -> R { return (detail::SelfAs<T>(self)->*detail::LoadTarget<P>(member))(); };
                return detail::LocateWith<R>(get, nullptr, std::index_sequence<>());
            });
        }
        return *this;
    }

    TypeInfo& info_;
    Member* last_ = nullptr;
};

template <class T>
const TypeInfo& TypeOf() {
    static const TypeInfo& info = []() -> const TypeInfo& {
        auto* made = new TypeInfo(detail::CxxName<T>(), detail::CategoryOf<T>());
        if constexpr (std::derived_from<T, Object>) {
            made->hooks_ = detail::HooksOf<T>();
            if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
                made->makeObject = []() -> Object* { return new T; };
            if constexpr (requires { T::StandIn(); }) made->standIn = []() -> Object* { return T::StandIn(); };
        }
        if constexpr (detail::RecordClass<T>) {
            if constexpr (!detail::SharedByCopies<T> && std::is_copy_constructible_v<T>)
                made->copyRecord = [](const Record& record) -> Ptr<Record> {
                    return New<T>(static_cast<const T&>(record));
                };
        }
        Type<T> type(*made);
        if constexpr (requires { T::Describe(type); })
            T::Describe(type);
        else if constexpr (requires { Describe(type); })
            Describe(type);
        else if constexpr (std::is_enum_v<T>)
            type.AllNames();
        else
            static_assert(!std::derived_from<T, Object>, "a component class has to describe its base and members");
        return *made;
    }();
    return info;
}

}  // namespace engine

#include "engine/type/MathTypes.h"
