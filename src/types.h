// The classes of the game that scripts, scenes and templates can name, besides those of the engine. Each folder lists
// its own in its types.cpp.
#pragma once

namespace engine {
class TypeList;
}

namespace QEND {

void AddGameTypes(engine::TypeList& types);  // all of them

void AddActorTypes(engine::TypeList& types);
void AddCombatTypes(engine::TypeList& types);
void AddConfigTypes(engine::TypeList& types);
void AddCoreTypes(engine::TypeList& types);
void AddDataTypes(engine::TypeList& types);
void AddFxTypes(engine::TypeList& types);
void AddHudTypes(engine::TypeList& types);
void AddMotionTypes(engine::TypeList& types);
void AddNetTypes(engine::TypeList& types);
void AddPlatformTypes(engine::TypeList& types);
void AddResTypes(engine::TypeList& types);
void AddSceneTypes(engine::TypeList& types);
void AddSessionTypes(engine::TypeList& types);
void AddStartTypes(engine::TypeList& types);
void AddUiTypes(engine::TypeList& types);
void AddUpdateTypes(engine::TypeList& types);

}  // namespace QEND
