#include "types.h"

#include "actor/ActorMgr.h"
#include "actor/BaseAttr.h"
#include "actor/EntityMgr.h"
#include "actor/MorphMgr.h"
#include "actor/SceneLoader.h"
#include "engine/type/TypeList.h"

#include "actor/ActorHealth.h"
namespace QEND {

void AddActorTypes(engine::TypeList& types) {
    types.Add<ActorMgr>()
        .Add<ActorObj>()
        .Add<BaseAttr>()
        .Add<BasicAttrEnum>()
        .Add<Entity>()
        .Add<EntityMgr>()
        .Add<MorphMgr>()
        .Add<PlayerObj>()
        .Add<SceneLoader>()
        .Add<ActorHealth>();
}

}  // namespace QEND
