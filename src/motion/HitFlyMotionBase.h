// Throws a dying character away from its killer, straight and evenly over the ground.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace QEND {

class ActorObj;

class HitFlyMotionBase : public engine::Component {
public:
    static void Describe(engine::Type<HitFlyMotionBase>& type);

    // Without an attacker it flies backwards. Never farther than one can walk there.
    void StartMove(float time, float distance, ActorObj* attacker);

    // Only while it flies.
    void OnFrame() override;
    void OnCreated() override { SetEnabled(false); }
    void OnDisabled() override { SetEnabled(false); }

private:
    engine::Vec3 mStartPos, mTargetPos;
    double mStartTime = 0;
    float mDuration = 0;
};

}  // namespace QEND
