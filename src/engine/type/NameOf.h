// The names that things have in the source, as the compiler knows them: `nameOf<&TimeMgr::TimeScale>` of a member or a
// function is "TimeScale", `className<TimeMgr>` is "TimeMgr".
#pragma once

#include <string_view>

namespace engine {

namespace detail {

// Returns the last word of the template argument in a signature, which the compiler writes like this: "[with auto
// member = &QEND::TimeMgr::TimeScale; ...]".
constexpr std::string_view LastNameIn(std::string_view signature) {
    signature = signature.substr(0, signature.find_first_of(";]", signature.find(" = ")));
    return signature.substr(signature.find_last_of(" :") + 1);
}
template <auto member>
constexpr std::string_view MemberName() {
    return LastNameIn(__PRETTY_FUNCTION__);
}
template <class T>
constexpr std::string_view ClassName() {
    return LastNameIn(__PRETTY_FUNCTION__);
}

}  // namespace detail

template <auto member>
inline constexpr std::string_view nameOf = detail::MemberName<member>();
template <class T>
inline constexpr std::string_view className = detail::ClassName<T>();

}  // namespace engine
