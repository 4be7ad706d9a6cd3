/*
 * Moves parts of the UI by timers: while a component runs, it adds up the frame time or compares
 * the game time, and writes the resulting scale, fill, position or visibility to its part.
 * ScaleAni and GrowAnimation run to an end once they are started, while JumpMark and LongLoop
 * repeat for as long as they are enabled. SpriteSwith has no timer and changes its picture when
 * called. Calls that touch a part first make sure that the reference to it is set.
 */
#include "ui/CurveAnimations.h"

#include "core/Clock.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {
// --- ScaleAni

void ScaleAni::Describe(engine::Type<ScaleAni>& type) {
    using Self = ScaleAni;
    type.Base<engine::Component>()
        .Fields<&Self::CurveX, &Self::CurveY, &Self::PlayOnAwake, &Self::Target>()
        .Properties<&Self::Duration>()
        .Methods<&Self::Play, &Self::Evaluate>();
}

void ScaleAni::OnInitialized() {
    if (!Target) Target = &engine::RectTransform::GetOrConvert(Owner());
    if (PlayOnAwake) Play();
}

void ScaleAni::Play() {
    EnsureInitialized();
    // OnFrame() disables the component after each run, so a new run has to enable it again.
    SetEnabled(true);
    _count = 0;
    // The longer curve decides: with ends at 0.4 and 1, the run takes 1 second.
    _duration = CurveUtil::LongestDuration({CurveX.Get(), CurveY.Get()});
    _playing = true;
    // Applies the first values now, so that the old scale isn't seen until the next frame.
    Evaluate(0);
}

void ScaleAni::Evaluate(float time) {
    EnsureInitialized();
    if (Target)
        Target->SetLocalScale({CurveUtil::EvaluateOr(CurveX, time, 1), CurveUtil::EvaluateOr(CurveY, time, 1), 1});
}

void ScaleAni::OnFrame() {
    // Also disables a component that is enabled without having been played.
    if (!_playing) return SetEnabled(false);
    _count += FrameTime();
    Evaluate(_count);
    // The check follows Evaluate(), so the end of the curves is reached even if a frame jumps past
    // it, as from 0.99 to 1.01.
    _playing = _count < _duration;
}

// --- GrowAnimation

void GrowAnimation::Describe(engine::Type<GrowAnimation>& type) {
    using Self = GrowAnimation;
    type.Base<engine::Component>()
        .Fields<&Self::ShowImage>()
        .Methods<&Self::ShowGrowAnimation>()
        .Defaults(0, FullCallback())
        .Methods<&Self::SetProgress>()
        .ScriptOnlyFields<&Self::_fullTime, &Self::_start, &Self::_end, &Self::_count, &Self::_countMax,
                          &Self::_funllCall, &Self::_fullCount>();
}

void GrowAnimation::OnCreated() {
    if (!ShowImage) ShowImage = GetComponent<engine::Image>();
}

// Doesn't stop a running animation, whose next frame sets its own share again.
void GrowAnimation::SetProgress(float share) {
    OnCreated();
    if (ShowImage) ShowImage->SetFillAmount(share);
}

void GrowAnimation::ShowGrowAnimation(float targetShare, int32_t timesFull, FullCallback fullcall) {
    OnCreated();  // OnCreated() hasn't run yet if the object was never active
    if (!ShowImage) return;
    _fullTime = timesFull;
    // With 0 times the picture never shrinks smoothly: going from 0.8 to 0.3 it starts at 0.3 at
    // once. A negative number keeps the present share as the start, so the picture does shrink
    // over the second.
    _start = timesFull == 0 ? std::min(targetShare, ShowImage->FillAmount()) : ShowImage->FillAmount();
    _end = targetShare;
    // With 2 times full, the stretches take 0.5 seconds up to full, 1 second from empty to full,
    // and 0.5 seconds from empty to the target.
    _count = _countMax = timesFull > 0 ? 0.5f : 1;
    _funllCall = std::move(fullcall);
    _fullCount = 0;
}

