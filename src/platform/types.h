// The classes of this folder that scripts, scenes and templates can name.
#pragma once

namespace engine {
class TypeList;
}

namespace QEND {

void AddPlatformTypes(engine::TypeList& types);

}  // namespace QEND
