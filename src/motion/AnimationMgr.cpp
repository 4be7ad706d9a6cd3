/*
 * Plays a character's clips by name and answers questions about their times. Init finds the clip
 * player below the actor and has to run before clips can be played through it. PlayAction
 * remembers the clip state it started, so that repeated requests cost little, and starting another
 * clip undoes a speed that SetSpeedUntilNextClip has set. With a divided body, the upper part
 * decides what counts as playing, and the base part follows.
 */
#include "motion/AnimationMgr.h"

#include <utility>

#include "actor/ActorObj.h"
#include "config/SkillConfig.h"
#include "core/Log.h"

namespace QEND {
namespace {

constexpr float fadeSeconds = 0.1f;

engine::ClipPlayer* FindClipPlayer(const engine::Ref<engine::Transform>& part) {
    return part ? part->GetComponent<engine::ClipPlayer>() : nullptr;
}

}  // namespace

void AnimationMgr::Describe(engine::Type<AnimationMgr>& type) {
    using Self = AnimationMgr;
    type.ScriptOnlyFields<&Self::AnimationActor, &Self::IsUpperAndBasePart, &Self::UpperPart, &Self::BasePart>()
        .Methods<&Self::Init>()
        .Methods<&Self::PlayAction>()
        .Defaults(engine::Value())
        .Method("IsHadAction", static_cast<bool (AnimationMgr::*)(const std::string&) const>(&Self::IsHadAction))
        .Method("IsHadAction",
                static_cast<bool (AnimationMgr::*)(const std::string&, engine::ClipPlayer*) const>(&Self::IsHadAction))
        .Methods<&Self::StopAction, &Self::StopAll, &Self::IsPlayingAction, &Self::GetCurPlayAction,
                 &Self::GetActionLength, &Self::GetCurActionTime, &Self::GetLeftActionTime, &Self::SetActionTime,
                 &Self::SetActionSpeed, &Self::SetSkillActionSpeed>();
}

void AnimationMgr::Init(ActorObj* actor) {
    AnimationActor = actor;
    m_Animation = actor ? actor->Owner().FindBelow<engine::ClipPlayer>() : nullptr;
    // These states belong to the former player; RestoreSpeed must not write to them any more.
    m_currentClip = m_changedSpeedClip = nullptr;
    m_curActionName.clear();
    if (!m_Animation) return;
    for (const auto& clip : m_Animation->States()) clip->speed = 1;  // skills may have changed it
}

// --- Playing

void AnimationMgr::PlayAction(const std::string& strAction, bool isCrossFade, const engine::Value&) {
    // Most callers ask in each frame.
    if (m_currentClip && m_currentClip->Playing() && strAction == m_curActionName) return;
    engine::ClipPlayer* player = IsUpperAndBasePart ? FindClipPlayer(UpperPart) : m_Animation.Get();
    if (!player) return;
    const float seconds = isCrossFade ? fadeSeconds : 0;
    player->CrossFade(strAction, seconds);
    const auto playing = player->State(strAction);
    // The player does not have this clip: the remembered clip and its changed speed stay as they
    // were.
    if (!playing) return;
    // Done only once the new clip is certain. A repeated request for the running clip returns
    // earlier and so keeps its changed speed.
    RestoreSpeed();
    m_currentClip = playing;
    m_curActionName = strAction;
    if (engine::ClipPlayer* base = IsUpperAndBasePart ? FindClipPlayer(BasePart) : nullptr)
        base->CrossFade(strAction, seconds);
}

bool AnimationMgr::IsHadAction(const std::string& strAction) const {
    return IsHadAction(strAction, IsUpperAndBasePart ? FindClipPlayer(UpperPart) : m_Animation.Get());
}

bool AnimationMgr::IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) const {
    return anim && anim->State(strAction);
}

void AnimationMgr::StopAction(const std::string& strAction) {
    if (m_Animation) m_Animation->Stop(strAction);
}

void AnimationMgr::StopAll() {
    // The remembered name stays, yet the same clip can be started again, because PlayAction also
    // asks whether it is playing.
    if (m_Animation) m_Animation->StopAll();
}

bool AnimationMgr::IsPlayingAction(const std::string& strAction) const {
    return m_Animation && m_Animation->IsPlaying(strAction);
}

// --- Times

engine::Ptr<engine::ClipState> AnimationMgr::Find(const std::string& strAction, const char* caller) const {
    // An empty name is taken as no request and is not logged, unlike a name that the player does
    // not know.
    if (strAction.empty()) return nullptr;
    engine::Ptr<engine::ClipState> state = m_Animation ? m_Animation->State(strAction) : nullptr;
    if (!state) log::Info(std::string(caller) + ":" + strAction);
    return state;
}

float AnimationMgr::GetActionLength(const std::string& strAction) const {
    auto state = Find(strAction, "GetActionLength");
    return state ? state->Length() : 0;
}

float AnimationMgr::GetCurActionTime(const std::string& strAction) const {
    auto state = Find(strAction, "GetCurActionTime");
    return state ? state->Time() : 0;
}

float AnimationMgr::GetLeftActionTime(const std::string& strAction) const {
    // Counts in the clip's own time, without its speed: at 0.5 of a clip of 2 seconds the result
    // is 1.5, even if the clip runs twice as fast. An unknown clip gives 0.
    return GetActionLength(strAction) - GetCurActionTime(strAction);
}

void AnimationMgr::SetActionTime(const std::string& strAction, float timeValue) {
    if (auto state = Find(strAction, "SetActionTime")) state->SetTime(timeValue);
}

void AnimationMgr::SetActionSpeed(const std::string& strAction, float speed) {
    // This speed outlasts the clip: RestoreSpeed knows nothing of it.
    if (auto state = Find(strAction, "SetActionSpeed")) state->speed = speed;
}

void AnimationMgr::SetSpeedUntilNextClip(const std::string& strAction, float speed) {
    const auto state = Find(strAction, "SetActionSpeed");
    if (!state) return;
    // Has to come before the speed is saved. If the same clip goes from 1 to 2 and then to 3, it
    // is first set back to 1, so 1 is saved and not 2.
    RestoreSpeed();
    m_changedSpeedClip = state;
    m_speedBefore = std::exchange(state->speed, speed);
}

void AnimationMgr::RestoreSpeed() {
    // The pointer is cleared in the same step, so a second call changes nothing.
    if (m_changedSpeedClip) std::exchange(m_changedSpeedClip, nullptr)->speed = m_speedBefore;
}

void AnimationMgr::SetSkillActionSpeed(const std::string& strAction, float speed, const ConfigRow& skillDesc) {
    bool isNormalBossAttack =
        AnimationActor && AnimationActor->mActorType == AT_BOSS && GetSkillKind(skillDesc) == NormalAttackSkill;
    // With a speed of 1.5 and a scale of 0.8, a boss's normal attack plays at 1.2; his other
    // skills, and those of other characters, play at 1.5.
    SetActionSpeed(strAction, isNormalBossAttack ? speed * AnimationActor->NormalAttackSpeedScale : speed);
}

}  // namespace QEND
