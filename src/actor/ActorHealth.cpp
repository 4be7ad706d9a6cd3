/*
 * Turns changes of a character's health, faction, title or visibility into events for whoever
 * draws the bars; it draws nothing itself. Each event goes out through RaiseBarEvent with this
 * record attached, so a listener can read the current numbers from its properties. Those are
 * looked up in the character's attributes on each call and never stored here. The only state
 * beside the character is a countdown in seconds: ShowHPBar raises it, Update lowers it, and while
 * it runs, removals that aren't forced have no effect.
 */
#include "actor/ActorHealth.h"

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"

namespace QEND {

ActorHealth::ActorHealth(ActorObj* actor) : Actor(actor) {}

void ActorHealth::Describe(engine::Type<ActorHealth>& type) {
    using Self = ActorHealth;
    type.Constructor<>()
        .Constructor<ActorObj*>()
        .ScriptOnlyFields<&Self::Actor>()
        .Properties<&Self::ActorType, &Self::CurHp, &Self::MaxHp, &Self::HPProgress, &Self::CurShield,
                    &Self::MaxShield>()
        .Methods<&Self::OnCreateHPBar, &Self::OnHPLevelChange, &Self::OnLordChange, &Self::OnRemoveHPBar, &Self::OnDead,
                 &Self::OnHPChange, &Self::OnResetHP, &Self::OnNodeChange, &Self::OnPKModeStatus,
                 &Self::OnPetLevelChange, &Self::OnHeroTitleChange, &Self::OnChangeFaction, &Self::ShowHPBar,
                 &Self::Update>();
}

// Null without a character and also while it has no attributes; the numbers below are then 0.
const BaseAttr* ActorHealth::Attr() const { return Actor ? Actor->mBaseAttr.Get() : nullptr; }
int32_t ActorHealth::ActorType() const { return Actor ? Actor->mActorType : AT_NONE; }
int64_t ActorHealth::CurHp() const { return Attr() ? Attr()->CurHP() : 0; }
int64_t ActorHealth::MaxHp() const { return Attr() ? Attr()->MaxHP() : 0; }
int64_t ActorHealth::CurShield() const { return Attr() ? Attr()->BossShieldValue() : 0; }

bool ActorHealth::IsShownOnlyInFight() const { return Actor && Actor->ListedAs() == ActorList::Monsters; }

void ActorHealth::RaiseBarEvent(GameEvent ge) { RaiseBarEvent(ge, EventParameter::Get()); }

void ActorHealth::RaiseBarEvent(GameEvent ge, const engine::Ptr<EventParameter>& parameter) {
    // Overwrites objParameter, so callers can pass their own data only in the other fields, as
    // OnNodeChange does with goParameter.
    parameter->objParameter = engine::Ptr<engine::Record>(this);
    // There is no EventMgr any more when the game ends.
    if (auto events = CoreEntry::gEventMgr()) events->TriggerEvent(ge, parameter);
}

void ActorHealth::OnHPChange() { RaiseBarEvent(GE_HPBAR_UPDATE); }
void ActorHealth::OnPKModeStatus() { RaiseBarEvent(GE_HPBAR_PKSTATUS); }
void ActorHealth::OnPetLevelChange() { RaiseBarEvent(GE_PET_LEVEL_UPDATE); }

void ActorHealth::OnNodeChange(engine::SceneObject* go, const std::string& name) {
    auto parameter = EventParameter::Get(name);
    parameter->goParameter = go;
    RaiseBarEvent(GE_HPBAR_CHANGENODE, parameter);
}

void ActorHealth::OnHeroTitleChange(const std::string& szIcon) {
    RaiseBarEvent(GE_CC_ChangeHeroTitle, EventParameter::Get(szIcon));
}

void ActorHealth::OnChangeFaction(int32_t iCamp) { RaiseBarEvent(GE_CC_ChangeFacion, EventParameter::Get(iCamp)); }

void ActorHealth::OnCreateHPBar() {
    const bool isHidden = Actor && Actor->m_bStealthState && !Actor->IsMainPlayer();
    if (!isHidden && !(Actor && Actor->IsDeath())) RaiseBarEvent(GE_HPBAR_CREATE);
}

void ActorHealth::OnStealth(bool hides) {
    // Forced, so that a running countdown doesn't keep the bar of a hidden character.
    if (hides)
        OnRemoveHPBar(true);
    else if (!IsShownOnlyInFight())
        OnCreateHPBar();
}

void ActorHealth::ShowHPBar(float duration) {
    // The longer time wins: with 3 seconds left, a call with 2 changes nothing, one with 5 makes
    // it 5.
    mHPBarHideCount = std::max(mHPBarHideCount, duration);
    if (mHPBarHideCount > 0) OnCreateHPBar();
}

void ActorHealth::OnRemoveHPBar(bool force) {
    if (force) mHPBarHideCount = 0;
    if (mHPBarHideCount <= 0) RaiseBarEvent(GE_HPBAR_DESTORY);
}

void ActorHealth::Update(float dt) {
    // Without a countdown there is nothing to end, so the removal below is tried once for each
    // countdown, not in each frame.
    if (mHPBarHideCount <= 0) return;
    mHPBarHideCount -= dt;
    if (mHPBarHideCount > 0) return;
    mHPBarHideCount = 0;
    // The main player's target keeps its bar.
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    if (IsShownOnlyInFight() && (!player || player->m_SelectTargetObject != Actor)) OnRemoveHPBar(false);
}

}  // namespace QEND
