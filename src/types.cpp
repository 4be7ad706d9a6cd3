#include "types.h"

#include "actor/types.h"
#include "combat/types.h"
#include "config/types.h"
#include "core/types.h"
#include "fx/types.h"
#include "hud/types.h"
#include "motion/types.h"
#include "net/types.h"
#include "platform/types.h"
#include "res/types.h"
#include "scene/types.h"
#include "session/types.h"
#include "ui/types.h"
#include "update/types.h"

namespace QEND {

void AddGameTypes(engine::TypeList& types) {
    AddActorTypes(types);
    AddCombatTypes(types);
    AddConfigTypes(types);
    AddCoreTypes(types);
    AddFxTypes(types);
    AddHudTypes(types);
    AddMotionTypes(types);
    AddNetTypes(types);
    AddPlatformTypes(types);
    AddResTypes(types);
    AddSceneTypes(types);
    AddSessionTypes(types);
    AddUiTypes(types);
    AddUpdateTypes(types);
}

}  // namespace QEND
