// What hits a character, how that shows, and how it dies.
#include "actor/ActorObj.h"
#include "actor/ActorHolds.h"
#include "combat/DamageParam.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/Log.h"
#include "data/Tell.h"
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
#include "scene/GameLogicMgr.h"

namespace QEND {
namespace {

constexpr int32_t staggers = 4;  // a "faction_limit": who is hit by the skill shows it
// Stands in for the length of an effect that has none of its own, and is the full time of the
// blood.
constexpr float effectTime = 1.5f;

// Of five kinds, from 1 on.
const std::string& BloodEffect(int32_t number) {
    static const std::array<std::string, 5> paths{
        "Effect/skill/hurt/fodder_blood01", "Effect/skill/hurt/fodder_blood02", "Effect/skill/hurt/fodder_blood03",
        "Effect/skill/hurt/fodder_blood04", "Effect/skill/hurt/fodder_blood05"};
    // Numbers 1 to 5 become indices 0 to 4. Nothing checks the range, so a caller has to stay
    // within it.
    return paths[static_cast<size_t>(number - 1)];
}

// What a skill's row has for those whom it hits. Read once: hits are too many for new texts each time.
const std::vector<std::string>& HurtEffects(int32_t skillID, const ConfigRow& skill) {
    struct Known {
        ConfigRow skill;
        std::vector<std::string> paths;
    };
    // The map is shared by all characters. Its [] makes an entry with an empty row for a new
    // skill, which differs from the row passed in, so the first call goes on to read the column.
    Known& known = engine::Shared<std::unordered_map<int32_t, Known>>()[skillID];
    if (known.skill == skill) return known.paths;
    std::string effects = skill->Get<std::string>("pfx_hurt");
    // A skill for friends that names no effect gets a common one; for the others an empty column
    // stays empty, and PlayHurtEffect skips empty paths.
    if (effects.empty() && skill->Get<int32_t>("faction_limit") == 2) effects = "Effect/skill/hurt/fx_beiji03";
    known = {skill, engine::Split(std::move(effects), ';')};
    return known.paths;
}

// Fills each character together with its scene object. For null, the scene object's field stays as
// it was.
void Name(EventParameter& parameter, ActorObj* first, ActorObj* second) {
    parameter.objParameter = engine::ToValue(first);
    if (first) parameter.goParameter = &first->Owner();
    parameter.objParameter1 = engine::ToValue(second);
    if (second) parameter.goParameter1 = &second->Owner();
}

}  // namespace

// Methods are found by these names, and Schedule and CancelScheduled take such names too: renaming
// "DelayRemoveObj" or "ResetBehit" here means changing the strings there as well.
void ActorObj::DescribeDamage(engine::Type<ActorObj>& type) {
    type.Method("OnSkillBeHit", &ActorObj::OnSkillBeHit)
        .Method("OnDamage", &ActorObj::OnDamage)
        .Method("DoDamage", &ActorObj::DoDamage)
        .Method("DoSuck", &ActorObj::DoSuck)
        .Method("DoBonce", &ActorObj::DoBonce)
        .Method("OnPlayBehitEfx", &ActorObj::OnPlayBehitEfx)
        .Method("GetBehitEfxTransform", &ActorObj::GetBehitEfxTransform)
        .Method("GetBehitEfxPosition", &ActorObj::GetBehitEfxPosition)
        .Method("PreloadCommonObj", &ActorObj::PreloadCommonObj)
        .Method("SetQiJue", &ActorObj::SetQiJue)
        .Method("IsInQiJue", &ActorObj::IsInQiJue)
        .Method("CheckIfBossNotQiJue", &ActorObj::CheckIfBossNotQiJue)
        .Method("CheckIfNotBossOrInQijue", &ActorObj::CheckIfNotBossOrInQijue)
        .Method("ResetBehit", &ActorObj::ResetBehit)
        .Property("IsGod", &ActorObj::IsGod, &ActorObj::SetIsGod)
        .Method("IsUseServerDeath", &ActorObj::IsUseServerDeath)
        .Method("OnDead", &ActorObj::OnDead)
        .Method("DelayRemoveObj", &ActorObj::DelayRemoveObj)
        .Method("Suicide", &ActorObj::Suicide)
        .Method("GetDeathDuration", &ActorObj::GetDeathDuration);
}

// --- Hits

void ActorObj::OnSkillBeHit(const engine::Ptr<BehitParam>& behitParam) {
    if (!behitParam || !behitParam->damgageInfo) return;
    // The record lasts beyond the hit, whatever the listeners do.
    engine::Ptr<BehitParam> hit = behitParam;
    const DamageParam& damage = *hit->damgageInfo;
    // The skill and the attacker are taken out now, since OnDamage runs listeners, and may reach
    // OnDead, which cleans the record.
    int32_t skillID = damage.skillID;
    engine::Ref<ActorObj> attacker = damage.attackActor;
    // False means that the hit had no attacker, was held off by protection or ended in death.
    // Neither effects nor a stagger follow then.
    if (!OnDamage(hit->hp, skillID, damage.behitActor && damage.behitActor->IsMainPlayer(), hit)) return;

    ConfigRow skill = GetCurSkillDesc(skillID);
    if (!skill) return;
    bool shows = skill->Get<int32_t>("faction_limit") == staggers;
    // Matters for hits with no damage or a cure: OnDamage has already turned away those above 0
    // for a protected character.
    if (shows && Holds().IsProtected) return;
    OnPlayBehitEfx(skillID);
    if (!shows) return;
    if (!m_bIsTower) {
        // The character keeps one record for its stagger. The former is cleaned before it is
        // replaced, but not if the same record comes again.
        if (damageBebitParam && damageBebitParam != hit) damageBebitParam->clean();
        damageBebitParam = hit;
        StateParameter behit(AS_BEHIT, skillID);
        behit.AttackActor = attacker;
        if (RequestChangeState(behit)) return;
    }
    // Reached by towers, which never stagger, and by characters whose state or limits refuse the
    // change. They still sound hit.
    m_BehitState->PlayBehitSound(this, attacker.Get(), skill);
}

// Positive `hp` takes health, negative cures. Returns true if the hit counts and the character
// lives on, which lets OnSkillBeHit show it.
bool ActorObj::OnDamage(int32_t hp, int32_t skillID, bool bIsMainPlayer, const engine::Ptr<BehitParam>& behitParam) {
    if (!behitParam || !behitParam->damgageInfo || !behitParam->damgageInfo->attackActor) return false;
    engine::Ref<ActorObj> attacker = behitParam->damgageInfo->attackActor;
    if (hp < 0) TellOfHit(GE_EVENT_CURE, skillID, attacker.Get());
    // Protection stops damage only; a cure and a hit of 0 go on.
    if (hp > 0 && Holds().IsProtected) return false;
    // The server counts its health. Only what takes all of it at once is known to kill before.
    const bool kills = hp > 0 && maxHp() > 0 && hp >= maxHp();
    // With a maximum of 1000, a hit of 1000 announces the death at once, while one of 999 leaves
    // it to CheckLife, even if only 10 are left. The flag keeps a second such hit from announcing
    // it again.
    if (!kills)
        CheckLife();
    else if (!std::exchange(m_toldDying, true))
        TellOfHit(GE_EVENT_DIE, skillID, attacker.Get());
    // A hit marked like this changes no health and raises no change event, but true still lets its
    // effects show.
    if (behitParam->damgageInfo->IsClient) return true;

    DoDamage(hp, bIsMainPlayer, behitParam);
    auto change = Numbers(EntityID, static_cast<int32_t>(curHp()), hp);
    Name(*change, this, attacker.Get());
    change->objParameter2 = engine::Ptr<engine::Record>(behitParam);
    CoreEntry::gEventMgr()->TriggerEvent(GE_DAMAGE_CHANGE, change);
    // The info is tested again because DoDamage and the listeners have run since. Here the
    // attacker comes first and the one hit second, the reverse of the event above.
    if (behitParam->displayType == DDT_DOUBLE && behitParam->damgageInfo) {
        auto twice = Numbers(skillID, static_cast<int32_t>(curHp()), hp);
        Name(*twice, attacker.Get(), behitParam->damgageInfo->behitActor.Get());
        CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_DOUBLEDAMAGE, twice);
    }
    if (!IsDeath()) return true;
    OnDead(skillID, attacker.Get(), behitParam, EventParameter::Get());
    return false;
}

