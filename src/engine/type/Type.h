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

#include <atomic>
#include <bit>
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

// How a function is called with values. All of one signature share this, whatever classes they belong to.
struct Signature {
    using Call = Value (*)(const void* target, void* self, Value* arguments);

    // `target` leads to the pointer to the function; `self` is an Object*, a Record* or the plain value's address, as
    // the class is.
    Call call = nullptr;
    // Of what gives a reference to a list, map or larger plain value: its present place. Never called for others.
    void* (*locate)(const void* target, void* self, Value* arguments) = nullptr;
    const ValueType& (*result)() = nullptr;
    const ValueType& (*const* takes)() = nullptr;  // the type of each argument
    uint8_t arguments = 0;
    bool gives = false;     // whether a call has a result besides the outgoing arguments
    bool constant = false;  // the place that `locate` gives may only be read
    uint32_t outgoing = 0;  // bit n: argument n is written by the call and comes back as a further result
};

struct Member : Signature {
    enum class Kind : uint8_t { Field, Property, Method, StaticProperty, StaticMethod, Constructor };

    std::string_view name;
    Kind kind;
    bool stored = false;              // content files may set it and copies take it over
    const ValueType* type = nullptr;  // of a field or property, and of what `locate` gives
    ptrdiff_t offset = 0;             // of a field
    Signature::Call set = nullptr;    // of a property
    std::vector<Value> defaults;      // for the last arguments; the value of a constant

    // The pointers to the function, and to the one that sets a property.
    alignas(16) std::array<std::byte, 16> target{}, setter{};
    std::shared_ptr<Member> overload;  // of the same name; behind its own a class has those of its base

    void* Address(void* self) const { return static_cast<std::byte*>(self) + offset; }
    Value Call(void* self, Value* arguments) const { return call(target.data(), self, arguments); }
    void* Locate(void* self, Value* arguments) const { return locate(target.data(), self, arguments); }
    Value Read(void* self) const {
        if (kind == Kind::Field) return type->read(Address(self));
        return call ? Call(self, nullptr) : defaults.front();
    }
    void Write(void* self, const Value& value) const;
    bool Writable() const { return kind == Kind::Field || set; }
};

// What only the compiler knows of a class, besides its members.
struct Nature {
    uint32_t hooks = 0;
    // Make an object or a record of this class, or none when it is abstract or needs arguments.
    Object* (*makeObject)() = nullptr;
    // What a reference to one that is gone leads to; none for most classes, whose use fails then.
    Object* (*standIn)() = nullptr;
    Ptr<Record> (*makeRecord)() = nullptr;
    // Of records that belong to the object that holds them, so that a copy of that gets its own; else none.
    Ptr<Record> (*copyRecord)(const Record& record) = nullptr;
};

class TypeInfo : public Nature {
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

    bool Has(Hook hook) const { return hooks >> static_cast<int>(hook) & 1; }

    // Enumerations.
    const std::vector<std::pair<std::string, int64_t>>& Names() const { return names_; }
    std::optional<int64_t> NumberOf(std::string_view name) const;
    std::string_view NameOf(int64_t number) const;
    bool TakesAnyNumber() const { return anyNumber_; }

    // Whether some form of a method can be called with so many arguments.
    static bool Takes(const Member& member, size_t count);
    // Whether some form takes these arguments.
    static bool Takes(const Member& member, Arguments& arguments);
    // The overload that takes these arguments best; what they leave out at the end is filled in.
    static const Member& Choose(const Member& member, Arguments& arguments);
    // Calls the best overload of `member` with the given arguments; results beyond the first are the outgoing ones.
    static Value Call(const Member& member, void* self, std::span<const Value> arguments,
                      std::vector<Value>* further = nullptr);
    // The address that members of `type` take for the thing in `value`: throws when it is gone or of another class.
    static void* Self(const Value& value, const TypeInfo& type);

private:
    friend class Description;
    friend class TypeSlot;

    explicit TypeInfo(Category category);
    // A method with other arguments than the base's of that name stands beside it and does not hide it.
    void AddFormsOfBase();

    std::string name_;
    const TypeInfo* base_ = nullptr;
    Category category_;
    uint32_t id_;
    std::vector<std::unique_ptr<Member>> members_;
    std::unordered_map<std::string_view, Member*> byName_;
    std::shared_ptr<Member> constructor_;
    std::vector<std::pair<std::string, int64_t>> names_;
    bool anyNumber_ = false;
};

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
        return std::is_base_of_v<ConvertContainer<Plain>, Convert<Plain>>;
}
template <class A>
constexpr bool inPlace = IsInPlace<A>();

// The type by which values hold what a function takes or gives: a Ref or Ptr for pointers and references.
template <class A>
constexpr auto HeldType() {
    using Plain = std::remove_cvref_t<A>;
    using Target = std::remove_const_t<std::remove_pointer_t<Plain>>;
    if constexpr (!std::is_reference_v<A> && !std::is_pointer_v<Plain>)
        return &ValueTypeOf<Plain>;
    else if constexpr (ObjectClass<Target>)
        return &ValueTypeOf<Ref<Target>>;
    else if constexpr (RecordClass<Target>)
        return &ValueTypeOf<Ptr<Target>>;
    else if constexpr (std::same_as<Target, TypeInfo>)
        return &ValueTypeOf<const TypeInfo*>;
    else
        return &ValueTypeOf<Plain>;
}

