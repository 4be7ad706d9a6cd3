// How parts of panels come into view by themselves, each time that they are enabled: they fade, slide or grow to how
// the template has them. Scripts that hide them let them leave first:
//
//     note:PlayLeaveAnimation(0.3)
#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/tween/TweenAlpha.h"
#include "engine/ui/Graphic.h"

namespace QEND {

class OnEnableTween : public engine::Component {
public:
    static void Describe(engine::Type<OnEnableTween>& type);

    engine::Ref<engine::Graphic> m_widget;        // on the same object
    engine::Ptr<engine::Curve> m_AnimationCurve;  // of the way in, over 0 to 1; none = even
    float m_time = 0.6f;                          // seconds

    virtual void PlayLeaveAnimation(float time) = 0;
    void OnCreated() override { m_widget = GetComponent<engine::Graphic>(); }
};

class OnEnableTweenAlpha : public OnEnableTween {
public:
    static void Describe(engine::Type<OnEnableTweenAlpha>& type);

    engine::Ref<engine::TweenAlpha> m_TweenAlpha;  // for scripts

    // Nobody can touch it meanwhile.
    void PlayLeaveAnimation(float time) override;
    void OnCreated() override;
    void OnEnabled() override;

private:
    void SetTouchable(bool touchable);

    bool m_takesHits = false;
};

// From above.
class OnEnableTweenPosition : public OnEnableTween {
public:
    static void Describe(engine::Type<OnEnableTweenPosition>& type);
    OnEnableTweenPosition() { m_time = 0.8f; }

    engine::Vec3 m_beginPosition;  // where the template has it

    void PlayLeaveAnimation(float time) override;
    void OnCreated() override;
    void OnEnabled() override;

protected:
    virtual engine::Vec3 Way() const { return {0, 400, 0}; }

private:
    // Where the template has it now: the edge that it is tied to moves with the window.
    const engine::Vec3& Home();

    engine::Vec3 m_edge;
};

// From the left, or from wherever its fields say.
class OnEnableTweenPositionLeft : public OnEnableTweenPosition {
public:
    static void Describe(engine::Type<OnEnableTweenPositionLeft>& type);

    int32_t m_offsetX = -500, m_offsetY = 0;

protected:
    engine::Vec3 Way() const override { return {static_cast<float>(m_offsetX), static_cast<float>(m_offsetY), 0}; }
};

// Pops up. When it is there, the components of its object and of all above it hear "onEnableTweenFinished".
class OnEnableTweenScale : public OnEnableTween {
public:
    static void Describe(engine::Type<OnEnableTweenScale>& type);

    engine::Vec3 minScale{0.02f, 0.02f, 0.02f};
    float lastRealTime = 1e9f;  // of the last start

    void PlayLeaveAnimation(float time) override;
    void OnCreated() override;
    void OnEnabled() override;

    void enableTweenOnFinished();
    void onEnableTweenFinished() {}   // for scripts
    void DisableTweenOnFinished() {}  // for scripts
    // Whatever came between, it does not stay small.
    void delayCheckScale();
};

// Plays the sound of its object.
class OnEnablePlaySound : public engine::Component {
public:
    static void Describe(engine::Type<OnEnablePlaySound>& type);

    engine::Ref<engine::AudioSource> m_Audiosources;

    void OnEnabled() override;
};

}  // namespace QEND
