// What a class has once for all and scripts may change: a plain struct of the running game, with the usual values in
// it.
//
//     struct Choices { float gap = 0.3f; };
//     type.StaticState<&Choice<&Choices::gap>>("ShowAttrGap");
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

namespace detail {

template <class T>
struct MemberOf;
template <class V, class C>
struct MemberOf<V C::*> {
    using Class = C;
};

}  // namespace detail

template <auto member>
auto& Choice() {
    return engine::Shared<typename detail::MemberOf<decltype(member)>::Class>().*member;
}

}  // namespace QEND
