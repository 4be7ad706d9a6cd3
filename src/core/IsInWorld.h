// When a character leaves the world, his body goes into a pool, far away. References to it stay valid, but nobody is
// there, and later the body is somebody else's. So ask IsActiveInWorld before you go on towards a character, draw him
// or come back to him.
#pragma once

#include "engine/object/Ref.h"

namespace QEND {

// Returns whether a body, or the body with this component, is in the world. False for null.
template <class Reference>
bool IsActiveInWorld(const Reference& body) {
    if (!body) return false;
    if constexpr (requires { body->Owner(); })
        return body->Owner().ActiveInHierarchy();
    else
        return body->ActiveInHierarchy();
}

// A reference to a character that becomes empty when he leaves the world. Use it wherever you wait for a load, a frame
// or an answer.
template <class T>
class InWorldRef {
public:
    InWorldRef() = default;
    InWorldRef(T* character) : m_character(character), m_id(character ? character->EntityID : 0) {}

    // Null once the character has left.
    T* Get() const { return m_id != 0 && m_character && m_character->EntityID == m_id ? m_character.Get() : nullptr; }
    explicit operator bool() const { return Get(); }
    T* operator->() const { return Get(); }
    bool operator==(const InWorldRef&) const = default;

private:
    engine::Ref<T> m_character;
    int32_t m_id = 0;  // his EntityID, another one each time he comes
};

}  // namespace QEND
