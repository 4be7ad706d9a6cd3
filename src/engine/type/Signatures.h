// Calls C++ functions with Values: for each signature there is code that converts the arguments for the function, and
// its result to a Value. Part of Type.h.
#pragma once

#include <tuple>

#include "engine/type/TypeInfo.h"

namespace engine {

namespace detail {

// Objects, records and classes are passed to functions by pointer or reference, and never copied.
template <class T>
concept PassedByPointer = ObjectClass<T> || RecordClass<T> || std::same_as<T, TypeInfo>;

template <class A>
constexpr bool outgoing = std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>> &&
                          !PassedByPointer<std::remove_cvref_t<A>>;

// Whether a function takes or returns a list, a map or a larger plain value by reference, so that it isn't copied.
template <class A>
constexpr bool IsLargeValueReference() {
    using Plain = std::remove_cvref_t<A>;
    if constexpr (!std::is_lvalue_reference_v<A> || PassedByPointer<Plain>)
        return false;
    else if constexpr (requires { Convert<Plain>::small; })
        return !Convert<Plain>::small;
    else
        return std::is_base_of_v<ConvertContainer<Plain>, Convert<Plain>>;
}
template <class A>
constexpr bool inPlace = IsLargeValueReference<A>();

// Returns the function that gives the type which a Value has for an argument or a result: a Ref or Ptr for pointers and
// references to objects and records.
template <class A>
constexpr auto ArgumentTypeGetter() {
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

// An argument that a function takes by reference. It refers to the original if the Value does so, else to a copy that
// is kept here.
template <class Plain>
struct ReferenceArgument {
    ReferenceArgument(const Value& value, bool writable)
        : address(static_cast<Plain*>(FindReferencedPart(value, ValueTypeOf<Plain>(), writable))) {
        if (address) return;
        if constexpr (std::is_copy_constructible_v<Plain>) {
            if constexpr (std::default_initializable<Plain>) {
                if (writable && value.GetKind() == Value::Kind::None) address = &copy.emplace();
            }
            if (!address) address = &copy.emplace(Convert<Plain>::From(value));
        } else {
            ThrowMismatch("a place in another value", value);
        }
    }
    operator const Plain&() const { return *address; }

    Plain* address;
    std::optional<Plain> copy;
};

// Record classes with a stand-in: a function that takes a pointer to one gets the stand-in and never a null pointer.
template <class T>
concept HasStandIn = RecordClass<T> && requires {
    T::StandIn();
};

// Converts a Value to an argument that the function does not write. A pointer may be null; a reference without an
// object or record throws.
template <class A>
decltype(auto) ConvertArgument(const Value& value) {
    using Plain = std::remove_cvref_t<A>;
    if constexpr (std::is_reference_v<A> && PassedByPointer<Plain>) {
        auto* target = Convert<std::conditional_t<std::same_as<Plain, TypeInfo>, const Plain*, Plain*>>::From(value);
        if (!target) ThrowMissing(TypeOf<Plain>(), value);
        return static_cast<A>(*target);
    } else if constexpr (HasStandIn<std::remove_pointer_t<Plain>>) {
        auto* target = Convert<Plain>::From(value);
        return target ? target : std::remove_pointer_t<Plain>::StandIn();
    } else if constexpr (inPlace<A>) {
        return ReferenceArgument<Plain>(value, false);
    } else if constexpr (std::is_rvalue_reference_v<A>) {
        return Plain(Convert<Plain>::From(value));
    } else {
        return Convert<Plain>::From(value);
    }
}

// One argument of a function with output arguments (references that aren't const): `Pass` converts the value for the
// call, `WriteBack` puts an output back into it.
template <class A>
struct Argument {
    explicit Argument(Value& value) : value(value) {}
    decltype(auto) Pass() { return ConvertArgument<A>(value); }
    void WriteBack() {}
    Value& value;
};
template <class A>
requires(outgoing<A>&& inPlace<A>) struct Argument<A> {
    using Plain = std::remove_cvref_t<A>;
    explicit Argument(Value& value) : value(value), argument(value, true) {}
    Plain& Pass() { return *argument.address; }
    void WriteBack() {
        if constexpr (std::is_copy_constructible_v<Plain>) {
            if (argument.copy) value = WrapInRecord<Plain>(std::move(*argument.copy));
        }
    }
    Value& value;
    ReferenceArgument<Plain> argument;
};
template <class A>
requires(outgoing<A> && !inPlace<A>) struct Argument<A> {
    using Plain = std::remove_cvref_t<A>;
    explicit Argument(Value& value)
        : value(value), copy(value.GetKind() == Value::Kind::None ? Plain{} : Plain(Convert<Plain>::From(value))) {}
    Plain& Pass() { return copy; }
    void WriteBack() { value = Convert<Plain>::To(copy); }
    Value& value;
    Plain copy;
};

template <class R>
Value ResultValue(R&& result) {
    using Plain = std::remove_cvref_t<R>;
    if constexpr (std::is_reference_v<R> && (ObjectClass<Plain> || RecordClass<Plain>))
        return ToValue(&result);
    else
        return Convert<Plain>::To(result);
}

// Calls functions that have this result and these arguments with Values.
template <class R, class... A>
struct Calls {
    static constexpr bool writes = (outgoing<A> || ...);
    // Whether scripts can work on the original that the function returns by reference. Not when it also takes a
    // reference: the result may lead into that argument, which isn't kept.
    static constexpr bool canCallForAddress = inPlace<R> && !(inPlace<A> || ...);
    // The types of the arguments, with null behind the last one.
    static constexpr const ValueType& (*takes[])() = {ArgumentTypeGetter<A>()..., nullptr};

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
            function(ConvertArgument<A>(arguments[I])...);
            return Value();
        } else {
            return ResultValue<R>(function(ConvertArgument<A>(arguments[I])...));
        }
    }
    template <class Function, size_t... I>
    static void* CallForAddress(const Function& function, [[maybe_unused]] Value* arguments,
                                std::index_sequence<I...>) {
        return const_cast<std::remove_cvref_t<R>*>(&function(ConvertArgument<A>(arguments[I])...));
    }

    static constexpr Signature Describe(Signature::Call call) {
        Signature signature{call};
        if constexpr (!std::is_void_v<R>) signature.result = ArgumentTypeGetter<R>();
        signature.takes = takes;
        signature.argumentCount = sizeof...(A);
        signature.isResultReadOnly = std::is_const_v<std::remove_reference_t<R>>;
        int index = 0;
        ((signature.outputMask |= outgoing<A> ? 1u << index : 0u, ++index), ...);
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
    static void* CallForAddress(const void* target, void* self, Value* arguments) {
        return Calls<R, A...>::CallForAddress(Bind(target, self), arguments, std::index_sequence_for<A...>());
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
    static void* CallForAddress(const void* target, void*, Value* arguments) {
        return Calls<R, A...>::CallForAddress(*static_cast<const Function*>(target), arguments,
                                              std::index_sequence_for<A...>());
    }
};

template <class Function>
constexpr Signature SignatureOf() {
    Signature signature = Thunk<Function>::Describe(&Thunk<Function>::Call);
    if constexpr (Thunk<Function>::canCallForAddress) signature.callForAddress = &Thunk<Function>::CallForAddress;
    return signature;
}
template <class Function>
inline constexpr Signature signatureOf = SignatureOf<Function>();

}  // namespace detail

}  // namespace engine
