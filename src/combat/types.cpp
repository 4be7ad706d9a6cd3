/*
 * Adds the combat classes, some of their nested types and the types of the automatic play to the
 * type list that the caller passes in. One function does this in chains of Add calls and keeps
 * nothing between calls. The includes supply the declarations that the chains name, so a new
 * combat type needs both its header here and an Add in the function.
 */
#include "types.h"

#include "combat/ActionCell.h"
#include "combat/ActorAgent.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/AutoLeaves.h"
#include "combat/BossDeathFromSky.h"
#include "combat/BreakPrepareCell.h"
#include "combat/Buff.h"
#include "combat/BuffEffects.h"
#include "combat/BuffMgr.h"
#include "combat/BuffTrigger.h"
#include "combat/Bullet.h"
#include "combat/CameraCells.h"
#include "combat/CollideDamageCell.h"
#include "combat/CompositedSkillCell.h"
#include "combat/CurveCells.h"
#include "combat/CurveMoveParam.h"
#include "combat/DamageParam.h"
#include "combat/FactoryCells.h"
#include "combat/FireflyCell.h"
#include "combat/FrameStopCells.h"
#include "combat/GatherCells.h"
#include "combat/ImmuneCell.h"
#include "combat/LightningChainCell.h"
#include "combat/PositionCell.h"
#include "combat/SkillBase.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillGifts.h"
#include "combat/SkillMagicKeyBase.h"
#include "combat/SkillMgr.h"
#include "combat/StealthCell.h"
#include "combat/SummonCell.h"
#include "combat/WarningDecel.h"
#include "engine/type/TypeList.h"

namespace QEND {

// The list is changed in place and nothing is returned. Chained calls run from left to right, so
// the types are added in the order in which they are written. Nothing here tests whether a type is
// already in the list, so search for its name before adding it.
void AddCombatTypes(engine::TypeList& types) {
    types.Add<AutoAIMgr>().Add<BuffMgr>().Add<ArenaMgr>().Add<ArenaRecord>();
    // SkillPlayParam is nested in SkillBase and still has an Add of its own: a nested type is
    // named separately, with its class in front.
    types.Add<SkillBase>().Add<SkillBase::SkillPlayParam>().Add<SkillMgr>().Add<SkillMagicKeyBase>();
    types.Add<SkillCastMgr>().Add<SkillCastMgr::SkillCDData>().Add<SkillCastMgr::ShareCDData>();
    types.Add<SkillGifts>().Add<InspirationalSkillGifts>().Add<SkillGiftsMgr>();
    types.Add<CurveMoveParam>().Add<DamageParam>();
    types.Add<Buff>().Add<BuffData>().Add<BuffActionType>();

    types.Add<ISkillCell>().Add<SkillCellEventType>().Add<CompositedSkillCell>();
    types.Add<DamageCell>().Add<ImmuneCell>().Add<LightningChainCell>().Add<CollideDamageCell>();
    // WarningDecel stands among the cells but is an engine::Component: a mark in the scene, with a
    // Describe of its own.
    types.Add<MoveEnemiesCell>().Add<FocusAttackCell>().Add<ThrowCell>().Add<WarningDecel>();
    types.Add<FireflyCell>().Add<BulletParam>().Add<Bullet>().Add<TanTanLe>();
    types.Add<ActionCell>().Add<CurveDamageCell>().Add<CurveMoveCell>().Add<PositionCell>().Add<SummonCell>();
    types.Add<StealthCell>().Add<BreakPrepareCell>().Add<BossDeathFromSky>();
    types.Add<ForceFactoryCell>().Add<BuffFactoryCell>();
    types.Add<CameraShake>().Add<CameraZoom>().Add<FrameStopCell>().Add<FrameStopCellEx>();

    types.Add<BuffTrigger>().Add<BuffEffect>().Add<BuffEffectTriggerType>();
    // EventBuffType is again a nested type that is listed beside its class.
    types.Add<EventBuffEffect>().Add<EventBuffEffect::EventBuffType>().Add<AddNewBuff>().Add<RemoveBuff>();
    types.Add<TimerBasedBuffEffect>().Add<LimitControlEffect>().Add<FearBuffEffect>().Add<SheepBuffEffect>();
    types.Add<DamageShiftingBuffEffect>().Add<ScaleBuffEffect>().Add<BoneBuffEffect>().Add<RebornEffect>();
    types.Add<RecoverBuffEffect>().Add<StealthBuffEffect>().Add<MaterialBuffEffect>().Add<CharmBuffEffect>();
    types.Add<DisarmBuffEffect>().Add<ChangeAttrEffect>().Add<DamageAttrEffect>().Add<AddHpAttrEffect>();
    types.Add<GiftsAttrEffect>().Add<CombatStyleEffect>().Add<DamageReductionuffEffect>();
    types.Add<DamageTransferBuffEffect>().Add<DuelBuffEffect>().Add<TauntBuffEffect>().Add<OnExitBuffEffect>();
    types.Add<BloodBuffEffect>();

    using namespace AutoAI;
    // From here on, short names such as Action are also looked up in AutoAI, because the using
    // directive reaches from its own line to the end of the function. The chains before it don't
    // see that namespace, so an AutoAI type that is moved up there needs the prefix.
    types.Add<AutoAIConfig>().Add<ActionState>().Add<Action>().Add<CompositeAction>().Add<ParallelAction>();
    types.Add<ParallelAction::ParallelMode>().Add<SequenceAction>().Add<RepeatAction>().Add<WaitAction>();
    types.Add<AutoAICheckLife>().Add<AutoAICheckPotion>().Add<AutoAIUsePotion>().Add<AutoAIFindTarget>();
    types.Add<MoveAction>().Add<AutoAIAttackTarget>();
    types.Add<ActorAgent>().Add<PetAgent>().Add<PlayerAgent>().Add<BehaviourTreeSystem>().Add<AISystem>();
}

}  // namespace QEND
