// Whoever leaves the world leaves his body in a pool, far away: references to it stay alive, but nobody is there, and
// later somebody else is. Ask this before you go on towards somebody, draw him or come back to him.
#pragma once

#include "engine/object/Ref.h"

namespace QEND {

// Of a body, or of a component of it.
template <class Reference>
bool IsHere(const Reference& body) {
    if (!body) return false;
    if constexpr (requires { body->Owner(); })
        return body->Owner().ActiveInHierarchy();
    else
        return body->ActiveInHierarchy();
}

// Somebody for as long as he stays in the world. Whatever waits for a load, a frame or an answer keeps him like this.
template <class T>
class Stay {
public:
    Stay() = default;
    Stay(T* who) : m_who(who), m_id(who ? who->EntityID : 0) {}

    // None once he has left.
    T* Get() const { return m_id != 0 && m_who && m_who->EntityID == m_id ? m_who.Get() : nullptr; }
    explicit operator bool() const { return Get(); }
    T* operator->() const { return Get(); }
    bool operator==(const Stay&) const = default;

private:
    engine::Ref<T> m_who;
    int32_t m_id = 0;  // another one for each stay
};

}  // namespace QEND