void ActorObj::TellOfHit(GameEvent ge, int32_t skillID, ActorObj* attacker) {
    auto told = EventParameter::Get(skillID);
    Name(*told, this, attacker);
    CoreEntry::gEventMgr()->TriggerEvent(ge, told);
}

void ActorObj::CheckLife() {
    // Without attributes both values are 0, so the test of the maximum keeps a character before
    // Init or in the pool from counting as dead.
    bool spent = maxHp() > 0 && curHp() <= 0;
    if (spent && !m_toldDying) TellOfHit(GE_EVENT_DIE, curBeHitSkillID, hitActorObject.Get());
    // Health of 50, 0, 0 announces one death, at the first 0. Once health is above 0 again, the
    // flag falls and the next death is told anew.
    m_toldDying = spent;
}

// Goes straight to OnDamage, so health and death are handled as for a hit, but without the hurt
// effects and stagger of OnSkillBeHit.
void ActorObj::DoSuck(const engine::Ptr<BehitParam>& behitParam) {
    if (behitParam && behitParam->damgageInfo)
        OnDamage(behitParam->hp, behitParam->damgageInfo->skillID, IsMainPlayer(), behitParam);
}
void ActorObj::DoBonce(const engine::Ptr<BehitParam>& behitParam) { DoSuck(behitParam); }

