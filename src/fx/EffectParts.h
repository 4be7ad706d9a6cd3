// Small components for the templates of effects and scenes: they end an object in time, show it later, reset it, or
// show only things that are near.
#pragma once

#include <vector>

#include "engine/animation/ClipPlayer.h"
#include "engine/object/SceneObject.h"

namespace QEND {

// Destroys its object after some time.
class AutoDestroy : public engine::Component {
public:
    static void Describe(engine::Type<AutoDestroy>& type);

    float Delay = 2;  // seconds; 0 or less: never

    void OnReturned() { _count = 0; }
    void OnFrame() override;

private:
    float _count = 0;
};

// Shows its object only after a delay, each time that the effect is switched on.
class Delay : public engine::Component {
public:
    static void Describe(engine::Type<Delay>& type);

    float delayTime = 1;  // seconds

    void DelayFunc();
    // Called when the effect goes back to its pool, where it stays hidden.
    void OnReturned() { CancelScheduled<&Delay::DelayFunc>(); }
    void OnEnabled() override;

private:
    bool m_isDelayOver = false;
};

// Hides a part and stops the clips each time its object is switched on or off.
class ResetOnEnable : public engine::Component {
public:
    static void Describe(engine::Type<ResetOnEnable>& type);

    engine::Ref<engine::ClipPlayer> m_anim;
    engine::Ref<engine::SceneObject> m_resetObj;

    void OnEnabled() override { Reset(); }
    void OnDisabled() override { Reset(); }

private:
    void Reset();
};

// Shows its direct children only while the main camera is near them.
class DetailObject : public engine::Component {
public:
    static void Describe(engine::Type<DetailObject>& type);

    float cullDistance = 40;

    void OnCreated() override;
    void OnFrame() override;

private:
    engine::Ref<engine::Transform> camTransform;
    std::vector<engine::Ref<engine::Transform>> childrenTransform;
    std::vector<bool> childrenActive;  // whether this component has last shown or hidden each child
    float updateTimer = 0;
};

}  // namespace QEND
