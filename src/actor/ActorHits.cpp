/*
 * Decides what a hit does to one character: the events it raises, how it looks and sounds, and
 * whether the character staggers or dies. ApplyHit calls RaiseDamageEvents first and goes on to
 * the effects and the stagger only if that returns true. RaiseDamageEvents leads to Die once the
 * character counts as dead. The health isn't lowered here but read from the character. Listeners
 * run in the middle of all this and may remove the character or change the record, so the order of
 * the steps and the repeated checks matter.
 */
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorOutfit.h"
#include "actor/ActorPart.h"
#include "combat/DamageParam.h"
#include "config/SkillConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "fx/SceneEfxPool.h"
#include "motion/ActorState.h"
#include "motion/BaseTool.h"
#include "motion/BehitState.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

// In seconds. Holds for the blood, and for hit effects that have no animation length of their own.
constexpr float effectTime = 1.5f;

// Returns the path of one of the five blood effects; `number` is 1 to 5.
const std::string& BloodEffect(int32_t number) {
    static const std::array<std::string, 5> paths{
        "Effect/skill/hurt/fodder_blood01", "Effect/skill/hurt/fodder_blood02", "Effect/skill/hurt/fodder_blood03",
        "Effect/skill/hurt/fodder_blood04", "Effect/skill/hurt/fodder_blood05"};
    // Number 1 is at index 0. Nothing checks the range here, so callers have to keep to 1 to 5.
    return paths[static_cast<size_t>(number - 1)];
}

// Returns the effects that a skill's row has for those whom it hits. Reads them once: hits are too many for new texts
// each time.
const std::vector<std::string>& HurtEffects(int32_t skillID, const ConfigRow& skill) {
    struct CachedEffects {
        ConfigRow skill;
        std::vector<std::string> paths;
    };
    // The entry remembers the row from which it was read. A new entry has no row yet, and a skill
    // whose row has been replaced no longer matches; in both cases the column is read again.
    CachedEffects& cached = engine::Shared<std::unordered_map<int32_t, CachedEffects>>()[skillID];
    if (cached.skill == skill) return cached.paths;
    std::string effects = skill->Get<std::string>("pfx_hurt");
    // Only a friendly skill gets a default effect. For others an empty column shows nothing, since
    // PlayHitEffect ignores empty paths.
    if (effects.empty() && skill->Get<int32_t>("faction_limit") == FriendlySkill)
        effects = "Effect/skill/hurt/fx_beiji03";
    cached = {skill, engine::Split(std::move(effects), ';')};
    return cached.paths;
}

// Puts `first` into objParameter and goParameter, `second` into objParameter1 and goParameter1.
// Either may be null; its goParameter field then stays as it was.
void SetEventActors(EventParameter& parameter, ActorObj* first, ActorObj* second) {
    parameter.objParameter = engine::ToValue(first);
    if (first) parameter.goParameter = &first->Owner();
    parameter.objParameter1 = engine::ToValue(second);
    if (second) parameter.goParameter1 = &second->Owner();
}

}  // namespace

void ActorHits::Describe(engine::Type<ActorObj>& type) {
    using Hits = ActorHits;
    // Some members have two script names: damage that is sucked or bounced takes the same way, and
    // both names of LastSkillID reach the same field.
    ActorPart<&ActorObj::Hits>(type)
        .Field<&Hits::LastHit>("damageBebitParam")
        .Field<&Hits::LastAttacker>("hitActorObject")
        .Field<&Hits::LastSkillID>("curBeHitSkillID")
        .Field<&Hits::LastSkillID>("behitSkillID")
        .Field<&Hits::m_acceptsHits>("bUserBehit")
        .Field<&Hits::m_guardBroken>("m_bIsInQiJue")
        .Method<&Hits::ApplyHit>("OnSkillBeHit")
        .Method<&Hits::RaiseDamageEventsForScripts>("OnDamage")
        .Method<&Hits::RaiseDamageEventsOf>("DoSuck")
        .Method<&Hits::RaiseDamageEventsOf>("DoBonce")
        .Method<&Hits::ShowHitEffects>("OnPlayBehitEfx")
        .Method<&Hits::FindEffectTransform>("GetBehitEfxTransform")
        .Method<&Hits::AimPoint>("GetBehitEfxPosition")
        .Method<&Hits::PreloadBloodEffects>("PreloadCommonObj")
        .Method<&Hits::SetBossGuardBroken>("SetQiJue")
        .Method<&Hits::IsGuardBroken>("IsInQiJue")
        .Method<&Hits::IsGuardedBoss>("CheckIfBossNotQiJue")
        .Method<&Hits::IsNotGuardedBoss>("CheckIfNotBossOrInQijue")
        .Method<&Hits::AcceptHitsAgain>("ResetBehit")
        .Method<&Hits::Die>("OnDead")
        .Method<&Hits::Remove>("DelayRemoveObj")
        .Method<&Hits::Suicide>("Suicide");
}