// 0 when the value does not fit, 1 when it can be converted, 2 when it is of this kind.
int Fits(const Value& value, const ValueType& type);

// An argument that a function takes by reference: its place in another value, or a copy of its own.
template <class Plain>
struct Passed {
    Passed(const Value& value, bool writable)
        : place(static_cast<Plain*>(PlaceAddress(value, ValueTypeOf<Plain>(), writable))) {
        if (place) return;
        if constexpr (std::is_copy_constructible_v<Plain>) {
            if constexpr (std::default_initializable<Plain>) {
                if (writable && value.GetKind() == Value::Kind::None) place = &own.emplace();
            }
            if (!place) place = &own.emplace(Convert<Plain>::From(value));
        } else {
            ThrowMismatch("a place in another value", value);
        }
    }
    operator const Plain&() const { return *place; }

    Plain* place;
    std::optional<Plain> own;
};

// A value as the argument of a C++ function that does not write it.
template <class A>
decltype(auto) Take(const Value& value) {
    using Plain = std::remove_cvref_t<A>;
    if constexpr (std::is_reference_v<A> && PassedByPointer<Plain>) {
        auto* target = Convert<std::conditional_t<std::same_as<Plain, TypeInfo>, const Plain*, Plain*>>::From(value);
        if (!target) ThrowMissing(TypeOf<Plain>(), value);
        return static_cast<A>(*target);
    } else if constexpr (inPlace<A>) {
        return Passed<Plain>(value, false);
    } else if constexpr (std::is_rvalue_reference_v<A>) {
        return Plain(Convert<Plain>::From(value));
    } else {
        return Convert<Plain>::From(value);
    }
}

// An argument of a function that writes some of them.
template <class A>
struct Argument {
    explicit Argument(Value& value) : value(value) {}
    decltype(auto) Pass() { return Take<A>(value); }
    void WriteBack() {}
    Value& value;
};
template <class A>
requires(outgoing<A>&& inPlace<A>) struct Argument<A> {
    using Plain = std::remove_cvref_t<A>;
    explicit Argument(Value& value) : value(value), passed(value, true) {}
    Plain& Pass() { return *passed.place; }
    void WriteBack() {
        if constexpr (std::is_copy_constructible_v<Plain>) {
            if (passed.own) value = Boxed<Plain>(std::move(*passed.own));
        }
    }
    Value& value;
    Passed<Plain> passed;
};
template <class A>
requires(outgoing<A> && !inPlace<A>) struct Argument<A> {
    using Plain = std::remove_cvref_t<A>;
    explicit Argument(Value& value)
        : value(value), own(value.GetKind() == Value::Kind::None ? Plain{} : Plain(Convert<Plain>::From(value))) {}
    Plain& Pass() { return own; }
    void WriteBack() { value = Convert<Plain>::To(own); }
    Value& value;
    Plain own;
};

template <class R>
Value ResultValue(R&& result) {
    using Plain = std::remove_cvref_t<R>;
    if constexpr (std::is_reference_v<R> && (ObjectClass<Plain> || RecordClass<Plain>))
        return ToValue(&result);
    else
        return Convert<Plain>::To(result);
}

// Calls of functions with values, for all that have this result and these arguments.
template <class R, class... A>
struct Calls {
    static constexpr bool writes = (outgoing<A> || ...);
    // A reference that may lead into an argument is not kept.
    static constexpr bool locatable = inPlace<R> && !(inPlace<A> || ...);
    // None behind the last.
    static constexpr const ValueType& (*takes[])() = {HeldType<A>()..., nullptr};

    template <class Function, size_t... I>
    static Value Call(const Function& function, [[maybe_unused]] Value* arguments, std::index_sequence<I...>) {
        if constexpr (writes) {
            std::tuple<Argument<A>...> taken(arguments[I]...);
            Value result;
            if constexpr (std::is_void_v<R>)
                function(std::get<I>(taken).Pass()...);
            else
                result = ResultValue<R>(function(std::get<I>(taken).Pass()...));
            (std::get<I>(taken).WriteBack(), ...);
            return result;
        } else if constexpr (std::is_void_v<R>) {
            function(Take<A>(arguments[I])...);
            return Value();
        } else {
            return ResultValue<R>(function(Take<A>(arguments[I])...));
        }
    }
    template <class Function, size_t... I>
    static void* Locate(const Function& function, [[maybe_unused]] Value* arguments, std::index_sequence<I...>) {
        return const_cast<std::remove_cvref_t<R>*>(&function(Take<A>(arguments[I])...));
    }

    static constexpr Signature Describe(Signature::Call call) {
        Signature signature{call};
        if constexpr (!std::is_void_v<R>) signature.result = HeldType<R>();
        signature.takes = takes;
        signature.arguments = sizeof...(A);
        signature.gives = !std::is_void_v<R>;
        signature.constant = std::is_const_v<std::remove_reference_t<R>>;
        int index = 0;
        ((signature.outgoing |= outgoing<A> ? 1u << index : 0u, ++index), ...);
        return signature;
    }
};

