/*
 * Plays the entrance and the leaving of panel parts. OnCreated notes the state that the template
 * gives a part, OnEnabled starts the entrance, and PlayLeaveAnimation runs the other way before a
 * script hides the part. What must outlast a single call, such as the rest position with its
 * anchor or the start time of the growing, is kept in the component, so OnCreated has to run
 * before the first enabling. The sound class shares none of this and only starts its source.
 */
#include "ui/OnEnableTween.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "engine/physics/Collider.h"
#include "engine/tween/TweenPosition.h"
#include "engine/tween/TweenScale.h"
#include "engine/ui/RectTransform.h"
#include "ui/CurveUtil.h"

namespace QEND {

using engine::TweenAlpha;
using engine::TweenPosition;
using engine::TweenScale;
using engine::Vec3;

namespace {

Vec3 AnchorPointOf(const engine::Transform& part) {
    const auto* rect = dynamic_cast<const engine::RectTransform*>(&part);
    // The anchored position is counted from the anchor, so the difference is the anchor itself:
    // 460 less 60 gives 400. A part without a RectTransform gets the same value each time, so its
    // rest position never shifts.
    return rect ? rect->LocalPosition() - rect->AnchoredPosition3D() : Vec3();
}

}  // namespace

void OnEnableTween::Describe(engine::Type<OnEnableTween>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&OnEnableTween::m_widget>()
        .Fields<&OnEnableTween::m_AnimationCurve, &OnEnableTween::m_time>()
        .Methods<&OnEnableTween::PlayLeaveAnimation>();
}

// --- Fading

void OnEnableTweenAlpha::Describe(engine::Type<OnEnableTweenAlpha>& type) {
    type.Base<OnEnableTween>().Fields<&OnEnableTweenAlpha::m_TweenAlpha>();
}

void OnEnableTweenAlpha::OnCreated() {
    OnEnableTween::OnCreated();
    // Remembers whether the graphic took hits at the start, so that SetTouchable(true) doesn't
    // make a merely decorative graphic catch touches. The base must have set m_widget before.
    m_takesHits = m_widget && m_widget->takesHits;
}

void OnEnableTweenAlpha::SetTouchable(bool touchable) {
    if (auto* collider = GetComponent<engine::Collider>()) collider->SetEnabled(touchable);
    if (m_widget) m_widget->takesHits = touchable && m_takesHits;
}

void OnEnableTweenAlpha::OnEnabled() {
    constexpr float shownAlpha = 0.88f;
    SetTouchable(true);
    Owner().GetOrAddComponent<TweenAlpha>()->SetValue(0);
    TweenAlpha::Begin(Owner(), m_time, shownAlpha)->easing = m_AnimationCurve;
}

void OnEnableTweenAlpha::PlayLeaveAnimation(float time) {
    SetTouchable(false);
    TweenAlpha::Begin(Owner(), time, 0);
}

// --- Sliding

void OnEnableTweenPosition::Describe(engine::Type<OnEnableTweenPosition>& type) {
    type.Base<OnEnableTween>().ScriptOnlyFields<&OnEnableTweenPosition::m_beginPosition>();
}

void OnEnableTweenPositionLeft::Describe(engine::Type<OnEnableTweenPositionLeft>& type) {
    type.Base<OnEnableTweenPosition>()
        .Fields<&OnEnableTweenPositionLeft::m_offsetX, &OnEnableTweenPositionLeft::m_offsetY>();
}

void OnEnableTweenPosition::OnCreated() {
    OnEnableTween::OnCreated();
    // Read once, while the part still stands where the template put it; on a later enabling it may
    // stand at the entrance offset.
    m_beginPosition = GetTransform().LocalPosition();
    m_anchorPoint = AnchorPointOf(GetTransform());
}

const Vec3& OnEnableTweenPosition::MoveRestPositionWithAnchor() {
    const Vec3 anchorPoint = AnchorPointOf(GetTransform());
    // std::exchange stores the new anchor and returns the old one, so only the shift is added. If
    // the anchor goes from 400 to 500, a rest position of 460 becomes 560, and a second call adds
    // nothing.
    return m_beginPosition += anchorPoint - std::exchange(m_anchorPoint, anchorPoint);
}

void OnEnableTweenPosition::OnEnabled() {
    // This call also updates m_beginPosition, which the next line uses as the goal. With a rest
    // height of 50 and the default offset the part starts at 450 and slides down to 50.
    GetTransform().SetLocalPosition(MoveRestPositionWithAnchor() + EntranceOffset());
    TweenPosition::Begin(Owner(), m_time, m_beginPosition)->easing = m_AnimationCurve;
}

void OnEnableTweenPosition::PlayLeaveAnimation(float time) {
    TweenPosition::Begin(Owner(), time, MoveRestPositionWithAnchor() + EntranceOffset());
}

// --- Growing

void OnEnableTweenScale::Describe(engine::Type<OnEnableTweenScale>& type) {
    using Self = OnEnableTweenScale;
    type.Base<OnEnableTween>()
        .Fields<&Self::minScale>()
        .ScriptOnlyFields<&Self::lastRealTime>()
        .Methods<&Self::enableTweenOnFinished, &Self::onEnableTweenFinished, &Self::DisableTweenOnFinished,
                 &Self::delayCheckScale>();
}

void OnEnableTweenScale::OnCreated() {
    OnEnableTween::OnCreated();
    if (m_AnimationCurve) return;
    m_AnimationCurve = CurveUtil::CreateDialogIn(m_time);
    CurveUtil::scaleCurve(m_AnimationCurve, m_time);
}

void OnEnableTweenScale::OnEnabled() {
    constexpr float slack = 0.1f;
    lastRealTime = static_cast<float>(UnscaledTime());
    GetTransform().SetLocalScale(minScale);
    auto* tween = TweenScale::Begin(Owner(), m_time, {1, 1, 1});
    tween->easing = m_AnimationCurve;
    tween->finished.push_back({this, &OnEnableTweenScale::enableTweenOnFinished});
    // A check left from an earlier enabling would come too early and make the new growing jump to
    // full size.
    CancelScheduled<&OnEnableTweenScale::delayCheckScale>();
    Schedule<&OnEnableTweenScale::delayCheckScale>(static_cast<double>(m_time + slack));
}

void OnEnableTweenScale::enableTweenOnFinished() {
    Owner().Call("onEnableTweenFinished", {}, engine::SceneObject::Receivers::Upwards, true);
    // After a long frame the part may have stopped at some size in between.
    const auto now = static_cast<float>(UnscaledTime());
    if (now - lastRealTime > m_time + 0.01f) TweenScale::Begin(Owner(), 0.1f, {1.001f, 1, 1.01f});
}

void OnEnableTweenScale::delayCheckScale() {
    if (GetTransform().LocalScale().x < 1) GetTransform().SetLocalScale({1, 1, 1});
}

void OnEnableTweenScale::PlayLeaveAnimation(float time) {
    // Otherwise the pending check could see a scale below 1 during the shrinking and set the part
    // back to full size.
    CancelScheduled<&OnEnableTweenScale::delayCheckScale>();
    TweenScale::Begin(Owner(), time, minScale)->finished.push_back({this, &OnEnableTweenScale::DisableTweenOnFinished});
}

// --- Sounding

void OnEnablePlaySound::Describe(engine::Type<OnEnablePlaySound>& type) {
    type.Base<engine::Component>().ScriptOnlyFields<&OnEnablePlaySound::m_Audiosources>();
}

void OnEnablePlaySound::OnEnabled() {
    if (!CoreEntry::Switches().cfg_bEaxToggle) return;
    m_Audiosources = GetComponent<engine::AudioSource>();
    if (m_Audiosources) m_Audiosources->Play();
}

}  // namespace QEND