ActorHits::ActorHits(ActorObj& actor) : m_actor(&actor) {}
ActorHits::~ActorHits() = default;

// Leaves m_effectTransform and m_spine alone: they are parts of the body, which the next character
// takes over.
void ActorHits::Reset() {
    LastHit = nullptr;
    LastAttacker = nullptr;
    LastSkillID = 0;
    m_guardBroken = m_dieEventRaised = false;
    m_acceptsHits = true;
}

bool ActorHits::IsGuardedBoss() const { return m_actor->mActorType == AT_BOSS && !m_guardBroken; }

// A hit without a record or damage info is ignored. One whose skill has no row still raises its
// events but shows nothing.
void ActorHits::ApplyHit(const engine::Ptr<BehitParam>& behitParam) {
    if (!behitParam || !behitParam->damgageInfo) return;
    // The record lasts beyond the hit, whatever the listeners do.
    engine::Ptr<BehitParam> record = behitParam;
    const DamageParam& damage = *record->damgageInfo;
    // Skill and attacker are copied before the events, because the listeners get the record and
    // could change it.
    int32_t skillID = damage.skillID;
    engine::Ref<ActorObj> attacker = damage.attackActor;
    if (!RaiseDamageEvents(record->hp, skillID, record)) return;

    const ConfigRow skill = SkillRow(skillID);
    if (!skill) return;
    bool staggers = skill->Get<int32_t>("faction_limit") == StaggeringSkill;
    // RaiseDamageEvents has already turned away losses of health under protection. This stops a
    // staggering hit that takes no health, such as one with hp 0.
    if (staggers && m_actor->Holds().IsProtectedFromDamage) return;
    ShowHitEffects(skillID);
    if (!staggers) return;
    if (!m_actor->m_bIsTower) {
        // The record of the hit before is emptied when a new one replaces it. If the same record
        // comes again, emptying it would destroy the hit that is being handled.
        if (LastHit && LastHit != record) LastHit->clean();
        LastHit = record;
        StateParameter behit(AS_BEHIT, skillID);
        behit.AttackActor = attacker;
        if (m_actor->RequestChangeState(behit)) return;
    }
    // Reached by towers, which never enter the stagger state here, and by characters that refuse
    // it: they get just the sound.
    m_actor->m_BehitState->PlayBehitSound(m_actor, attacker.Get(), skill);
}

// A positive `healthLoss` hurts, a negative one heals, and 0 does neither but still raises the
// change event. A hit without an attacker doesn't count.
bool ActorHits::RaiseDamageEvents(int32_t healthLoss, int32_t skillID, const engine::Ptr<BehitParam>& hit) {
    if (!hit || !hit->damgageInfo || !hit->damgageInfo->attackActor) return false;
    engine::Ref<ActorObj> attacker = hit->damgageInfo->attackActor;
    const InWorldRef<ActorObj> victim = m_actor;  // a listener may remove him
    if (healthLoss < 0) RaiseHitEvent(GE_EVENT_CURE, skillID, attacker.Get());
    if (healthLoss > 0 && m_actor->Holds().IsProtectedFromDamage) return false;
    // The server tells its health. Before that, only a hit that takes all of it at once is known to kill.
    const bool kills = healthLoss > 0 && m_actor->maxHp() > 0 && healthLoss >= m_actor->maxHp();
    // With a maximum of 1000, a loss of 1000 announces the death at once, with this hit's skill
    // and attacker. A loss of 999 leaves it to the current health, and the event then names
    // LastSkillID and LastAttacker. Both ways share the flag, so that they don't announce the same
    // death twice.
    if (!kills)
        RaiseDieEventAtZeroHealth();
    else if (!std::exchange(m_dieEventRaised, true))
        RaiseHitEvent(GE_EVENT_DIE, skillID, attacker.Get());
    // A listener may have removed the character just now; nothing below may touch it then.
    if (!victim) return false;
    // A hit marked IsClient counts, but raises no change event and doesn't lead to Die from here.
    if (hit->damgageInfo->IsClient) return true;

    auto changeEvent = IntParameter(m_actor->EntityID, static_cast<int32_t>(m_actor->curHp()), healthLoss);
    SetEventActors(*changeEvent, m_actor, attacker.Get());
    changeEvent->objParameter2 = engine::Ptr<engine::Record>(hit);
    CoreEntry::gEventMgr()->TriggerEvent(GE_DAMAGE_CHANGE, changeEvent);
    // The damage info is tested again because listeners of the change event had the record in
    // their hands. In the next event the attacker comes first and the one who is hit second, the
    // reverse of the change event.
    if (hit->displayType == DDT_DOUBLE && hit->damgageInfo) {
        auto doubleDamageEvent = IntParameter(skillID, static_cast<int32_t>(m_actor->curHp()), healthLoss);
        SetEventActors(*doubleDamageEvent, attacker.Get(), hit->damgageInfo->behitActor.Get());
        CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_DOUBLEDAMAGE, doubleDamageEvent);
    }
    if (!victim) return false;
    if (!m_actor->IsDeath()) return true;
    Die(skillID, attacker.Get(), hit, EventParameter::Get());
    // Die has emptied the record, so the caller must not go on with this hit.
    return false;
}

