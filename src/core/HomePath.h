// The folder of the running program, for paths of scripts that start there.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class HomePath {
public:
    static void Describe(engine::Type<HomePath>& type);

    static void InitHomePath();
    // Empty until it is set.
    static const std::string& CurHomePath();
    static void SetCurHomePath(const std::string& path);
    // A path that starts at the root stays as it is.
    static std::string GetAbsolutePath(const std::string& path);
};

}  // namespace QEND
