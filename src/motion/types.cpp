/*
 * Adds the types of the motion code to the engine's type list. A single function does this in
 * groups: states and their parameters, then animation, then path finding, movement and map data.
 * The long row of headers belongs to it, since each type must be declared before it can be named
 * in an Add.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "motion/ActorAnimation.h"
#include "motion/ActorState.h"
#include "motion/AnimationCurveBase.h"
#include "motion/AnimationMgr.h"
#include "motion/AttackState.h"
#include "motion/BaseTool.h"
#include "motion/BehitState.h"
#include "motion/ControlStates.h"
#include "motion/DeathState.h"
#include "motion/EventTouchMono.h"
#include "motion/FollowPlayer.h"
#include "motion/GravityMotionBase.h"
#include "motion/HitFlyMotionBase.h"
#include "motion/ImbededAnimation.h"
#include "motion/MonsterMove.h"
#include "motion/MoveController.h"
#include "motion/MoveDispatcher.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/PlayerMove.h"
#include "motion/RunToAttackState.h"
#include "motion/SceneDataMgr.h"
#include "motion/ServerPositionConverter.h"
#include "motion/WayPointPathFinder.h"

namespace QEND {

// A new type for the list needs its header above and an Add in the group where it belongs.
void AddMotionTypes(engine::TypeList& types) {
    types.Add<ACTOR_STATE>().Add<StateParameter>().Add<BehitParam>().Add<TimerStateParam>().Add<LimitParam>();
    types.Add<FearParam>().Add<SheepParam>().Add<DizzyParam>().Add<CharmParam>().Add<DisarmParam>();
    // HoldingState stands before TimerState, which names it as its base in Describe; new types can
    // follow this pattern.
    types.Add<IActorState>().Add<HoldingState>().Add<TimerState>();
    types.Add<UntouchableState>().Add<EnterState>().Add<FitState>().Add<StandState>().Add<MovingState>();
    types.Add<RunState>().Add<RunToAttackState>().Add<AttackState>().Add<BehitState>().Add<DeathState>();
    // Types nested in a class have an Add of their own, beside that of the class.
    types.Add<BehitState::BehitInfo>().Add<BehitState::ActionAndTime>();
    types.Add<DizzyState>().Add<LimitState>().Add<SheepState>().Add<FearState>().Add<StoneState>();
    types.Add<AimingState>().Add<CollectState>().Add<StoryState>().Add<StoryStandState>();
    types.Add<StoryPlayAnimState>().Add<StoryPlayAnimLoopState>();

    types.Add<AnimationMgr>().Add<ActorAnimation>().Add<AnimationEventFromScript>().Add<ImbededAnimation>();
    types.Add<ImbededAnimation::ImbededAnimationFinishedProcessor>().Add<ImbededAnimation::AnimationEventInfo>();
    types.Add<AnimationCurveBase>().Add<AnimationCurveData>().Add<CurveData>().Add<OneCurveData>();
    types.Add<GravityMotionBase>().Add<GravityMotionBase::GravityMotionType>().Add<HitFlyMotionBase>();

    // WayPointPathFinder describes nothing but its base IPathFinder, so the two belong together
    // here.
    types.Add<IPathFinder>()
        .Add<WayPointPathFinder>()
        .Add<IMoveAgent>()
        .Add<MoveController>()
        .Add<MoveStatus>()
        .Add<ServerMoveAgent>()
        .Add<MoveDispatcher>();
    types.Add<ServerPositionConverter>().Add<IMove>().Add<PlayerMove>().Add<PlayerAutoMove>().Add<MonsterMove>();
    types.Add<MonsterMoveEx>().Add<FollowPlayer>();
    types.Add<EventTouchMono>().Add<BaseTool>().Add<ActorType>().Add<SceneDataMgr>().Add<MulScenesPathFinder>();
    // WayPoint is the element of WayPoints::wayPointsData and what its copying methods return to
    // scripts, so neither is of much use there without the other.
    types.Add<Grid>().Add<Node>().Add<WayPoint>().Add<WayPoints>();
}

}  // namespace QEND