void GrowAnimation::OnFrame() {
    if (_count <= 0) return;
    _count -= FrameTime();
    const float target = _fullTime > 0 ? 1 : _end;
    // Goes evenly from _start to the target: from 0.2 to 1 with 0.25 of 0.5 seconds left, it gives
    // 1 - 0.8 * 0.5 = 0.6. A negative _count counts as 0, so the target isn't passed.
    SetProgress(target + (_start - target) * std::max(_count, 0.0f) / _countMax);
    if (_count > 0) return;
    if (_fullTime > 0) {
        --_fullTime;
        _start = 0;
        _countMax = _fullTime > 0 ? 1 : 0.5f;
        // The lower bound keeps _count above 0 after a very long frame; otherwise the check at the
        // top would end the animation here.
        _count = std::max(_countMax + _count, 0.01f);  // the next stretch gets the time that this frame has left
        // Comes last, so that an animation started by the callback isn't overwritten.
        return InvokeCallback(++_fullCount);
    }
    _count = 0;
    // The callback may start another animation; then the end of this one isn't reported.
    const FullCallback endedCallback = _funllCall;
    // A target of 1 counts as full too: with 2 times full before it, the callback gets 1, 2, 3 and
    // then 0.
    if (_end >= 1) InvokeCallback(++_fullCount);
    if (endedCallback == _funllCall && _count <= 0) InvokeCallback(0);
}

void GrowAnimation::InvokeCallback(int32_t timesFull) {
    // Holds the callback during the call, as it may replace _funllCall by starting another
    // animation.
    const FullCallback call = _funllCall;
    if (call && !call.IsTargetGone()) engine::RunAndLogFailure("GrowAnimation", [&] { call(timesFull); });
}

// --- JumpMark

void JumpMark::Describe(engine::Type<JumpMark>& type) {
    type.Base<engine::Component>()
        .StaticProperties<&JumpMark::DefaultCurve>()
        .Fields<&JumpMark::JumpCurve, &JumpMark::Range>()
        .Methods<&JumpMark::Stop>()
        .ScriptOnlyFields<&JumpMark::selfRT, &JumpMark::initPosition, &JumpMark::timeCount>();
}

engine::Ptr<engine::Curve> JumpMark::DefaultCurve() {
    return engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0}, {0.3f, 1}, {0.6f, 0}});
}

void JumpMark::OnInitialized() {
    selfRT = &engine::RectTransform::GetOrConvert(Owner());
    // The place is read once; later hops and Stop() start from it, even if something else has
    // moved the marker since.
    initPosition = selfRT->AnchoredPosition3D();
    // timeCount grows beyond the last key, so the curve has to repeat.
    if (JumpCurve) JumpCurve->SetLoops(true);
}

void JumpMark::OnFrame() {
    timeCount += FrameTime();
    selfRT->SetAnchoredPosition3D(initPosition +
                                  engine::Vec3{0, CurveUtil::EvaluateOr(JumpCurve, timeCount, 0) * Range, 0});
}

// Without `resetpos` timeCount stays, so the marker later goes on in the middle of its hop.
void JumpMark::Stop(bool resetpos) {
    if (resetpos) {
        EnsureInitialized();
        timeCount = 0;
        selfRT->SetAnchoredPosition3D(initPosition);
    }
    SetEnabled(false);
}

// --- LongLoop

void LongLoop::Describe(engine::Type<LongLoop>& type) {
    type.Base<engine::Component>().Fields<&LongLoop::LoopTime, &LongLoop::Obj>().ScriptOnlyFields<&LongLoop::preTime>();
}

void LongLoop::SetShown(bool shown) {
    preTime = shown ? GameTime() : 0;
    if (Obj) Obj->SetActive(shown);
}

void LongLoop::OnEnabled() { SetShown(true); }

void LongLoop::OnFrame() {
    if (preTime == 0) SetShown(true);
    // Hiding sets preTime to 0, by which the next frame knows that it has to show the object
    // again.
    if (GameTime() - preTime > static_cast<double>(LoopTime)) SetShown(false);
}

// --- SpriteSwith

void SpriteSwith::Describe(engine::Type<SpriteSwith>& type) {
    type.Base<engine::Component>()
        .Fields<&SpriteSwith::mTargetAtlas, &SpriteSwith::mTargetSprite, &SpriteSwith::mSelectSpriteNameGroup>()
        .Methods<&SpriteSwith::SetSpriteByIndex>();
}

void SpriteSwith::OnCreated() {
    if (!mTargetSprite) mTargetSprite = GetComponent<engine::Image>();
}

void SpriteSwith::SetSpriteByIndex(int32_t index) {
    // A wrong index is logged and leaves the present picture.
    if (index < 0 || index >= static_cast<int32_t>(mSelectSpriteNameGroup.size()))
        return log::Error("图片索引越界:{0}", index);
    const std::string& name = mSelectSpriteNameGroup[static_cast<size_t>(index)];
    OnCreated();  // OnCreated() hasn't run yet if the object was never active
    if (mTargetSprite)
        mTargetSprite->SetSprite(
            AtlasSpriteManager::Instance().GetSprite(mTargetAtlas.empty() ? name : mTargetAtlas + ":" + name));
}

}  // namespace QEND
