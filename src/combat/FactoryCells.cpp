/*
 * Gives scripts a cell that pulls characters and one that merely holds data. The pull does nothing
 * by itself: Init copies radius and speed from the settings, and each call of ApplyForce moves one
 * character by one frame's step.
 */
#include "combat/FactoryCells.h"

#include "actor/ActorHits.h"
#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "motion/BaseTool.h"

namespace QEND {

using engine::Vec3;

void ForceFactoryCell::Describe(engine::Type<ForceFactoryCell>& type) {
    type.Base<ISkillCell>()
        .Property("cellDesc", &ForceFactoryCell::Desc)
        .ScriptOnlyFields<&ForceFactoryCell::radius, &ForceFactoryCell::radiusSQ, &ForceFactoryCell::speed>()
        .Methods<&ForceFactoryCell::ApplyForce, &ForceFactoryCell::Clear>();
}

void ForceFactoryCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    if (!m_cellData) return;
    radius = DescOrDefaults().Radius;
    // Squared once here, so that ApplyForce can compare distances without a square root.
    radiusSQ = radius * radius;
    speed = DescOrDefaults().Speed;
}

void ForceFactoryCell::ApplyForce(ActorObj* actor) {
    if (!actor || actor->Hits().IsGuardedBoss()) return;
    Vec3 from = actor->GetPosition(), offset = GetTransform().Position() - from;
    if (engine::Dot(offset, offset) > radiusSQ) return;
    // At speed 10 and a frame of 0.02 seconds the step is 0.2. Height is dropped after scaling, so
    // an offset of (3, 4, 0) moves the character only 0.12 sideways.
    Vec3 step = engine::Unit(offset) * (speed * FrameTime());
    step.y = 0;
    // A blocked step is dropped whole; the character doesn't slide along the obstacle.
    if (CoreEntry::gBaseTool()->CanMoveToPos(from, from + step, actor->GetColliderRadius()))
        actor->SetPosition(from + step);
}

void BuffFactoryCell::Describe(engine::Type<BuffFactoryCell>& type) {
    type.Base<ISkillCell>()
        .Property("cellDesc", &BuffFactoryCell::Desc)
        .ScriptOnlyFields<&BuffFactoryCell::affectList>()
        .Methods<&BuffFactoryCell::AddBuffToTarget, &BuffFactoryCell::Clear>();
}

void BuffFactoryCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    affectList.clear();
}

}  // namespace QEND
