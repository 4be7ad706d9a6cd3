#include "types.h"

#include "engine/type/TypeList.h"
#include "hud/DropUIMgr.h"
#include "hud/FixedFlyManager.h"
#include "hud/FlyAttrManager.h"
#include "hud/FlyTextManager.h"
#include "hud/JoyStickMgr.h"
#include "hud/JoystickPanel.h"

namespace QEND {

void AddHudTypes(engine::TypeList& types) {
    types.Add<DropUIMgr>()
        .Add<FixedFlyManager>()
        .Add<FlyAttrManager>()
        .Add<FlyTextManager>()
        .Add<JoyStickMgr>()
        .Add<JoystickPanel>();
}

}  // namespace QEND
