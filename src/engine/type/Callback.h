// A callback that can be compared: an object and a method, a script function, or a plain function object. Two callbacks
// with the same target and method are equal. Calling one whose object is gone throws ObjectDestroyed.
#pragma once

#include <memory>

#include "engine/base/Errors.h"
#include "engine/type/ValueType.h"

namespace engine {

template <class Signature>
class Callback;

template <class R, class... A>
class Callback<R(A...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template <class T, class C>
    requires std::derived_from<T, C> Callback(T* target, R (C::*method)(A...)) { Bind<C>(target, method); }
    template <class T, class C>
    requires std::derived_from<T, C> Callback(const Ref<T>& target, R (C::*method)(A...))
        : Callback(target.Get(), method) {}
    template <class T, class C>
    requires std::derived_from<T, C> Callback(const Ptr<T>& target, R (C::*method)(A...))
        : Callback(target.Get(), method) {}

    Callback(Ptr<ScriptFunction> function) {
        if (!function.Stored()) return;
        invoke_ = [](const Callback& self, A... arguments) -> R {
            Value values[sizeof...(A) + 1] = {ToValue(arguments)...};
            auto* function = static_cast<ScriptFunction*>(self.record_.Get());
            if constexpr (std::is_void_v<R>) {
                function->Call(values, sizeof...(A));
            } else {
                const Value answer = function->Call(values, sizeof...(A));
                if constexpr (std::same_as<R, bool>)
                    return answer.IsTruthy();
                else
                    return R(FromValue<R>(answer));
            }
        };
        record_ = function;
        isScriptFunction_ = true;
    }

    // A callback made from a function object is equal only to its own copies.
    template <class F>
    requires(!std::same_as<std::remove_cvref_t<F>, Callback> && std::is_invocable_r_v<R, F&, A...>)
        Callback(F function) {
        struct Holder : Record {
            explicit Holder(F function) : function(std::move(function)) {}
            F function;
        };
        record_ = Ptr<Record>(new Holder(std::move(function)));
        invoke_ = [](const Callback& self, A... arguments) -> R {
            return static_cast<Holder*>(self.record_.Get())->function(std::forward<A>(arguments)...);
        };
    }

    // An empty callback does nothing when it is called; if it has to give a result, it throws ObjectDestroyed.
    R operator()(A... arguments) const {
        if constexpr (std::is_void_v<R>) {
            if (!invoke_) return;
        }
        if (!invoke_) detail::ThrowDestroyed();
        return invoke_(*this, std::forward<A>(arguments)...);
    }

    // Whether the callback isn't empty. Its target may be gone.
    explicit operator bool() const { return invoke_ != nullptr; }
    // Whether the callback's object is gone or its scripts have ended.
    bool IsTargetGone() const {
        if (isScriptFunction_) return static_cast<const ScriptFunction*>(record_.Get())->HaveScriptsEnded();
        return object_.Stored() && !object_.Alive();
    }
    bool operator==(std::nullptr_t) const { return !invoke_; }
    bool operator==(const Callback& other) const {
        return invoke_ == other.invoke_ && record_ == other.record_ && object_.Identity() == other.object_.Identity() &&
               method_ == other.method_;
    }
    // For copied objects: if the callback's target was copied, too, binds the callback to that copy.
    void Remap(const RefMap& copies) {
        if (Object* copy = copies.Find(object_.Get())) object_ = copy;
    }
    // The script function that the callback was made from, or null.
    Ptr<ScriptFunction> Script() const { return isScriptFunction_ ? record_.template As<ScriptFunction>() : nullptr; }

private:
    template <class C, class M>
    void Bind(C* target, M method) {
        if (!target) return;
        static_assert(sizeof(M) <= sizeof(method_));
        std::memcpy(method_.data(), &method, sizeof(M));
        if constexpr (std::derived_from<C, Object>) {
            object_ = Ref<Object>(target);
            invoke_ = [](const Callback& self, A... arguments) -> R {
                Object* object = self.object_.Get();
                if (!object) detail::ThrowDestroyed();
                return (static_cast<C*>(object)->*self.Method<M>())(std::forward<A>(arguments)...);
            };
        } else {
            record_ = Ptr<Record>(target);
            invoke_ = [](const Callback& self, A... arguments) -> R {
                return (static_cast<C*>(self.record_.Get())->*self.Method<M>())(std::forward<A>(arguments)...);
            };
        }
    }

    template <class M>
    M Method() const {
        M method;
        std::memcpy(&method, method_.data(), sizeof(M));
        return method;
    }

    R (*invoke_)(const Callback&, A...) = nullptr;
    Ref<Object> object_;
    Ptr<Record> record_;
    std::array<uint64_t, 2> method_{};
    bool isScriptFunction_ = false;
};

template <class R, class... A>
struct Convert<Callback<R(A...)>> {
    using Type_ = Callback<R(A...)>;

    // A native callback as scripts get it: a function that they can call.
    struct NativeFunction : ScriptFunction {
        explicit NativeFunction(Type_ callback) : callback(std::move(callback)) {}
        Value Call(const Value* arguments, size_t count) override {
            if (count < sizeof...(A)) throw TypeMismatch("too few arguments for a callback");
            return CallWith(arguments, std::index_sequence_for<A...>());
        }
        std::vector<Value> CallForAllResults(const Value* arguments, size_t count) override {
            return {Call(arguments, count)};
        }
        template <size_t... I>
        Value CallWith(const Value* arguments, std::index_sequence<I...>) {
            (void)arguments;
            if constexpr (std::is_void_v<R>) {
                callback(Convert<std::remove_cvref_t<A>>::From(arguments[I])...);
                return Value();
            } else {
                return ToValue(callback(Convert<std::remove_cvref_t<A>>::From(arguments[I])...));
            }
        }
        Type_ callback;
    };

    static Type_ From(const Value& value) {
        auto function = Convert<Ptr<ScriptFunction>>::From(value);
        if (auto native = function.template As<NativeFunction>(); native.Stored()) return native->callback;
        return function;
    }
    static Value To(const Type_& callback) {
        if (!callback) return Value();
        if (auto script = callback.Script(); script.Stored()) return Ptr<Record>(script);
        return Ptr<Record>(new NativeFunction(callback));
    }
    static ValueType Type() {
        static constexpr const ValueType& (*takes[])() = {&ValueTypeOf<std::remove_cvref_t<A>>..., nullptr};
        ValueType type = PlainValueType<Type_>(ValueType::Kind::Callback);
        type.takes = takes;
        if constexpr (!std::is_void_v<R>) type.result = &ValueTypeOf<std::remove_cvref_t<R>>;
        type.remap = [](void* address, RefMap& copies) { static_cast<Type_*>(address)->Remap(copies); };
        return type;
    }
};

}  // namespace engine