void ActorObj::ResetBehit() {
    // Drops a call that is still waiting, so that a direct call isn't followed by a second one.
    CancelScheduled("ResetBehit");
    bUserBehit = true;
}

// --- How a hit shows

void ActorObj::OnPlayBehitEfx(int32_t skillID) {
    ConfigRow skill = GetCurSkillDesc(skillID);
    engine::Ref<engine::Transform> at = GetBehitEfxTransform(skillID);
    // Position 0 means the character itself. GetBehitEfxTransform gives null for it unless it has
    // kept a place from before, so the choice is made here.
    if (skill && skill->Get<int32_t>("behitEfxPos") == 0) at = &GetTransform();
    if (at && !skill) return;
    if (at) {
        for (const std::string& path : HurtEffects(skillID, skill)) PlayHurtEffect(path, *at);
    } else {
        log::Error("can't find behit efx attach transform");
    }
    // Blood lies on the ground below and needs no attachment, so it also appears when no place for
    // the hurt effects was found.
    if (mActorType == AT_MONSTER || mActorType == AT_BOSS) {
        SceneEfxPool::Play(BloodEffect(engine::Random::OfThread().Range(1, 6)),
                           CoreEntry::gBaseTool()->GetGroundPoint(GetPosition()), effectTime);
    }
}

void ActorObj::PlayHurtEffect(const std::string& path, engine::Transform& at) {
    engine::SceneObject* effect = path.empty() ? nullptr : CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return;
    engine::Transform& place = effect->GetTransform();
    place.SetParent(&at);
    // Set after the parent, so that the effect takes on the size of the body part, whatever scale
    // it had before.
    place.SetLocalScale({1, 1, 1});
    auto& random = engine::Random::OfThread();
    place.SetAngles(at.Angles() +
                    engine::Vec3{random.Range(180.0f, 360.0f), random.Range(0.0f, 360.0f), random.Range(0.0f, 360.0f)});
    // Effects of no measurable length would vanish at once; they stay for 1.5 seconds instead.
    float seconds = engine::CurveAnimation::LengthOf(*effect);
    effect->GetOrAddComponent<SceneEfxPool>()->Init(at.Position(), seconds > 0.001f ? seconds : effectTime);
}

