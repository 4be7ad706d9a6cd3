// The folder of the running program, for paths of scripts that start there.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class HomePath {
public:
    static void Describe(engine::Type<HomePath>& type);

    // Sets CurHomePath to the folder of the program's file.
    static void InitHomePath();
    // Empty until somebody has set it.
    static const std::string& CurHomePath();
    static void SetCurHomePath(const std::string& path);
    // Returns a path that starts at CurHomePath as an absolute one. Paths from the root stay as they are.
    static std::string GetAbsolutePath(const std::string& path);
};

}  // namespace QEND
