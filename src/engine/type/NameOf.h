// The name that a member or a function has in the source, as the compiler knows it: `nameOf<&TimeMgr::Stop>` is "Stop".
#pragma once

#include <string_view>

namespace engine {

namespace detail {

// Where the compiler writes the member into the signature: "... [with auto member = &QEND::TimeMgr::Stop; ...]".
template <auto member>
constexpr std::string_view NamedIn() {
    std::string_view name = __PRETTY_FUNCTION__;
    name = name.substr(0, name.find_first_of(";]", name.find(" = ")));
    return name.substr(name.rfind("::") + 2);
}

}  // namespace detail

template <auto member>
inline constexpr std::string_view nameOf = detail::NamedIn<member>();

}  // namespace engine