engine::Transform* ActorObj::GetBehitEfxTransform(int32_t skillID) {
    // The row is read only until a place has been found and kept.
    if (m_behitEfxTransform) return m_behitEfxTransform.Get();
    ConfigRow skill = GetCurSkillDesc(skillID);
    int32_t place = Column<int32_t>(skill, "behitEfxPos");
    // Null isn't kept, so a later skill with position 1 or 2 can still find a place.
    if (skill && place != 1 && place != 2) return nullptr;
    engine::Transform& body = GetTransform();
    engine::Transform* found = nullptr;
    if (place == 2) {
        found = body.FindChild("Bip001");
        if (!found) found = body.FindChild("Bip01");
    } else if (place == 1) {
        found = body.FindChild("E_Root");
    }
    // A model without the bone uses its own transform, so positions 1 and 2 never end in null.
    m_behitEfxTransform = found ? found : &body;
    return m_behitEfxTransform.Get();
}

engine::Vec3 ActorObj::GetBehitEfxPosition() {
    for (const char* name : {"E_Spine", "Bip001", "Bip01", "Bone001"}) {
        // The order of the names is their rank: E_Spine wins over Bip001. The transform is kept,
        // not the point, so each call gives where the bone is now.
        if (m_behitEfxPosition) break;
        m_behitEfxPosition = CommonTools::DeepFindChild(GetTransform(), name);
    }
    if (!m_behitEfxPosition) m_behitEfxPosition = &GetTransform();
    return m_behitEfxPosition->Position();
}

void ActorObj::PreloadCommonObj() {
    // Has to cover the same numbers as BloodEffect.
    for (int32_t number = 1; number <= 5; ++number) CoreEntry::gGameObjPoolMgr()->Warm(BloodEffect(number));
}

// --- Death

void ActorObj::OnDead(int32_t skillID, ActorObj* attackObj, const engine::Ptr<BehitParam>& behitParam,
                      const engine::Ptr<EventParameter>& eventBuffParam) {
    engine::Ref<ActorObj> killer =
        behitParam && behitParam->damgageInfo ? behitParam->damgageInfo->attackActor : nullptr;
    if (killer) m_BehitState->PlayBehitSound(this, killer.Get(), GetCurSkillDesc(skillID));
    StateParameter death(AS_DEATH, skillID);
    death.AttackActor = attackObj;
    // If the change is refused, no kill is announced and the body isn't removed, but the steps
    // after this block still run.
    if (RequestChangeState(death)) {
        if (behitParam && behitParam->damgageInfo) {
            if (killer) FaceTo(killer->GetPosition());
            auto kill = eventBuffParam ? eventBuffParam : EventParameter::Get();
            kill->intParameter = skillID;
            Name(*kill, killer.Get(), behitParam->damgageInfo->behitActor.Get());
            // Replaces the killer that Name has just put there with the dead character;
            // goParameter still holds the killer's scene object. This must stay after Name.
            kill->objParameter = engine::ToValue(this);
            CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_KILL, kill);
        }
        // The short delay lets this method and its callers finish with the character before it is
        // removed.
        Schedule("DelayRemoveObj", 0.01);
    }
    if (mOnHorse) GetDownHorse();
    if (auto* clips = IsWing() ? GetComponent<engine::ClipPlayer>() : nullptr)
        clips->Play(StateParameter::ANI_NAME_DIE);
    for (const auto& part : {mWing, mZhanNu}) {
        if (auto* clips = part ? part->GetComponent<engine::ClipPlayer>() : nullptr) clips->StopAll();
    }
    // Comes last, because the sound, the turn and the kill event above need what the record holds.
    if (behitParam) behitParam->clean();
}

void ActorObj::DelayRemoveObj() { CoreEntry::gGameMgr()->RemoveObj(&Owner(), this); }

void ActorObj::Suicide() {
    auto hit = engine::New<BehitParam>();
    // A hit carries 32 bits, health 64: 5,000,000,000 is cut to 2,147,483,647. Up to that limit
    // the hit equals the maximum, so OnDamage takes it as a killing one.
    hit->hp = static_cast<int32_t>(std::min<int64_t>(maxHp(), INT32_MAX));
    hit->displayType = DDT_NORMAL;
    hit->damgageInfo = engine::New<DamageParam>();
    // The character is its own attacker, since OnDamage ignores a hit without one.
    hit->damgageInfo->attackActor = hit->damgageInfo->behitActor = this;
    OnDamage(hit->hp, 0, true, hit);
}

}  // namespace QEND
