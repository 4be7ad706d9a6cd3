// The clips and sounds of a character.
#include "actor/ActorObj.h"
#include "actor/ActorOutfit.h"
#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "fx/SoundEffectManager.h"
#include "motion/AnimationMgr.h"
#include "motion/IActorState.h"

namespace QEND {
namespace {

// The clips that replace others while the character rides or flies, and those that the mount, the wings and the
// crossbow play meanwhile.
constexpr struct {
    // PlayAction compares this column by content with the requested clip. A null in another
    // column, as for the mount in hit001, leaves that part playing whatever it has.
    std::string_view clip;
    const char *riding, *mount, *flying, *wing, *zhanNu;
} ridingAndFlyingClips[] = {
    {"stand", StateParameter::ANI_NAME_MOUNT_STAND, "stand", StateParameter::ANI_NAME_FLY_STAND, "stand", "stand"},
    {"run", StateParameter::ANI_NAME_MOUNT_RUN, "run", StateParameter::ANI_NAME_FLY_RUN, "run", "run"},
    {"hit001", StateParameter::ANI_NAME_MOUNT_BEHIT, nullptr, StateParameter::ANI_NAME_FLY_BEHIT, "run", "run"},
};

// A missing part, a null clip name or a part without a ClipPlayer is passed over in silence, so
// PlayAction can hand in table cells and models unchecked.
void PlayPartClip(const engine::Ref<engine::SceneObject>& part, const char* clip) {
    auto* clips = part && clip ? part->GetComponent<engine::ClipPlayer>() : nullptr;
    if (clips) clips->CrossFade(clip);
}

}  // namespace

// IsHadAction and PlaySound are overloaded, so their signatures are spelled out to pick one.
// StopSound2 is a second name for StopSound, not a counterpart of PlaySound2.
void ActorObj::DescribeClips(engine::Type<ActorObj>& type) {
    type.Methods<&ActorObj::PlayAction>()
        .Defaults(engine::Value())
        .Methods<&ActorObj::StopAction, &ActorObj::StopAll, &ActorObj::IsPlayingAction, &ActorObj::GetActionLength,
                 &ActorObj::SetActionSpeed, &ActorObj::SetSkillActionSpeed, &ActorObj::SetActionTime>()
        .Method<ActorObj, bool, const std::string&>("IsHadAction", &ActorObj::IsHadAction)
        .Method<ActorObj, bool, const std::string&, engine::ClipPlayer*>("IsHadAction", &ActorObj::IsHadAction)
        .Methods<&ActorObj::GetLeftActionTime, &ActorObj::GetCurActionTime, &ActorObj::GetCurPlayAction>()
        .Method<ActorObj, void, const std::string&>("PlaySound", &ActorObj::PlaySound)
        .Methods<&ActorObj::PlaySound2, &ActorObj::StopSound>()
        .Method("StopSound2", &ActorObj::StopSound)
        .Methods<&ActorObj::IsPlayingSound>();
}

// Turns the requested clip into its riding or flying variant and lets the parts play along. A
// request for "run" while he rides starts "run" on the mount and ANI_NAME_MOUNT_RUN on him; a clip
// without a row in the table goes through under its own name.
void ActorObj::PlayAction(const std::string& strAction, bool isCrossFade, const engine::Value&) {
    const std::string& last = m_AnimationMgr->GetCurPlayAction();
    // An attack is not broken off by "stand", nor started over by a request for the clip that
    // still plays. Once that clip has ended, the same request goes through.
    if (IsAttacking() && (strAction == "stand" || (strAction == last && IsPlayingAction(last)))) return;
    // Standing still must not cut short an "idle" that is under way.
    if (strAction == "stand" && last == "idle" && IsPlayingAction("idle")) return;

    const char* clip = nullptr;
    for (const auto& row : ridingAndFlyingClips) {
        if (row.clip != strAction) continue;
        // The crossbow follows whether he rides, flies or walks, so this comes before those tests.
        PlayPartClip(Outfit().Crossbow.model, row.zhanNu);
        // Riding is tested before flying, so a rider with wings gets the riding clip and his wings
        // get none.
        if (Outfit().IsRiding()) {
            clip = row.riding;
            PlayPartClip(Outfit().Mount.model, row.mount);
        } else if (Outfit().HasWing() && m_IsInFly) {
            clip = row.flying;
            PlayPartClip(Outfit().Wing.model, row.wing);
        }
    }
    // Without a replacement the manager gets the name as it was asked for.
    m_AnimationMgr->PlayAction(clip ? clip : strAction, isCrossFade);
}

void ActorObj::StopAction(const std::string& strAction) { m_AnimationMgr->StopAction(strAction); }
void ActorObj::StopAll() { m_AnimationMgr->StopAll(); }
bool ActorObj::IsPlayingAction(const std::string& strAction) const {
    return m_AnimationMgr->IsPlayingAction(strAction);
}
float ActorObj::GetActionLength(const std::string& strAction) const {
    return m_AnimationMgr->GetActionLength(strAction);
}
void ActorObj::SetActionSpeed(const std::string& strAction, float speed) {
    m_AnimationMgr->SetActionSpeed(strAction, speed);
}
void ActorObj::SetSkillActionSpeed(const std::string& strAction, float speed, const ConfigRow& skillDesc) {
    m_AnimationMgr->SetSkillActionSpeed(strAction, speed, skillDesc);
}
void ActorObj::SetActionTime(const std::string& strAction, float timeValue) {
    m_AnimationMgr->SetActionTime(strAction, timeValue);
}
bool ActorObj::IsHadAction(const std::string& strAction) const { return m_AnimationMgr->IsHadAction(strAction); }
bool ActorObj::IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) const {
    return m_AnimationMgr->IsHadAction(strAction, anim);
}
float ActorObj::GetLeftActionTime(const std::string& strAction) const {
    return m_AnimationMgr->GetLeftActionTime(strAction);
}
float ActorObj::GetCurActionTime(const std::string& strAction) const {
    return m_AnimationMgr->GetCurActionTime(strAction);
}
const std::string& ActorObj::GetCurPlayAction() const { return m_AnimationMgr->GetCurPlayAction(); }

// An empty cell gives the fallback, which must not be null because a string is built from it.
std::string ActorObj::ModelClip(const char* column, const char* fallback) const {
    auto clip = Column<std::string>(ModelConfig, column);
    return clip.empty() ? fallback : clip;
}

// --- Sounds

void ActorObj::PlaySound(const std::string& strClip) { PlaySound(AudioSource1, strClip); }
// Uses the second source, so it does not take the place of a sound on AudioSource1.
void ActorObj::PlaySound2(const std::string& strClip) { PlaySound(AudioSourceBody, strClip); }

// Both public ways to play a sound end here. With sound effects switched off, or without a source,
// the request is dropped and not made up for later.
void ActorObj::PlaySound(const engine::Ref<engine::AudioSource>& source, const std::string& strClip) {
    if (!CoreEntry::Switches().cfg_bEaxToggle || !source) return;
    source->loops = false;  // the sound of steps loops on the same source
    CoreEntry::SoundEffectMgr()->PlaySoundEffect(this, source.Get(), strClip);
}

// Looks at AudioSource1 alone; a sound started by PlaySound2 does not count.
bool ActorObj::IsPlayingSound() const { return AudioSource1 && AudioSource1->IsPlaying(); }

}  // namespace QEND
