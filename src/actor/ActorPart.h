// Describes functions and fields that scripts use on the character, but that belong to one of its parts:
//
//     ActorPart<&ActorObj::Buffs>(type)
//         .Field<&ActorBuffs::List>("buffList")
//         .Method<&ActorBuffs::Remove>("RemoveBuff");
#pragma once

#include <functional>
#include <tuple>

#include "actor/ActorObj.h"

namespace QEND {

template <auto member, auto part, class R, class... A>
R ActorObj::CallPart(A... arguments) {
    return std::invoke(member, (this->*part)(), std::forward<A>(arguments)...);
}

template <auto part>
class ActorPart {
public:
    explicit ActorPart(engine::Type<ActorObj>& type) : m_type(type) {}

    template <auto method>
    ActorPart& Method(std::string_view name) {
        m_type.Method(name, Forward<method>(method));
        return *this;
    }
    // A function that scripts read like a field.
    template <auto get>
    ActorPart& Property(std::string_view name) {
        m_type.Property(name, Forward<get>(get));
        return *this;
    }
    // `path` is the field itself, or a field of the part followed by the one within it.
    template <auto... path>
    ActorPart& Field(std::string_view name) {
        return Add<path...>(name, std::get<sizeof...(path) - 1>(std::tuple(path...)));
    }

private:
    using Part = std::remove_reference_t<std::invoke_result_t<decltype(part), ActorObj&>>;

    template <auto member, class R, class... A>
    static constexpr auto Call() {
        return static_cast<R (ActorObj::*)(A...)>(&ActorObj::CallPart<member, part, R, A...>);
    }
    template <auto method, class P, class R, class... A>
    static constexpr auto Forward(R (P::*)(A...)) {
        return Call<method, R, A...>();
    }
    template <auto method, class P, class R, class... A>
    static constexpr auto Forward(R (P::*)(A...) const) {
        return Call<method, R, A...>();
    }

    template <auto... path, class P, class T>
    ActorPart& Add(std::string_view name, T P::*) {
        m_type.Property(name, Call<&Get<T, path...>, T&>(), Call<&Set<T, path...>, void, const T&>());
        return *this;
    }
    template <class T, auto... path>
    static T& Get(Part& owner) {
        return (owner.*....*path);
    }
    template <class T, auto... path>
    static void Set(Part& owner, const T& value) {
        Get<T, path...>(owner) = value;
    }

    engine::Type<ActorObj>& m_type;
};

}  // namespace QEND
