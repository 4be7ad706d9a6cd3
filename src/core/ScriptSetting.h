// Static values of a class that scripts may change. They are the fields of a plain struct, of which each running game
// has one; its initial values are the defaults.
//
//     struct Settings { float gap = 0.3f; };
//     type.StaticField<&ScriptSetting<&Settings::gap>>("ShowAttrGap");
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
auto& ScriptSetting() {
    return engine::Shared<typename detail::MemberOf<decltype(member)>::Class>().*member;
}

}  // namespace QEND
