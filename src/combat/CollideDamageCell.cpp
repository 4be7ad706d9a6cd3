/*
 * While the skill is in use, each late frame compares the caster's circle on the ground with those
 * of the monsters and the attacked player. A touch isn't turned into damage directly: it is raised
 * as an event, which EventFunction receives, filters and passes to the skill manager.
 * m_hurtTargets links both halves, as it stops further events as well as further damage for a
 * target in this cast.
 */
#include "combat/CollideDamageCell.h"

#include "actor/ActorMgr.h"
#include "combat/SkillBase.h"
#include "combat/SkillMgr.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"
#include "motion/BaseTool.h"

namespace QEND {

void CollideDamageCell::Describe(engine::Type<CollideDamageCell>& type) {
    using Self = CollideDamageCell;
    type.Base<ISkillCell>()
        .Property("m_collideDamage", &Self::Desc)
        .ScriptOnlyField("m_aimTransformList", &Self::m_hurtTargets)
        .Methods<&Self::RegisterEvent, &Self::RemoveEvent, &Self::EventFunction>()
        .Method("IsAimGameObject", &Self::WasHurt)
        .Methods<&Self::IsAimActorType, &Self::EndCarryOffTarget>();
}

void CollideDamageCell::OnUse() {
    m_hurtTargets.clear();
    // The configured time counts from the beginning of the action, so what has already run is
    // taken off: 1.5 at 0.4 leaves 1.1. With nothing left, no stop is scheduled.
    double secondsLeft = DescOrDefaults().endCarryOffTargetTime - m_skillBase->GetCurActionTime();
    if (secondsLeft > 0) Schedule<&CollideDamageCell::EndCarryOffTarget>(secondsLeft);
    RegisterEvent();
    m_isActive = true;
}

void CollideDamageCell::OnUseEnd() {
    RemoveEvent();
    m_isActive = false;
}

void CollideDamageCell::OnLateFrame() {
    engine::Ref<ActorObj> caster = m_isActive ? Caster() : nullptr;
    if (!caster) return;
    auto tool = CoreEntry::gBaseTool();
    auto raiseIfTouching = [&](ActorObj* other) {
        // Friend or foe isn't asked here; EventFunction turns away those who may not be hurt.
        if (!other || other->IsDeath() || WasHurt(&other->GetTransform()) ||
            !tool->IsPointInCircleXZ(caster->GetPosition(), other->GetPosition(), caster->GetColliderRadius() + 0.3f,
                                     other->GetColliderRadius()))
            return;
        auto parameter = EventParameter::Get();
        // The roles matter to the listener: goParameter is the one who was touched, goParameter1
        // the one who ran into him.
        parameter->goParameter = &other->Owner();
        parameter->goParameter1 = &caster->Owner();
        CoreEntry::gEventMgr()->TriggerEvent(GE_MOVE_COLLIDE_TARGET, parameter);
    };
    const auto& monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    // Handlers of the event may change the list or remove the caster, hence the index and the
    // fresh checks in each round.
    for (size_t i = 0; i < monsters.size() && caster; ++i) raiseIfTouching(monsters[i].Get());
    raiseIfTouching(FindAttackedPlayer());
}

void CollideDamageCell::RegisterEvent() {
    CoreEntry::gEventMgr()->AddListener(GE_MOVE_COLLIDE_TARGET, {this, &CollideDamageCell::EventFunction});
}

void CollideDamageCell::RemoveEvent() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_MOVE_COLLIDE_TARGET, {this, &CollideDamageCell::EventFunction});
}

bool CollideDamageCell::WasHurt(const engine::Transform* aimTransform) const {
    return std::ranges::any_of(m_hurtTargets, [&](const auto& target) { return target == aimTransform; });
}

// Reads the list in the cell's own description, whereas EventFunction asks the caster instead.
bool CollideDamageCell::IsAimActorType(ActorType type) const {
    return m_cellData && engine::Contains(DescOrDefaults().aimActorTypeList, type);
}

void CollideDamageCell::EventFunction(GameEvent, EventParameter* parameter) {
    ActorObj* target = parameter && parameter->goParameter ? parameter->goParameter->GetComponent<ActorObj>() : nullptr;
    ActorObj* caster = Caster();
    // Another character may have run into the target.
    if (caster && parameter->goParameter1 && parameter->goParameter1 != &caster->Owner()) return;
    // In PvP a different actor type is enough; elsewhere the caster must also accept the target as
    // an aim.
    if (!target || !caster || target->mActorType == caster->mActorType || WasHurt(&target->GetTransform()) ||
        (!CurrentMap::Instance().IsPvpState() && !caster->IsAimActorType(*target)))
        return;
    // Recorded before the damage, so that an event raised in the course of it can't hurt the
    // target again.
    m_hurtTargets.push_back(&target->GetTransform());
    auto skills = CoreEntry::gSkillMgr();
    skills->OnSkillDamage(skills->NewDamage(m_skillBase->m_skillID, caster, target));
}

void CollideDamageCell::EndCarryOffTarget() {
    CancelScheduled<&CollideDamageCell::EndCarryOffTarget>();
    // CurveMoveCell, for one, answers this by clearing isCarryOffTarget in the parameters of its
    // dash.
    if (m_skillBase) m_skillBase->SendEvent(SE_STOP_CARRYOFF_TARGET);
}

}  // namespace QEND
