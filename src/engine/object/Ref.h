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

// The record of one living object. After the object's end another object gets it, with a new serial. Its memory is
// never freed, so that an old reference can always read it.
struct RefSlot {
    Object* object = nullptr;
    uint64_t serial = 1;
    RefSlot* next = nullptr;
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
            refSlot_ = object->refSlot_;
            // A hook of a destroyed object may still be running and refer to the object: that reference is dead, and
            // equal to those made before.
            serial_ = refSlot_->object ? refSlot_->serial : refSlot_->serial - 1;
        }
    }
    template <class U>
    requires(!std::same_as<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : refSlot_(other.refSlot_), serial_(other.serial_) {}

    // False only when nothing was ever stored or it was cleared.
    bool Stored() const { return refSlot_ != nullptr; }
    bool Alive() const { return refSlot_ && refSlot_->serial == serial_; }
    explicit operator bool() const { return Alive(); }

    // The object, or none when it is gone. Use the pointer within the call, never keep it.
    T* Get() const { return Alive() ? static_cast<T*>(refSlot_->object) : nullptr; }

    // Throws ObjectDestroyed when there is no living object, unless its class has a stand-in for those that are gone.
    T* operator->() const {
        if constexpr (requires { T::StandIn(); }) {
            if (Stored() && !Alive()) return T::StandIn();
        }
        if (!Alive()) detail::ThrowDestroyed();
        return static_cast<T*>(refSlot_->object);
    }
    T& operator*() const { return *operator->(); }

    // The same object as another class, or none when it is not one.
    template <class U>
    Ref<U> As() const {
        return Ref<U>(dynamic_cast<U*>(Get()));
    }

    // True for references to the same object, also when that is gone. A reference to an object that is gone also equals
    // an empty one.
    template <class U>
    bool operator==(const Ref<U>& other) const {
        if (refSlot_ == other.refSlot_ && serial_ == other.serial_) return true;
        return (!refSlot_ && !other.Alive()) || (!other.refSlot_ && !Alive());
    }
    bool operator==(std::nullptr_t) const { return !Alive(); }
    template <class U>
    requires std::is_convertible_v<U*, const Object*>
    bool operator==(U* other) const {
        return *this == Ref<std::remove_const_t<U>>(const_cast<std::remove_const_t<U>*>(other));
    }

    // A number that no other object gets while the program runs; 0 for an empty reference.
    uint64_t Identity() const {
        return refSlot_ ? reinterpret_cast<uintptr_t>(refSlot_) / sizeof(detail::RefSlot) ^ serial_ << 40 : 0;
    }

private:
    template <class U>
    friend class Ref;

    detail::RefSlot* refSlot_ = nullptr;
    uint64_t serial_ = 0;
};

}  // namespace engine

// As the key of a map, a reference stands for its object, also when that is gone.
template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& reference) const { return std::hash<uint64_t>()(reference.Identity()); }
};
