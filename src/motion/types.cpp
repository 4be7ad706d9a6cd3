#include "types.h"

#include "engine/type/TypeList.h"
#include "motion/ActorStates.h"
#include "motion/AnimationCurveBase.h"
#include "motion/AnimationMgr.h"
#include "motion/EventTouchMono.h"
#include "motion/HitFlyMotionBase.h"
#include "motion/MoveController.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/SceneDataMgr.h"
#include "motion/ServerPositionConverter.h"
#include "motion/TimerState.h"

namespace QEND {

void AddMotionTypes(engine::TypeList& types) {
    types.Add<ACTOR_STATE>().Add<StateParameter>().Add<BehitParam>().Add<TimerStateParam>().Add<LimitParam>();
    types.Add<FearParam>().Add<SheepParam>().Add<DizzyParam>().Add<CharmParam>().Add<DisarmParam>();
    types.Add<IActorState>().Add<TimerState>().Add<StandState>().Add<MovingState>().Add<RunState>();
    types.Add<StoryStandState>().Add<StoryPlayAnimState>().Add<StoryPlayAnimLoopState>();
    types.Add<AnimationMgr>().Add<AnimationCurveBase>().Add<AnimationCurveData>().Add<CurveData>();
    types.Add<OneCurveData>().Add<HitFlyMotionBase>();
    types.Add<IMoveAgent>().Add<MoveController>().Add<MoveStatus>().Add<ServerPositionConverter>();
    types.Add<EventTouchMono>().Add<SceneDataMgr>().Add<MulScenesPathFinder>();
}

}  // namespace QEND
