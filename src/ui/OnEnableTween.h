// Lets parts of panels come into view each time that they are enabled: they slide to the place that the template gives
// them, grow to scale 1, or fade in to 88 percent. A script that hides such a part lets it leave first:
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

    engine::Ref<engine::Graphic> m_widget;        // the graphic on the same object
    engine::Ptr<engine::Curve> m_AnimationCurve;  // the course of the entrance, over 0 to 1; null: at an even speed
    float m_time = 0.6f;                          // seconds

    virtual void PlayLeaveAnimation(float time) = 0;
    void OnCreated() override { m_widget = GetComponent<engine::Graphic>(); }
};

class OnEnableTweenAlpha : public OnEnableTween {
public:
    static void Describe(engine::Type<OnEnableTweenAlpha>& type);

    engine::Ref<engine::TweenAlpha> m_TweenAlpha;  // for scripts

    // Fades out within `time` seconds. The part takes no touches from then on.
    void PlayLeaveAnimation(float time) override;
    void OnCreated() override;
    void OnEnabled() override;

private:
    void SetTouchable(bool touchable);

    bool m_takesHits = false;
};

// Slides in from above.
class OnEnableTweenPosition : public OnEnableTween {
public:
    static void Describe(engine::Type<OnEnableTweenPosition>& type);
    OnEnableTweenPosition() { m_time = 0.8f; }

    engine::Vec3 m_beginPosition;  // the place that the template gives the part

    void PlayLeaveAnimation(float time) override;
    void OnCreated() override;
    void OnEnabled() override;

protected:
    virtual engine::Vec3 EntranceOffset() const { return {0, 400, 0}; }

private:
    // Returns the place that the template gives the part. It changes with the window: the part is tied to an edge.
    const engine::Vec3& MoveRestPositionWithAnchor();

    engine::Vec3 m_anchorPoint;
};

// Slides in from the left, or from the offset that its fields give.
class OnEnableTweenPositionLeft : public OnEnableTweenPosition {
public:
    static void Describe(engine::Type<OnEnableTweenPositionLeft>& type);

    int32_t m_offsetX = -500, m_offsetY = 0;

protected:
    engine::Vec3 EntranceOffset() const override {
        return {static_cast<float>(m_offsetX), static_cast<float>(m_offsetY), 0};
    }
};

// Grows to scale 1. Then the components of its object and of all objects above get the call "onEnableTweenFinished".
class OnEnableTweenScale : public OnEnableTween {
public:
    static void Describe(engine::Type<OnEnableTweenScale>& type);

    engine::Vec3 minScale{0.02f, 0.02f, 0.02f};
    float lastRealTime = 1e9f;  // when the last growing began, in seconds of real time

    void PlayLeaveAnimation(float time) override;
    void OnCreated() override;
    void OnEnabled() override;

    void enableTweenOnFinished();
    void onEnableTweenFinished() {}   // does nothing; for scripts
    void DisableTweenOnFinished() {}  // does nothing; for scripts
    // Sets the scale to 1 if something has interrupted the growing.
    void delayCheckScale();
};

// Plays the AudioSource on its object each time that it is enabled.
class OnEnablePlaySound : public engine::Component {
public:
    static void Describe(engine::Type<OnEnablePlaySound>& type);

    engine::Ref<engine::AudioSource> m_Audiosources;

    void OnEnabled() override;
};

}  // namespace QEND
