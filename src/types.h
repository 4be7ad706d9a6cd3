// Every class of the game that scripts, scenes and templates can name, besides those of the engine. Each folder lists
// its own.
#pragma once

namespace engine {
class TypeList;
}

namespace QEND {

void AddGameTypes(engine::TypeList& types);

}  // namespace QEND
