/*
 * Moves the living enemies near a point by starting tweens on them. OnUse acts at once or
 * schedules a blow, and both ways lead through CalculateDamage to DoFocusAction, which each of the
 * two cells overrides. They share FindAreaCenter for the place and ForEachEnemyNear for the choice
 * of enemies.
 */
#include "combat/GatherCells.h"

#include "actor/ActorMgr.h"
#include "combat/SkillBase.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/tween/Tweens.h"
#include "motion/BaseTool.h"
#include "ui/TweenPositionY.h"

namespace QEND {

using engine::Vec3;

void MoveEnemiesCell::Describe(engine::Type<MoveEnemiesCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_oneDamageInfo", &MoveEnemiesCell::Desc)
        .Methods<&MoveEnemiesCell::CalculateDamage, &MoveEnemiesCell::DoFocusAction, &MoveEnemiesCell::EndDamage>();
}

void MoveEnemiesCell::OnUse() {
    if (m_skillBase->GetCurActionTime() >= DescOrDefaults().hitTime / m_skillBase->m_speed)
        CalculateDamage();
    else
        ScheduleBlow(DescOrDefaults().hitTime);
}

void MoveEnemiesCell::CalculateDamage() {
    // Drops the pending blow after a direct call. LandDueBlows repeats for as long as a blow is
    // scheduled, so without this it would not stop.
    CancelScheduled<&MoveEnemiesCell::CalculateDamage>();
    DoFocusAction();
}

Vec3 MoveEnemiesCell::FindAreaCenter() const {
    const engine::Transform& skill = m_skillBase->GetTransform();
    auto tool = CoreEntry::gBaseTool();
    Vec3 from = skill.Position(),
         point = from + skill.ForwardAxis() * DescOrDefaults().damageNode.funDamage.offDistance;
    Vec3 reachable = tool->GetWallHitPoint(from, point);
    // A wall cuts the way short, and the point is set at nine tenths of it: with a wall 5 ahead
    // and an offset of 8, at 4.5. A zero vector counts as no ground found, and the skill's own
    // place is used.
    if (!engine::NearlyEqual(reachable, point)) point = tool->GetGroundPoint(from + (reachable - from) * 0.9f);
    return point == Vec3() ? from : point;
}

void MoveEnemiesCell::ForEachEnemyNear(const Vec3& center, const std::function<void(ActorObj& monster)>& move) const {
    constexpr float monsterRadius = 1;
    const ActorObj* caster = Caster();
    if (!caster) return;
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        if (monster && !monster->IsDeath() && caster->IsAimActorType(*monster) &&
            CoreEntry::gBaseTool()->IsPointInCircleXZ(center, monster->GetPosition(),
                                                      DescOrDefaults().damageNode.funDamage.radius, monsterRadius))
            move(*monster);
    }
}

void FocusAttackCell::DoFocusAction() {
    Vec3 point = FindAreaCenter();
    ForEachEnemyNear(point, [&](ActorObj& monster) {
        if (!monster.m_bIsTower) engine::Tweens::Position(monster.Owner(), point, 0.4f);
    });
}

void ThrowCell::DoFocusAction() {
    Vec3 skill = m_skillBase->GetTransform().Position();
    ForEachEnemyNear(FindAreaCenter(), [&](ActorObj& monster) {
        // Mirrors the enemy through the skill's place: with the skill at x = 10 and the enemy at x
        // = 7, the aim is x = 13 and the height 3.
        Vec3 from = monster.GetPosition(), to = CoreEntry::gBaseTool()->GetGroundPoint(skill + (skill - from));
        if (to == Vec3()) return;
        float height = engine::Distance(skill, from);
        // The arc of such a throw ends above its aim.
        to.y -= TweenPositionY::CreateMoveCuve(1)->Evaluate(1) * height;
        TweenPositionY::Begin(monster.Owner(), 0.6f, to, height);
    });
}

}  // namespace QEND
