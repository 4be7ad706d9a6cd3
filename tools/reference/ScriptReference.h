// The page that tells makers of scripts and content what they can use: all classes that the running game describes, in
// the words of their headers.
#pragma once

#include <string>

#include "engine/type/TypeList.h"

namespace reference {

// Where the page stands in the repository.
inline constexpr const char* scriptReferenceFile = "docs/script-reference.md";

// `sources` is the folder src/.
std::string ScriptReference(const engine::TypeList& types, const std::string& sources);

}  // namespace reference
