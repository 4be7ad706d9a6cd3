/*
 * Enters the classes, enums and nested records of the actors and their managers into the engine's
 * type list, all through one function.
 */
#include "types.h"

#include "actor/ActorCooldowns.h"
#include "actor/ActorDisplayMgr.h"
#include "actor/ActorEventDispatcher.h"
#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/BaseAttr.h"
#include "actor/EntityMgr.h"
#include "actor/MonsterLoad.h"
#include "actor/MonsterObj.h"
#include "actor/MonsterPoolMgr.h"
#include "actor/MorphMgr.h"
#include "actor/NpcMgr.h"
#include "actor/NpcObj.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "actor/SceneLoader.h"
#include "engine/type/TypeList.h"

namespace QEND {

// The list belongs to the caller and is only added to. Add can be chained, so the grouping into
// statements is just for reading. A nested type such as ActorObj::SummonData needs its own Add
// beside that of its outer class; a further type needs its header above as well.
void AddActorTypes(engine::TypeList& types) {
    types.Add<Entity>().Add<EntityMgr>().Add<BaseAttr>().Add<BasicAttrEnum>();
    types.Add<ActorObj>().Add<ActorObj::SummonData>().Add<ActorObj::ShareCDData>().Add<ActorHealth>();
    types.Add<ActorEventArgs>();
    types.Add<PersonObj>().Add<PlayerObj>().Add<OtherPlayer>().Add<NpcObj>().Add<PetObj>();
    types.Add<MonsterObj>()
        .Add<Collider_Type>()
        .Add<MonsterExcelData>()
        .Add<MonsterInfo>()
        .Add<MonsterLoad>()
        .Add<MonsterType>();
    types.Add<ActorMgr>().Add<ActorDisplayMgr>().Add<SceneLoader>().Add<MorphMgr>().Add<NpcMgr>();
    types.Add<ObjectPoolManager>().Add<MonsterPoolMgr>();
}

}  // namespace QEND
