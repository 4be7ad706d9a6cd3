/*
 * Steers the skill object's own position while the cast runs. Init records the caster's place and
 * axes, chooses a target and places the skill; StartToMove then lets OnLateFrame step along the
 * points, follow the target or circle. These ways share curMovingPos, which is also the centre of
 * the circles. currentIndex is the last point that was reached or skipped, and a touch can advance
 * it between frames.
 */
#include "combat/PositionCell.h"

#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/IsInWorld.h"
#include "engine/physics/Collider.h"
#include "motion/BaseTool.h"

namespace QEND {

using engine::Vec3;

void PositionCell::Describe(engine::Type<PositionCell>& type) {
    using Self = PositionCell;
    type.Base<ISkillCell>()
        .Property("cellDesc", &Self::Desc)
        .ScriptOnlyFields<&Self::behaviorSkillDesc, &Self::orgPos, &Self::orgFront, &Self::orgRight,
                          &Self::curMovingPos, &Self::currentIndex, &Self::currentRotationIndex, &Self::isStartMoving,
                          &Self::targetTransform>()
        .Methods<&Self::SyncPosition, &Self::GetPos, &Self::Reset, &Self::StartToMove, &Self::GetSpacePos,
                 &Self::GetTargetPos, &Self::ProcessRotation>();
}

void PositionCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    ActorObj* caster = Caster();
    isStartMoving = false;
    // A look at the reach of a skill moves nobody.
    if (!m_cellData || !caster || skillBase->m_onlyShowSkillScope) return;
    // Otherwise SkillBase::OnLateFrame would put the skill back on its caster in each frame.
    skillBase->ShouldUpdatePositionToCastObj = false;
    const engine::Transform& body = caster->GetTransform();
    // Place and axes are taken once, so the path doesn't bend when the caster moves or turns
    // later.
    orgPos = body.Position();
    orgFront = body.ForwardAxis();
    orgRight = body.RightAxis();
    behaviorSkillDesc = SkillRow(DescOrDefaults().BehaviorSkillId);
    // A positive BehaviorSkillId chooses the target by that skill's selector alone; if its row is
    // missing, there is no target. The hit or selected actor is used only for an id of 0 or less.
    engine::Ref<ActorObj> target = behaviorSkillDesc ? caster->GetTargetFromSelector(behaviorSkillDesc, {}) : nullptr;
    if (DescOrDefaults().BehaviorSkillId <= 0) {
        // The player's own casts have no m_hitActor.
        target = skillBase->m_hitActor ? skillBase->m_hitActor : engine::Ref<ActorObj>(skillBase->GetSelTarget());
    }
    // He may have left while the skill was prepared.
    targetTransform = IsActiveInWorld(target) ? &target->GetTransform() : nullptr;
    // Means that no point has been reached. PlaceSkill sets it to 0 only if it puts the skill on
    // the first point.
    currentIndex = -1;
    PlaceSkill();
    if (DescOrDefaults().SyncOwnerPosition) {
        caster->SetPosition(skillBase->GetTransform().Position());
        caster->SendPositionIfMainPlayer();
    }
    // Has to follow PlaceSkill, whose result it reads as the starting position, and precede
    // StartToMove, because it clears isStartMoving.
    Reset();
    // With a delay of 0.5 and an action time of 0.2 the skill starts 0.3 seconds from now; with an
    // action time of 0.6, at once. A negative delay starts nothing here.
    if (DescOrDefaults().DelayMovingTime >= 0)
        CallAfter<&PositionCell::StartToMove>(DescOrDefaults().DelayMovingTime - skillBase->GetCurActionTime());
}

void PositionCell::PlaceSkill() {
    engine::Transform& skill = m_skillBase->GetTransform();
    if (DescOrDefaults().AttachToActor && DescOrDefaults().SyncRotation) {
        if (!targetTransform) return;  // it stays with its caster
        skill.SetParent(targetTransform.Get());
        BaseTool::ResetTransform(&skill);
        skill.SetLocalPosition(skill.LocalPosition() + DescOrDefaults().AttachOffset);
    } else if (DescOrDefaults().AttachToActor) {
        SyncPosition();
        skill.SetLocalPosition(curMovingPos);
    } else if (!DescOrDefaults().PointList.empty()) {
        skill.SetPosition(GetPos(0));
        currentIndex = 0;
    }
}

void PositionCell::Reset() {
    curMovingPos = m_skillBase->GetTransform().LocalPosition();
    rotatingTimer = accumlatedRotatingDuration = 0;
    isStartMoving = false;
    currentRotationIndex = 0;
    // Starts half a turn from the actor's yaw: a yaw of 90 degrees gives -90, which
    // ProcessRotation turns into an offset along (-1, 0, 0).
    rotatingAngle = engine::ToRadians(m_skillBase->m_actor->GetTransform().Angles().y - 180);
}

// --- Places

Vec3 PositionCell::GetSpacePos(const Vec3& pos) const {
    // Height is kept on the world's axis. For a caster with front (1, 0, 0) and right (0, 0, -1),
    // the offset (1, 2, 3) becomes (3, 2, -1).
    return orgRight * pos.x + Vec3{0, pos.y, 0} + orgFront * pos.z;
}