void ActorHits::RaiseHitEvent(GameEvent ge, int32_t skillID, ActorObj* attacker) {
    auto eventParameter = EventParameter::Get(skillID);
    SetEventActors(*eventParameter, m_actor, attacker);
    CoreEntry::gEventMgr()->TriggerEvent(ge, eventParameter);
}

void ActorHits::RaiseDieEventAtZeroHealth() {
    // While the maximum is still 0 the health isn't known, and a current health of 0 doesn't mean
    // death.
    const bool hasNoHealth = m_actor->maxHp() > 0 && m_actor->curHp() <= 0;
    // Sets the flag before the event: a listener may revive the character and call this again.
    if (!std::exchange(m_dieEventRaised, hasNoHealth) && hasNoHealth)
        RaiseHitEvent(GE_EVENT_DIE, LastSkillID, LastAttacker.Get());
}

void ActorHits::RaiseDamageEventsOf(const engine::Ptr<BehitParam>& hit) {
    if (hit && hit->damgageInfo) RaiseDamageEvents(hit->hp, hit->damgageInfo->skillID, hit);
}

void ActorHits::AcceptHitsAgain() {
    // A call that is still scheduled under this name would otherwise come later and accept hits
    // again in the midst of another wait.
    m_actor->CancelScheduled("ResetBehit");
    m_acceptsHits = true;
}

// --- How a hit shows

void ActorHits::ShowHitEffects(int32_t skillID) {
    const ConfigRow skill = SkillRow(skillID);
    engine::Ref<engine::Transform> anchor = FindEffectTransform(skillID);
    // 0 stands for the character's own transform. It overrules a place that an earlier skill has
    // set, which FindEffectTransform returns whatever this skill says.
    if (skill && skill->Get<int32_t>("behitEfxPos") == 0) anchor = &m_actor->GetTransform();
    if (anchor && !skill) return;
    if (anchor) {
        for (const std::string& path : HurtEffects(skillID, skill)) PlayHitEffect(path, *anchor);
    } else {
        // Happens when the column is none of 0, 1 and 2 and no earlier skill has set a place. The
        // blood below is shown all the same.
        log::Error("can't find behit efx attach transform");
    }
    if (m_actor->mActorType == AT_MONSTER || m_actor->mActorType == AT_BOSS) {
        // Relies on Range leaving out its upper bound: BloodEffect takes numbers up to 5.
        SceneEfxPool::Play(BloodEffect(engine::Random::OfThread().Range(1, 6)),
                           CoreEntry::gBaseTool()->GetGroundPoint(m_actor->GetPosition()), effectTime);
    }
}

void ActorHits::PlayHitEffect(const std::string& path, engine::Transform& parent) {
    engine::SceneObject* effect = path.empty() ? nullptr : CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return;
    engine::Transform& transform = effect->GetTransform();
    transform.SetParent(&parent);
    // Set after the parent, so that the scale of 1 is relative to the new parent.
    transform.SetLocalScale({1, 1, 1});
    auto& random = engine::Random::OfThread();
    // Turns the effect at random from the parent's direction, so that repeated hits don't look
    // alike.
    transform.SetAngles(parent.Angles() + engine::Vec3{random.Range(180.0f, 360.0f), random.Range(0.0f, 360.0f),
                                                       random.Range(0.0f, 360.0f)});
    float seconds = engine::CurveAnimation::LengthOf(*effect);
    // Without a measurable animation the length is about 0, and the effect would vanish at once;
    // it gets 1.5 seconds instead. An effect from the pool may have the component already, hence
    // no plain adding.
    effect->GetOrAddComponent<SceneEfxPool>()->Init(parent.Position(), seconds > 0.001f ? seconds : effectTime);
}