// A method and the object that it is called on.
template <class C, class Method>
struct BoundMethod {
    C* self;
    Method method;
    template <class... V>
    decltype(auto) operator()(V&&... values) const {
        return (self->*method)(std::forward<V>(values)...);
    }
};

template <class C, class Method, class R, class... A>
struct MethodThunk : Calls<R, A...> {
    static auto Bind(const void* target, void* self) {
        return BoundMethod<C, Method>{static_cast<C*>(self), *static_cast<const Method*>(target)};
    }
    static Value Call(const void* target, void* self, Value* arguments) {
        return Calls<R, A...>::Call(Bind(target, self), arguments, std::index_sequence_for<A...>());
    }
    static void* Locate(const void* target, void* self, Value* arguments) {
        return Calls<R, A...>::Locate(Bind(target, self), arguments, std::index_sequence_for<A...>());
    }
};

template <class Function>
struct Thunk;
template <class C, class R, class... A>
struct Thunk<R (C::*)(A...)> : MethodThunk<C, R (C::*)(A...), R, A...> {};
template <class C, class R, class... A>
struct Thunk<R (C::*)(A...) const> : MethodThunk<const C, R (C::*)(A...) const, R, A...> {};
template <class R, class... A>
struct Thunk<R (*)(A...)> : Calls<R, A...> {
    using Function = R (*)(A...);
    static Value Call(const void* target, void*, Value* arguments) {
        return Calls<R, A...>::Call(*static_cast<const Function*>(target), arguments, std::index_sequence_for<A...>());
    }
    static void* Locate(const void* target, void*, Value* arguments) {
        return Calls<R, A...>::Locate(*static_cast<const Function*>(target), arguments,
                                      std::index_sequence_for<A...>());
    }
};

template <class Function>
constexpr Signature SignatureOf() {
    Signature signature = Thunk<Function>::Describe(&Thunk<Function>::Call);
    if constexpr (Thunk<Function>::locatable) signature.locate = &Thunk<Function>::Locate;
    return signature;
}
template <class Function>
inline constexpr Signature signatureOf = SignatureOf<Function>();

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

    // A data member. Content files may set it and copies take it over, unless it is declared as `State`.
    template <class M, class C>
    Type& Field(std::string_view name, M C::*field) {
        AddField(name, ValueTypeOf<M>(), Offset(field), true);
        return Known();
    }
    // A data member for scripts only: a copy starts with what the constructor leaves.
    template <class M, class C>
    Type& State(std::string_view name, M C::*field) {
        AddField(name, ValueTypeOf<M>(), Offset(field), false);
        return Known();
    }

    // Getters and functions that give a list, a map or a larger plain value by reference let scripts work on the
    // original (or only read it, when it is const). They are called again each time a script uses it.

    // A getter, or a getter and a setter. `Stored` after it lets content files set it and copies take it over.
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

    template <class C, class R, class... A>
    Type& Method(std::string_view name, R (C::*method)(A...)) {
        return Add(name, Member::Kind::Method, static_cast<R (Root::*)(A...)>(static_cast<R (T::*)(A...)>(method)));
    }
    template <class C, class R, class... A>
    Type& Method(std::string_view name, R (C::*method)(A...) const) {
        return Add(name, Member::Kind::Method,
                   static_cast<R (Root::*)(A...) const>(static_cast<R (T::*)(A...) const>(method)));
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

    template <class R>
    Type& StaticProperty(std::string_view name, R (*get)()) {
        return Add(name, Member::Kind::StaticProperty, get);
    }
    template <class R, class A>
    Type& StaticProperty(std::string_view name, R (*get)(), void (*set)(A)) {
        StaticProperty(name, get);
        return SetBy(set);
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
    constexpr TypeSlot(TypeInfo::Category category, const Nature* (*describe)(TypeInfo& info))
        : category_(category), describe_(describe) {}

    const TypeInfo& Get() {
        const TypeInfo* made = made_.load(std::memory_order_acquire);
        return made ? *made : Make();
    }

private:
    const TypeInfo& Make();

    TypeInfo::Category category_;
    const Nature* (*describe_)(TypeInfo& info);
    std::atomic<const TypeInfo*> made_{nullptr};
    const TypeInfo* making_ = nullptr;
};

namespace detail {

template <class T>
constexpr TypeInfo::Category CategoryOf() {
    if constexpr (std::is_enum_v<T>)
        return TypeInfo::Category::Enum;
    else if constexpr (ObjectClass<T>)
        return TypeInfo::Category::Object;
    else if constexpr (RecordClass<T>)
        return TypeInfo::Category::Record;
    else
        return TypeInfo::Category::Struct;
}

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
    static constinit TypeSlot slot(detail::CategoryOf<T>(), &detail::DescribeType<T>);
    return slot.Get();
}

}  // namespace engine

#include "engine/type/MathTypes.h"
