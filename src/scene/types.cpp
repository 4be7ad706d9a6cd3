#include "scene/types.h"

#include "engine/type/TypeList.h"
#include "scene/DropMgr.h"
#include "scene/GameLogicMgr.h"
#include "scene/SceneMgr.h"
#include "scene/SceneObjMgr.h"

namespace QEND {

void AddSceneTypes(engine::TypeList& types) {
    types.Add<DropMgr>().Add<GameLogicMgr>().Add<SceneMgr>().Add<SceneObjMgr>().Add<PVP_TYPE>();
}

}  // namespace QEND