Vec3 PositionCell::GetPos(int32_t index) const {
    // A negative index turns into a huge one and fails the range check, so GetPos(-1) gives
    // orgPos, the start of a way on which no point was reached.
    auto pointIndex = static_cast<size_t>(index);
    return pointIndex < DescOrDefaults().PointList.size()
               ? orgPos + GetSpacePos(DescOrDefaults().PointList[pointIndex]->Point)
               : orgPos;
}

Vec3 PositionCell::GetTargetPos() const {
    // Without a target in the world the skill's own position is returned, so it stays where it is.
    return IsActiveInWorld(targetTransform) ? targetTransform->Position() + GetSpacePos(DescOrDefaults().AttachOffset)
                                            : m_skillBase->GetTransform().Position();
}

void PositionCell::SyncPosition() {
    curMovingPos = GetTargetPos();
    if (DescOrDefaults().LookAtActor && IsActiveInWorld(targetTransform))
        m_skillBase->GetTransform().LookAt(targetTransform->Position());
}

const PointDesc* PositionCell::FindNextPoint() const {
    auto next = static_cast<size_t>(currentIndex + 1);
    return next < DescOrDefaults().PointList.size() ? DescOrDefaults().PointList[next].Get() : nullptr;
}

// --- On its way

void PositionCell::OnLateFrame() {
    if (!isStartMoving || !Caster() || !m_cellData) return;
    if (!DescOrDefaults().AttachToActor && DescOrDefaults().Speed > 0 && DescOrDefaults().PointList.size() > 1 &&
        FindNextPoint())
        MoveSkillAlongPath();
    // A point with EndSkill may have ended the cast just now, and OnDisabled clears this
    // reference.
    if (!m_skillBase) return;
    if (DescOrDefaults().AttachToActor && !DescOrDefaults().SyncRotation) SyncPosition();
    if (!DescOrDefaults().RotationList.empty())
        ProcessRotation(curMovingPos);
    else if (!DescOrDefaults().AttachToActor || !DescOrDefaults().SyncRotation)
        m_skillBase->GetTransform().SetLocalPosition(curMovingPos);
}

void PositionCell::MoveSkillAlongPath() {
    const PointDesc& next = *FindNextPoint();
    engine::Transform& skill = m_skillBase->GetTransform();
    bool homing = next.BackToActor && IsActiveInWorld(targetTransform);
    Vec3 to = homing ? GetTargetPos() : GetPos(currentIndex + 1);
    Vec3 from = homing || next.SkipWhenTouch ? curMovingPos : GetPos(currentIndex);
    Vec3 direction = engine::Unit(to - from);
    float step = FrameTime() * DescOrDefaults().Speed;
    skill.LookAt(to);
    // A fixed leg ends once this step covers its length: on a leg of 10, from 9.8 with a step of
    // 0.3. A homing leg ends within 1 unit or one step, whichever is more, so a fast skill can't
    // jump past its target.
    bool arrived = homing ? engine::Distance(from, to) <= std::max(1.0f, step)
                          : engine::Distance(from, curMovingPos + direction * step) >= engine::Distance(from, to);
    curMovingPos = arrived ? to : curMovingPos + direction * step;
    skill.SetPosition(curMovingPos);
    if (!arrived) return;
    // Two points in the same place give no direction, and the skill keeps its facing.
    if (direction != Vec3()) skill.SetForwardAxis(direction);
    ++currentIndex;
    // Stays last, because the end of the skill may clear m_skillBase.
    if (next.EndSkill) m_skillBase->SkillEnd();
}

void PositionCell::ProcessRotation(const Vec3& center) {
    auto index = static_cast<size_t>(currentRotationIndex);
    if (index >= DescOrDefaults().RotationList.size()) return;
    const RotationDesc& rotation = *DescOrDefaults().RotationList[index];
    auto step = FrameTime();
    rotatingTimer += step;
    rotatingAngle += step * rotation.Speed;
    float passed = rotatingTimer - accumlatedRotatingDuration;
    // From radius 2 to 4 in 2 seconds, the radius is 2.5 after half a second. A duration of 0
    // takes the end radius at once, without dividing by it.
    float radius =
        engine::Lerp(rotation.BeginRadius, rotation.EndRadius, rotation.Duration > 0 ? passed / rotation.Duration : 1);
    m_skillBase->GetTransform().SetLocalPosition(
        center + Vec3{std::sin(rotatingAngle) * radius, 0, std::cos(rotatingAngle) * radius});
    if (passed < rotation.Duration || index + 1 >= DescOrDefaults().RotationList.size()) return;
    accumlatedRotatingDuration = rotation.Duration;
    ++currentRotationIndex;
}

void PositionCell::OnTriggerEnter(engine::Collider& other) {
    const PointDesc* next = m_cellData && Caster() ? FindNextPoint() : nullptr;
    if (!next || !next->SkipWhenTouch) return;
    const ActorObj* actor = ActorObj::FindByBodyPart(other);
    // Counts the next point as reached without moving there, so the following frame aims at the
    // one after it. The caster's own body doesn't count.
    if (actor && actor != Caster()) ++currentIndex;
}

}  // namespace QEND
