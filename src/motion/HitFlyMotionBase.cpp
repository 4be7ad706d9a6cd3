/*
 * Moves an object in a straight line to a target within a set time, then switches itself off.
 * StartMove fixes both ends and enables the component; OnFrame places the object from the elapsed
 * time.
 */
#include "motion/HitFlyMotionBase.h"

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "motion/BaseTool.h"
#include "motion/SceneDataMgr.h"

namespace QEND {

void HitFlyMotionBase::Describe(engine::Type<HitFlyMotionBase>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&HitFlyMotionBase::mDuration, &HitFlyMotionBase::mTargetPos>()
        .Methods<&HitFlyMotionBase::StartMove>();
}

void HitFlyMotionBase::StartMove(float time, float distance, ActorObj* attacker) {
    mStartPos = GetTransform().Position();
    // This points towards the attacker, so subtracting it below leads away from him.
    engine::Vec3 ahead = attacker ? engine::Unit(attacker->GetPosition() - mStartPos) : GetTransform().ForwardAxis();
    mTargetPos = CoreEntry::gBaseTool()->GetLineReachablePos(mStartPos, mStartPos - ahead * distance);
    mStartTime = GameTime();
    mDuration = time;
    SetEnabled(true);
}

void HitFlyMotionBase::OnFrame() {
    auto elapsed = static_cast<float>(GameTime() - mStartTime);
    // A duration of 0 counts as arrived at once, which also avoids dividing by it.
    bool arrived = !(elapsed < mDuration);
    engine::Vec3 next = arrived ? mTargetPos : engine::Lerp(mStartPos, mTargetPos, elapsed / mDuration);
    const float feet = GetTransform().Position().y;
    next.y = SceneDataMgr::Instance().FindGroundHeight({next.x, feet, next.z}).value_or(next.y);
    GetTransform().SetPosition(next);
    if (arrived) SetEnabled(false);
}

}  // namespace QEND
