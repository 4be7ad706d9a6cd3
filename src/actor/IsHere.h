// Whoever leaves the world leaves his body in a pool, far away: references to it stay alive, but nobody is there. For
// all that goes on towards somebody, or draws him.
#pragma once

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

}  // namespace QEND
