#include "combat/PositionCell.h"

#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/IsHere.h"
#include "engine/physics/Collider.h"
#include "motion/BaseTool.h"

namespace QEND {

using engine::Vec3;

void PositionCell::Describe(engine::Type<PositionCell>& type) {
    using Self = PositionCell;
    type.Base<ISkillCell>()
        .Property("cellDesc", &Self::Desc)
        .States<&Self::behaviorSkillDesc, &Self::orgPos, &Self::orgFront, &Self::orgRight, &Self::curMovingPos,
                &Self::currentIndex, &Self::currentRotationIndex, &Self::isStartMoving, &Self::targetTransform>()
        .Methods<&Self::SyncPosition, &Self::GetPos, &Self::Reset, &Self::StartToMove, &Self::GetSpacePos,
                 &Self::GetTargetPos, &Self::ProcessRotation>();
}

void PositionCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    ActorObj* caster = Caster();
    isStartMoving = false;
    // A look at the reach of a skill moves nobody.
    if (!m_cellData || !caster || skillBase->m_onlyShowSkillScope) return;
    skillBase->ShouldUpdatePositionToCastObj = false;
    const engine::Transform& body = caster->GetTransform();
    orgPos = body.Position();
    orgFront = body.ForwardAxis();
    orgRight = body.RightAxis();
    behaviorSkillDesc = SkillRow(D().BehaviorSkillId);
    engine::Ref<ActorObj> target = behaviorSkillDesc ? caster->GetTargetFromSelector(behaviorSkillDesc, {}) : nullptr;
    if (D().BehaviorSkillId <= 0) {
        // The player's own casts have no m_hitActor.
        target = skillBase->m_hitActor ? skillBase->m_hitActor : engine::Ref<ActorObj>(skillBase->GetSelTarget());
    }
    // He may have left while the skill was prepared.
    targetTransform = IsHere(target) ? &target->GetTransform() : nullptr;
    currentIndex = -1;
    Place();
    if (D().SyncOwnerPosition) {
        caster->SetPosition(skillBase->GetTransform().Position());
        caster->TellPlace();
    }
    Reset();
    if (D().DelayMovingTime >= 0) In<&PositionCell::StartToMove>(D().DelayMovingTime - skillBase->GetCurActionTime());
}

void PositionCell::Place() {
    engine::Transform& skill = m_skillBase->GetTransform();
    if (D().AttachToActor && D().SyncRotation) {
        if (!targetTransform) return;  // it stays with its caster
        skill.SetParent(targetTransform.Get());
        BaseTool::ResetTransform(&skill);
        skill.SetLocalPosition(skill.LocalPosition() + D().AttachOffset);
    } else if (D().AttachToActor) {
        SyncPosition();
        skill.SetLocalPosition(curMovingPos);
    } else if (!D().PointList.empty()) {
        skill.SetPosition(GetPos(0));
        currentIndex = 0;
    }
}

void PositionCell::Reset() {
    curMovingPos = m_skillBase->GetTransform().LocalPosition();
    rotatingTimer = accumlatedRotatingDuration = 0;
    isStartMoving = false;
    currentRotationIndex = 0;
    rotatingAngle = engine::ToRadians(m_skillBase->m_actor->GetTransform().Angles().y - 180);
}

// --- Places

Vec3 PositionCell::GetSpacePos(const Vec3& pos) const {
    return orgRight * pos.x + Vec3{0, pos.y, 0} + orgFront * pos.z;
}

Vec3 PositionCell::GetPos(int32_t index) const {
    auto at = static_cast<size_t>(index);
    return at < D().PointList.size() ? orgPos + GetSpacePos(D().PointList[at]->Point) : orgPos;
}

Vec3 PositionCell::GetTargetPos() const {
    return IsHere(targetTransform) ? targetTransform->Position() + GetSpacePos(D().AttachOffset)
                                   : m_skillBase->GetTransform().Position();
}

void PositionCell::SyncPosition() {
    curMovingPos = GetTargetPos();
    if (D().LookAtActor && IsHere(targetTransform)) m_skillBase->GetTransform().LookAt(targetTransform->Position());
}

const PointDesc* PositionCell::Next() const {
    auto next = static_cast<size_t>(currentIndex + 1);
    return next < D().PointList.size() ? D().PointList[next].Get() : nullptr;
}

// --- On its way

void PositionCell::OnLateFrame() {
    if (!isStartMoving || !Caster() || !m_cellData) return;
    if (!D().AttachToActor && D().Speed > 0 && D().PointList.size() > 1 && Next()) GoOn();
    if (!m_skillBase) return;
    if (D().AttachToActor && !D().SyncRotation) SyncPosition();
    if (!D().RotationList.empty())
        ProcessRotation(curMovingPos);
    else if (!D().AttachToActor || !D().SyncRotation)
        m_skillBase->GetTransform().SetLocalPosition(curMovingPos);
}

void PositionCell::GoOn() {
    const PointDesc& next = *Next();
    engine::Transform& skill = m_skillBase->GetTransform();
    bool homing = next.BackToActor && IsHere(targetTransform);
    Vec3 to = homing ? GetTargetPos() : GetPos(currentIndex + 1);
    Vec3 from = homing || next.SkipWhenTouch ? curMovingPos : GetPos(currentIndex);
    Vec3 way = engine::Unit(to - from);
    float step = FrameTime() * D().Speed;
    skill.LookAt(to);
    bool arrived = homing ? engine::Distance(from, to) <= std::max(1.0f, step)
                          : engine::Distance(from, curMovingPos + way * step) >= engine::Distance(from, to);
    curMovingPos = arrived ? to : curMovingPos + way * step;
    skill.SetPosition(curMovingPos);
    if (!arrived) return;
    if (way != Vec3()) skill.SetForwardAxis(way);
    ++currentIndex;
    if (next.EndSkill) m_skillBase->SkillEnd();
}

void PositionCell::ProcessRotation(const Vec3& center) {
    auto at = static_cast<size_t>(currentRotationIndex);
    if (at >= D().RotationList.size()) return;
    const RotationDesc& turn = *D().RotationList[at];
    auto step = FrameTime();
    rotatingTimer += step;
    rotatingAngle += step * turn.Speed;
    float passed = rotatingTimer - accumlatedRotatingDuration;
    float radius = engine::Lerp(turn.BeginRadius, turn.EndRadius, turn.Duration > 0 ? passed / turn.Duration : 1);
    m_skillBase->GetTransform().SetLocalPosition(
        center + Vec3{std::sin(rotatingAngle) * radius, 0, std::cos(rotatingAngle) * radius});
    if (passed < turn.Duration || at + 1 >= D().RotationList.size()) return;
    accumlatedRotatingDuration = turn.Duration;
    ++currentRotationIndex;
}

void PositionCell::OnTriggerEnter(engine::Collider& other) {
    const PointDesc* next = m_cellData && Caster() ? Next() : nullptr;
    if (!next || !next->SkipWhenTouch) return;
    const ActorObj* actor = ActorObj::Of(other);
    if (actor && actor != Caster()) ++currentIndex;
}

}  // namespace QEND
