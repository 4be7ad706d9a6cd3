// The parts of a path within the content: "UI/Atlas/Common.atlas" has the file name "Common.atlas", the stem "Common"
// and the extension ".atlas".
#pragma once

#include <string_view>

namespace engine {

inline std::string_view FileName(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// Returns the extension with its dot; empty if there is none.
inline std::string_view Extension(std::string_view path) {
    std::string_view name = FileName(path);
    size_t dot = name.rfind('.');
    return dot == std::string_view::npos ? std::string_view() : name.substr(dot);
}

inline std::string_view Stem(std::string_view path) {
    std::string_view name = FileName(path);
    return name.substr(0, name.size() - Extension(name).size());
}

}  // namespace engine
