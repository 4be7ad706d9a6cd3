// An area with explosions: each child is a volume that shows its effect and shakes the camera while the main player is
// inside.
#pragma once

#include "engine/math/Curve.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace QEND {

class CameraBase;

class ExplosionNode : public engine::Component {
public:
    using Enter = engine::Callback<void(int32_t index, float duration)>;
    using Exit = engine::Callback<void(int32_t index)>;

    static void Describe(engine::Type<ExplosionNode>& type);

    engine::Ref<engine::SceneObject> mEffectGo;

    void Init(int32_t index, const Enter& enterCallback, const Exit& exitCallback);
    // Returns whether the collider is the main player's.
    static bool IsPositiveCollider(const engine::Collider& other);

    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerExit(engine::Collider& other) override;

private:
    int32_t mIndex = 0;
    float mDuration = 0;  // of the effect, in seconds
    Enter mEnterCallback;
    Exit mExitCallback;
};

class ExplosionMgr : public engine::Component {
public:
    static void Describe(engine::Type<ExplosionMgr>& type);

    engine::Ptr<engine::Curve> mAniCurve;  // the height that a shake adds to the camera, over its time in seconds
    float Delay = 0.3f;

    void EnterNode(int32_t index, float duration);
    void ExitNode(int32_t index);
    void DoShake();
    void EndShake();

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    std::vector<engine::Ref<ExplosionNode>> mNodes;
    engine::Ref<CameraBase> mCameraBase;
    bool m_isShaking = false;  // this object shakes the camera now
    double mStartAniTime = 0;
    int32_t mEnterIndex = -1, mExitIndex = -1;
    float mDuration = 0;  // seconds from one shake to the next
};

}  // namespace QEND
