#include "types.h"

#include "engine/type/TypeList.h"
#include "motion/ActorStates.h"
#include "motion/BaseTool.h"
#include "motion/EventTouchMono.h"
#include "motion/MoveController.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/SceneDataMgr.h"

namespace QEND {

void AddMotionTypes(engine::TypeList& types) {
    types.Add<ACTOR_STATE>().Add<IActorState>().Add<StateParameter>().Add<StandState>().Add<RunState>();
    types.Add<StoryStandState>().Add<StoryPlayAnimState>().Add<StoryPlayAnimLoopState>();
    types.Add<IMoveAgent>().Add<MoveController>().Add<MoveStatus>();
    types.Add<EventTouchMono>().Add<BaseTool>().Add<ActorType>().Add<SceneDataMgr>().Add<MulScenesPathFinder>();
}

}  // namespace QEND