engine::Transform* ActorHits::FindEffectTransform(int32_t skillID) {
    if (m_effectTransform) return m_effectTransform.Get();
    const ConfigRow skill = SkillRow(skillID);
    int32_t effectPosition = Column<int32_t>(skill, "behitEfxPos");
    // Returns without remembering anything, so that a later skill with 1 or 2 can still set the
    // place.
    if (skill && effectPosition != 1 && effectPosition != 2) return nullptr;
    engine::Transform& body = m_actor->GetTransform();
    engine::Transform* found = nullptr;
    if (effectPosition == 2) {
        found = body.FindChild("Bip001");
        if (!found) found = body.FindChild("Bip01");
    } else if (effectPosition == 1) {
        found = body.FindChild("E_Root");
    }
    // A body that lacks the named child uses its own transform. That is remembered too, which
    // saves the search at each further hit.
    m_effectTransform = found ? found : &body;
    return m_effectTransform.Get();
}

engine::Vec3 ActorHits::AimPoint() {
    // The order of the names is their priority: the first that is found anywhere below the body is
    // kept, and the test at the top of the loop ends the search.
    for (const char* name : {"E_Spine", "Bip001", "Bip01", "Bone001"}) {
        if (m_spine) break;
        m_spine = CommonTools::DeepFindChild(m_actor->GetTransform(), name);
    }
    if (!m_spine) m_spine = &m_actor->GetTransform();
    return m_spine->Position();
}

void ActorHits::PreloadBloodEffects() {
    for (int32_t number = 1; number <= 5; ++number) CoreEntry::gGameObjPoolMgr()->CreateInAdvance(BloodEffect(number));
}

// --- Death

void ActorHits::Die(int32_t skillID, ActorObj* attacker, const engine::Ptr<BehitParam>& hit,
                    const engine::Ptr<EventParameter>& killEvent) {
    // The killer is taken from the record, while `attacker` goes only into the request for the
    // death state. Without a record there is no killer, no sound and no kill event.
    engine::Ref<ActorObj> killer = hit && hit->damgageInfo ? hit->damgageInfo->attackActor : nullptr;
    if (killer) m_actor->m_BehitState->PlayBehitSound(m_actor, killer.Get(), SkillRow(skillID));
    StateParameter death(AS_DEATH, skillID);
    death.AttackActor = attacker;
    // If the state is refused, there is no kill event either, but dismounting, the wing's clip and
    // the emptying of the record still follow.
    if (m_actor->RequestChangeState(death)) {
        if (hit && hit->damgageInfo) {
            if (killer) m_actor->FaceTo(killer->GetPosition());
            auto parameter = killEvent ? killEvent : EventParameter::Get();
            parameter->intParameter = skillID;
            SetEventActors(*parameter, killer.Get(), hit->damgageInfo->behitActor.Get());
            // Replaces only objParameter, where SetEventActors has put the killer. Listeners find
            // the dead character there, and the killer's object in goParameter.
            parameter->objParameter = engine::ToValue(m_actor);
            CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_KILL, parameter);
        }
    }
    ActorOutfit& outfit = m_actor->Outfit();
    if (outfit.Mount.worn) outfit.Dismount();
    if (auto* clips = outfit.HasWing() ? m_actor->GetComponent<engine::ClipPlayer>() : nullptr)
        clips->Play(StateParameter::ANI_NAME_DIE);
    // Comes last, because the steps above and the listeners of the kill event read the damage
    // info.
    if (hit) hit->clean();
}

// Deals the character a hit worth its whole health, with itself as the attacker, since
// RaiseDamageEvents turns away hits without one. Damage protection stops this hit like others.
void ActorHits::Suicide() {
    auto hit = engine::New<BehitParam>();
    // The hit has room for 32 bits only: a maximum of 5,000,000,000 becomes 2,147,483,647.
    hit->hp = static_cast<int32_t>(std::min<int64_t>(m_actor->maxHp(), INT32_MAX));
    hit->displayType = DDT_NORMAL;
    hit->damgageInfo = engine::New<DamageParam>();
    hit->damgageInfo->attackActor = hit->damgageInfo->behitActor = m_actor;
    RaiseDamageEvents(hit->hp, 0, hit);
}

}  // namespace QEND
