// References to scene objects and components. A reference is empty, alive or dead; it never dangles, and a dead one
// reads as none.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

namespace engine {

class Object;

namespace detail {

// One place per living object, used again with a new serial after the object's end. Places are never given back to the
// system, so an old reference can always ask.
struct Life {
    Object* object = nullptr;
    uint64_t serial = 1;
    Life* next = nullptr;
};

[[noreturn]] void ThrowDestroyed();

}  // namespace detail

template <class T>
class Ref {
public:
    using Element = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) {
        if (object) {
            life_ = object->life_;
            // Of a destroyed object that still runs: dead, and equal to what referred to it before.
            serial_ = life_->object ? life_->serial : life_->serial - 1;
        }
    }
    template <class U>
    requires(!std::same_as<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : life_(other.life_), serial_(other.serial_) {}

    // False only when nothing was ever stored or it was cleared.
    bool Stored() const { return life_ != nullptr; }
    bool Alive() const { return life_ && life_->serial == serial_; }
    explicit operator bool() const { return Alive(); }

    // The object, or none when it is gone. Use the pointer within the call, never keep it.
    T* Get() const { return Alive() ? static_cast<T*>(life_->object) : nullptr; }

    // Throws ObjectDestroyed when there is no living object, unless its class has a stand-in for those that are gone.
    T* operator->() const {
        if constexpr (requires { T::StandIn(); }) {
            if (Stored() && !Alive()) return T::StandIn();
        }
        if (!Alive()) detail::ThrowDestroyed();
        return static_cast<T*>(life_->object);
    }
    T& operator*() const { return *operator->(); }

    // The same object as another class, or none when it is not one.
    template <class U>
    Ref<U> As() const {
        return Ref<U>(dynamic_cast<U*>(Get()));
    }

    // The same target, dead or not; what is not alive also equals none.
    template <class U>
    bool operator==(const Ref<U>& other) const {
        if (life_ == other.life_ && serial_ == other.serial_) return true;
        return (!life_ && !other.Alive()) || (!other.life_ && !Alive());
    }
    bool operator==(std::nullptr_t) const { return !Alive(); }
    template <class U>
    requires std::is_convertible_v<U*, const Object*>
    bool operator==(U* other) const {
        return *this == Ref<std::remove_const_t<U>>(const_cast<std::remove_const_t<U>*>(other));
    }

    // Tells targets apart for as long as the program runs; 0 for an empty reference.
    uint64_t Identity() const {
        return life_ ? reinterpret_cast<uintptr_t>(life_) / sizeof(detail::Life) ^ serial_ << 40 : 0;
    }

private:
    template <class U>
    friend class Ref;

    detail::Life* life_ = nullptr;
    uint64_t serial_ = 0;
};

}  // namespace engine

// Map keys go by the target alone, dead or not.
template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& reference) const { return std::hash<uint64_t>()(reference.Identity()); }
};
