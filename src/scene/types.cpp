#include "types.h"

#include "engine/type/TypeList.h"
#include "scene/Broked.h"
#include "scene/CurentScene.h"
#include "scene/DropMgr.h"
#include "scene/GameLogicMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/MapMgr.h"
#include "scene/SceneMgr.h"
#include "scene/SceneObjMgr.h"

namespace QEND {

void AddSceneTypes(engine::TypeList& types) {
    types.Add<CurentScene>().Add<DropMgr>().Add<GameLogicMgr>().Add<SceneMgr>().Add<SceneObjMgr>().Add<PVP_TYPE>();
    types.Add<Broked>().Add<DropItem>().Add<DropBuffItem>();
    types.Add<MapMgr>().Add<MapMgr::MapType>().Add<LoadingWindowImpl>();
}

}  // namespace QEND
