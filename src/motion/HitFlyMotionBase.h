// Throws a dying character away from its killer, straight and evenly over the ground.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace QEND {

class ActorObj;

class HitFlyMotionBase : public engine::Component {
public:
    static void Describe(engine::Type<HitFlyMotionBase>& type);

    // Begins the throw, which takes `time` seconds. It leads no farther than one can walk there. Without an attacker,
    // the character flies backwards.
    void StartMove(float time, float distance, ActorObj* attacker);

    // Runs only while the character flies.
    void OnFrame() override;
    void OnCreated() override { SetEnabled(false); }
    void OnDisabled() override { SetEnabled(false); }

private:
    engine::Vec3 mStartPos, mTargetPos;
    double mStartTime = 0;
    float mDuration = 0;
};

}  // namespace QEND
