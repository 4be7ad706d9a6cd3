// Rows of the character's description for what scripts call there and one of its parts does:
//
//     using Part = ActorPart<&ActorObj::Buffs>;
//     type.Method("RemoveBuff", Part::Row<&ActorBuffs::Remove>())
//         .Property("buffList", Part::Row<&ActorBuffs::List>(), Part::Setter<&ActorBuffs::List>());
#pragma once

#include <functional>

#include "actor/ActorObj.h"

namespace QEND {

template <auto member, auto part, class R, class... A>
R ActorObj::OfPart(A... arguments) {
    return std::invoke(member, (this->*part)(), std::forward<A>(arguments)...);
}

template <auto part>
class ActorPart {
public:
    // A function of the part, or the getter of a field.
    template <auto member>
    static constexpr auto Row() {
        return Find<member>(member);
    }
    template <auto field>
    static constexpr auto Setter() {
        return SetterOf<field>(field);
    }

private:
    template <auto field, class P, class T>
    static void Set(P& owner, const T& value) {
        owner.*field = value;
    }

    template <auto member, class R, class... A>
    static constexpr auto Forward() {
        return static_cast<R (ActorObj::*)(A...)>(&ActorObj::OfPart<member, part, R, A...>);
    }
    template <auto method, class P, class R, class... A>
    static constexpr auto Find(R (P::*)(A...)) {
        return Forward<method, R, A...>();
    }
    template <auto method, class P, class R, class... A>
    static constexpr auto Find(R (P::*)(A...) const) {
        return Forward<method, R, A...>();
    }
    template <auto field, class P, class T>
    static constexpr auto Find(T P::*) requires(!std::is_function_v<T>) {
        return Forward<field, T&>();
    }
    template <auto field, class P, class T>
    static constexpr auto SetterOf(T P::*) {
        return Forward<&Set<field, P, T>, void, const T&>();
    }
};

}  // namespace QEND
