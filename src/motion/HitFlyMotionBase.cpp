#include "motion/HitFlyMotionBase.h"

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "motion/BaseTool.h"

namespace QEND {

void HitFlyMotionBase::Describe(engine::Type<HitFlyMotionBase>& type) {
    type.Base<engine::Component>()
        .States<&HitFlyMotionBase::mDuration, &HitFlyMotionBase::mTargetPos>()
        .Methods<&HitFlyMotionBase::StartMove>();
}

void HitFlyMotionBase::StartMove(float time, float distance, ActorObj* attacker) {
    mStartPos = GetTransform().Position();
    engine::Vec3 ahead = attacker ? engine::Unit(attacker->GetPosition() - mStartPos) : GetTransform().ForwardAxis();
    mTargetPos = CoreEntry::gBaseTool()->GetLineReachablePos(mStartPos, mStartPos - ahead * distance);
    mStartTime = GameTime();
    mDuration = time;
    SetEnabled(true);
}

void HitFlyMotionBase::OnFrame() {
    auto elapsed = static_cast<float>(GameTime() - mStartTime);
    bool arrived = !(elapsed < mDuration);
    GetTransform().SetPosition(arrived ? mTargetPos : engine::Lerp(mStartPos, mTargetPos, elapsed / mDuration));
    if (arrived) SetEnabled(false);
}

}  // namespace QEND
