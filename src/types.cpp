/*
 * Gathers the types of the whole game by calling each folder's function; a new folder needs its
 * call here and its declaration in types.h.
 */
#include "types.h"

namespace QEND {

void AddGameTypes(engine::TypeList& types) {
    AddActorTypes(types);
    AddCombatTypes(types);
    AddConfigTypes(types);
    AddCoreTypes(types);
    AddDataTypes(types);
    AddFxTypes(types);
    AddHudTypes(types);
    AddMotionTypes(types);
    AddNetTypes(types);
    AddPlatformTypes(types);
    AddResTypes(types);
    AddSceneTypes(types);
    AddSessionTypes(types);
    AddStartTypes(types);
    AddUiTypes(types);
    AddUpdateTypes(types);
}

}  // namespace QEND
