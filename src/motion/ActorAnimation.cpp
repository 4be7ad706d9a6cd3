/*
 * Compares `Action` and `IsStop` in each frame with the values it last acted on, so whoever writes
 * these fields sees the effect when OnFrame runs next. A change leads to PlayChosenClip, which
 * also schedules PlayDefaultAnimation for clips that end. Each new choice cancels the call that is
 * still pending, so an older clip cannot cut off a newer one.
 */
#include "motion/ActorAnimation.h"

#include "engine/math/Number.h"

namespace QEND {

using engine::ClipState;

void ActorAnimation::Describe(engine::Type<ActorAnimation>& type) {
    type.Base<engine::Component>()
        .Fields<&ActorAnimation::Action, &ActorAnimation::IsStop, &ActorAnimation::DisableSelfWhenOnceActionFinished>()
        .ScriptOnlyFields<&ActorAnimation::lastAction, &ActorAnimation::anim>()
        .Methods<&ActorAnimation::UpdateToCurrentAnImation, &ActorAnimation::PlayDefaultAnimation>();
}

void ActorAnimation::OnCreated() { anim = GetComponent<engine::ClipPlayer>(); }

void ActorAnimation::OnFrame() {
    if (!anim) return;
    const auto& clips = anim->States();
    if (IsStop != lastStop) {
        lastStop = IsStop;
        if (IsStop) {
            timeList.clear();
            // The times have to be read before StopAll, as the clips go on from them later.
            for (const auto& clip : clips) timeList.push_back(clip->Time());
            // Otherwise the default clip would start in the middle of the stop.
            CancelScheduled<&ActorAnimation::PlayDefaultAnimation>();
            anim->StopAll();
        } else {
            // The second bound matters if the player has gained clips since the stop.
            for (size_t i = 0; i < clips.size() && i < timeList.size(); ++i) clips[i]->SetTime(timeList[i]);
            PlayChosenClip();
        }
    }
    // `lastAction` is left alone during a stop, so a choice made meanwhile is noticed afterwards.
    // It starts at -1, which lets clip 0 start in the first frame. A change from 2.0 to 2.7 is
    // none, as both give 2.
    if (IsStop || engine::ToInt(Action) == lastAction) return;
    lastAction = engine::ToInt(Action);
    PlayChosenClip();
}

void ActorAnimation::PlayChosenClip() {
    CancelScheduled<&ActorAnimation::PlayDefaultAnimation>();
    const auto& clips = anim->States();
    // A negative number turns into a huge one here, so the one comparison below refuses it too.
    const auto chosen = static_cast<size_t>(engine::ToInt(Action));
    if (chosen >= clips.size()) return;
    const ClipState& clip = *clips[chosen];
    using Wrap = engine::AnimationClip::Wrap;
    // Only the rest of the clip is waited for: with a length of 2 seconds and a time of 0.5, the
    // default clip follows after 1.5.
    if (clip.wrap != Wrap::Loop && clip.wrap != Wrap::PingPong)
        Schedule<&ActorAnimation::PlayDefaultAnimation>(clip.Length() - clip.Time());
    anim->Play(clip.Name());
}

void ActorAnimation::PlayDefaultAnimation() {
    // The method can also be called from outside, and then the scheduled call must not follow.
    CancelScheduled<&ActorAnimation::PlayDefaultAnimation>();
    if (DisableSelfWhenOnceActionFinished)
        SetEnabled(false);
    else if (anim)
        anim->Play();
}

// If several clips play, the one with the lowest number wins; if none does, `Action` keeps its
// value.
void ActorAnimation::UpdateToCurrentAnImation() {
    if (!anim) return;
    const auto& clips = anim->States();
    for (size_t i = 0; i < clips.size(); ++i) {
        if (!clips[i]->Playing()) continue;
        Action = static_cast<float>(i);
        return;
    }
}

}  // namespace QEND
