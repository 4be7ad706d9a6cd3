// Writes the page that tells makers of scripts and content which classes of the running game they can use, in the words
// of their headers.
#pragma once

#include <string>

#include "engine/type/TypeList.h"

namespace reference {

// Where the page stands in the repository.
inline constexpr const char* scriptReferenceFile = "docs/script-reference.md";

// `sourceFolder` is the folder src/.
std::string ScriptReference(const engine::TypeList& types, const std::string& sourceFolder);

}  // namespace reference
