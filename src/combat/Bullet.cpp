/*
 * Flies projectiles, finds whom they meet, deals the damage and carries monsters along. Init
 * stores the parameters and the aim, the first frame starts the timers and the visual, and after
 * that OnFrame moves the projectile while contacts arrive in OnTriggerEnter. The flight ends by
 * time, by a contact or by lack of a next target, and m_ended then keeps the later steps from
 * running again. The second class replaces the contact rules: it hits only its present target and
 * then jumps to another one nearby.
 */
#include "combat/Bullet.h"

#include "actor/ActorForcedMotion.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "combat/SkillBase.h"
#include "combat/SkillEfx.h"
#include "combat/SkillMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "engine/base/Find.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/render/TrailRenderer.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/BaseTool.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::Vec3;

void BulletParam::Describe(engine::Type<BulletParam>& type) {
    using Self = BulletParam;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::flySpeed, &Self::flyTime, &Self::aimTransform, &Self::distance,
                          &Self::damageActorTypeList, &Self::castObj, &Self::skillID, &Self::bThroughFlag,
                          &Self::targetpos, &Self::projectile, &Self::m_skillBase, &Self::TanTanLeCount,
                          &Self::TanTanLeDis, &Self::dizzyTime, &Self::bTakeAwayTarget, &Self::disappearWhenTouchWall,
                          &Self::bCanNotMoveWhenTakenAway, &Self::bTraceTarget, &Self::bAttachToSkill,
                          &Self::bAttackMoreThanOnce, &Self::bEndTheSkillWhenDisappear>();
}

void Bullet::Describe(engine::Type<Bullet>& type) {
    // Scripts know m_ended as bAutoEnd and m_stopsAtGround as IsRunning, so these strings must
    // stay when a field is renamed. AutoEnd is listed once for each signature, as its name alone
    // is ambiguous.
    type.Base<engine::Component>()
        .Fields<&Bullet::m_efxPrefab, &Bullet::projectileAngle>()
        .ScriptOnlyFields<&Bullet::m_param, &Bullet::m_aimTransform, &Bullet::distanceToTarget, &Bullet::objEfx>()
        .ScriptOnlyField("bAutoEnd", &Bullet::m_ended)
        .ScriptOnlyFields<&Bullet::m_RemainEfx, &Bullet::m_TakeAwayGameObjectMap>()
        .ScriptOnlyField("IsRunning", &Bullet::m_stopsAtGround)
        .Methods<&Bullet::Init, &Bullet::StartRunning, &Bullet::IsAimActorType>()
        .Method<Bullet, void>("AutoEnd", &Bullet::AutoEnd)
        .Method<Bullet, void, engine::Transform*>("AutoEnd", &Bullet::AutoEnd)
        .Methods<&Bullet::SetTakeAwayTarget, &Bullet::TakeAwayTargets, &Bullet::DisableTakeWayEffect,
                 &Bullet::SetActiveMeshRender, &Bullet::ProcessAutoEnd, &Bullet::DestoryEfx>();
}

ActorObj* Bullet::Caster() const {
    return m_param && m_param->castObj ? m_param->castObj->GetComponent<ActorObj>() : nullptr;
}

// Gives the skill only while it is still in the cast that launched this projectile. Without the
// check of the number, a late projectile could end a later cast of the same skill object or add
// hits to it.
SkillBase* Bullet::Skill() const {
    SkillBase* skill = m_param ? m_param->m_skillBase.Get() : nullptr;
    return skill && skill->CastNumber() == m_param->castNumber && !skill->IsOver ? skill : nullptr;
}

bool Bullet::IsAimActorType(ActorType aimActorType) const {
    return m_param && engine::Contains(m_param->damageActorTypeList, aimActorType);
}

// --- On its way

void Bullet::SetAim(engine::Transform* target) {
    m_aimTransform = target;
    // The distance measured here is the full length of the way, against which TurnAlongArc
    // compares what is left. A zero targetpos counts as no point given, and the distance then
    // stays as it was.
    if (target)
        distanceToTarget = engine::Distance(GetTransform().Position(), target->Position());
    else if (m_param->targetpos != Vec3())
        distanceToTarget = engine::Distance(GetTransform().Position(), m_param->targetpos);
}

// The order matters: Skill() reads m_param, so that is set first, and SetAim measures from the
// projectile's position, so it comes after the projectile has been attached to the skill.
void Bullet::Init(const engine::Ptr<BulletParam>& param) {
    m_param = param;
    engine::Transform* aim = param->aimTransform.Get();
    SkillBase* skill = Skill();
    if (param->bTraceTarget && skill) {
        // The player's own casts have no m_hitActor.
        ActorObj* target = skill->m_hitActor ? skill->m_hitActor.Get() : skill->GetSelTarget();
        // If the skill's target is not active in the world, the aim from the parameters stays.
        if (IsActiveInWorld(target)) aim = &target->GetTransform();
    }
    if (param->bAttachToSkill && skill) {
        skill->AttachABullet(this);
        BaseTool::ResetTransform(&GetTransform());
    }
    SetAim(aim);
}

void Bullet::DestroySelf() {
    m_ended = true;
    engine::Runtime::Current().Destroy(&Owner());
}

void Bullet::OnFirstFrame() {
    if (!m_param) return DestroySelf();
    // Both timers are set before the visual is loaded, so a failure there leaves a projectile that
    // still ends in time.
    Schedule<&Bullet::StartRunning>(0.01);
    Schedule<&Bullet::ProcessAutoEnd>(m_param->flyTime);
    engine::RunAndLogFailure("the look of a projectile", [&] {
        engine::Ptr<engine::Template> visual = m_efxPrefab;
        // The table's path is read only if the projectile has no m_efxPrefab of its own.
        std::string skillEffectPath =
            visual ? "" : Column<std::string>(SkillMgr::GetSkillActon(m_param->skillID), "skilleffect");
        if (!skillEffectPath.empty()) visual = CoreEntry::gResLoader()->LoadResource(skillEffectPath);
        if (!visual) return;
        objEfx = engine::Runtime::Current().Copy(visual->Root(), &GetTransform());
        objEfx->GetTransform().SetLocalPosition({});
        objEfx->GetTransform().SetLocalRotation({});
    });
}

// Turns the projectile to `destination`, with its nose up as long as much of the way is left: this makes the arc.
void Bullet::TurnAlongArc(const Vec3& destination, float distanceLeft) {
    GetTransform().LookAt(destination);
    // With distanceToTarget 10, 5 left and projectile 40, the share is 0.5 and the turn -20,
    // unless projectileAngle is smaller than 20. A target that has moved farther away than at the
    // start counts as a full share of 1. projectileAngle must not be negative, or the bounds of
    // std::clamp would be in the wrong order.
    float shareLeft = distanceToTarget > 0 ? std::min(1.0f, distanceLeft / distanceToTarget) : 0;
    GetTransform().Rotate({std::clamp(-shareLeft * m_param->projectile, -projectileAngle, projectileAngle), 0, 0});
}

// A long frame is flown in several parts, so that nobody on the way is missed.
void Bullet::OnFrame() {
    if (m_ended || !m_param) return;
    constexpr float stepsPerSecond = 60;
    // A frame of 0.05 seconds gives 3 parts, one of 0.01 seconds gives 1. There are at most 60, so
    // a frame of 2 seconds has parts of 1/30 second.
    const auto stepCount =
        static_cast<int32_t>(std::clamp(std::round(FrameTime() * stepsPerSecond), 1.0f, stepsPerSecond));
    auto* volume = stepCount > 1 ? GetComponent<engine::Collider>() : nullptr;
    auto& physics = engine::Shared<engine::Physics>();
    // What the projectile overlaps before it moves is no new contact and must not be hit again in
    // the loop. In a frame of one part the list is just emptied.
    m_touchedColliders = volume ? physics.FindOverlapping(*volume) : decltype(m_touchedColliders)();
    for (int32_t i = 1; i <= stepCount && !m_ended; ++i) {
        Fly(FrameTime() / static_cast<float>(stepCount));
        // The contacts at the final position are left to the engine's own call of OnTriggerEnter.
        if (i == stepCount || !volume) continue;
        for (const auto& other : physics.FindOverlapping(*volume)) {
            if (m_ended || !other || HasTouched(*other)) continue;
            OnTriggerEnter(*other);
            // Added only after the call, because OnTriggerEnter ignores colliders that are in this
            // list. From here on it also keeps the engine's own report from counting the contact
            // twice.
            m_touchedColliders.push_back(other);
        }
        // The ground is ignored during the first part, where the projectile may still touch it
        // from its start, and can end the flight from the second part on.
        m_stopsAtGround = true;
    }
}

bool Bullet::HasTouched(const engine::Collider& other) const {
    return std::ranges::any_of(m_touchedColliders, [&](const auto& touched) { return touched == &other; });
}

void Bullet::Fly(float seconds) {
    // Without its target the projectile goes on to targetpos if it flies in an arc, otherwise
    // straight ahead.
    if (!IsActiveInWorld(m_aimTransform)) m_aimTransform = nullptr;
    engine::Transform& transform = GetTransform();
    Vec3 from = transform.Position();
    // A flySpeed of 2 means 20 units a second, so a part of 0.05 seconds covers 1 unit.
    float step = seconds * 10 * m_param->flySpeed;
    if (m_aimTransform) {
        Vec3 to = m_aimTransform->Position();
        if (m_param->projectile != 0) {
            float distance = engine::Distance(from, to);
            TurnAlongArc(to, distance);
            // Keeps the projectile from flying past a target that is nearer than one step.
            step = std::min(step, distance);
        } else {
            // Aims at the target's place at the projectile's own height, so a flat flight never
            // tilts.
            transform.LookAt({to.x, from.y, to.z});
        }
    } else if (m_param->projectile != 0 && m_param->targetpos != Vec3()) {
        float distance = CoreEntry::gBaseTool()->GetDistanceInXZ(from, m_param->targetpos);
        TurnAlongArc(m_param->targetpos, distance);
        // Once the point is as good as reached, the arc is switched off and the projectile keeps
        // its last direction. With 0.5 left and a step of 1, for example, it would otherwise pass
        // the point and turn back.
        if (distance < 0.3f || distance < step) m_param->projectile = 0;
    }
    transform.Translate({0, 0, step});
    // The step is along the projectile's own axes, so the way in the world is taken from the two
    // positions.
    TakeAwayTargets(transform.Position() - from);
}

// --- Whom it meets

void Bullet::OnTriggerEnter(engine::Collider& other) {
    if (m_ended || !m_param || HasTouched(other)) return;
    int32_t layer = other.Owner().Layer();
    if (layer == engine::LayerNumber("ground")) {
        if (m_stopsAtGround) AutoEnd(&GetTransform());
        return;
    }
    if (layer == engine::LayerNumber("wall")) {
        if (m_param->disappearWhenTouchWall) AutoEnd(&GetTransform());
        return;
    }
    engine::Ref<ActorObj> caster = Caster();
    ActorObj* target = ActorObj::FindByBodyPart(other);
    if (!target) {
        bool isBreakable = other.Owner().Tag() == "broked" || layer == engine::LayerNumber("broked");
        // The projectile flies through triggers, such as other projectiles and areas that start something.
        if (!isBreakable && other.IsTrigger()) return;
        if (isBreakable && caster)
            SkillEfx::BreakObjectsIfMainPlayer(*caster, 0, [](engine::Transform&) { return true; });
    } else {
        // TryRecordHit must stay last: it writes the hit down, and a character that the caster may
        // not attack must not get into the record. A refused character does not stop the
        // projectile either.
        if (!caster || !caster->IsAimActorType(*target) || !TryRecordHit(*target)) return;
        // The hit may remove the character. The reference is checked again after Damage for that
        // reason.
        engine::Ref<ActorObj> hitTarget = target;
        Damage(*target);
        if (hitTarget && m_param->bTakeAwayTarget && !hitTarget->Hits().IsGuardedBoss() &&
            !hitTarget->Holds().IsProtectedFromDamage)
            SetTakeAwayTarget(CoreEntry::gSkillMgr()->NewDamage(m_param->skillID, caster.Get(), hitTarget.Get()),
                              dynamic_cast<MonsterObj*>(hitTarget.Get()) != nullptr);
    }
    // Reached after a hit and after solid or breakable things. This AutoEnd shows no aftermath,
    // unlike the one for ground and walls.
    if (!m_param->bThroughFlag) AutoEnd();
}

bool Bullet::TryRecordHit(ActorObj& target) {
    if (m_param->bAttackMoreThanOnce) return true;
    const engine::Ref<ActorObj> targetRef = &target;
    SkillBase* skill = Skill();
    // The skill's list is shared by the projectiles of one cast: if one has hit a character, a
    // second one gets false and flies on through it. The projectile's own list still works when
    // the cast is over and Skill() gives null.
    if (engine::Contains(m_hitTargets, targetRef) || (skill && engine::Contains(skill->m_hitByBullets, targetRef)))
        return false;
    m_hitTargets.push_back(targetRef);
    if (skill) skill->m_hitByBullets.push_back(targetRef);
    return true;
}

void Bullet::Damage(ActorObj& target) {
    auto skills = CoreEntry::gSkillMgr();
    auto damage = skills->NewDamage(m_param->skillID, Caster(), &target);
    // A failure in here is logged, and the contact is still handled to its end.
    engine::RunAndLogFailure("a hit", [&] { skills->OnSkillDamage(damage); });
}

// --- Whom it takes along

void Bullet::SetTakeAwayTarget(const engine::Ptr<DamageParam>& damageParam, bool bIsMonster) {
    ActorObj* target = damageParam ? damageParam->behitActor.Get() : nullptr;
    // Refuses characters that are no monsters, are dead, have CanKnock set or are already carried,
    // by this projectile or by another one.
    if (!bIsMonster || !target || target->IsDeath() || target->CanKnock || target->ForcedMotion().IsCarried ||
        m_TakeAwayGameObjectMap.contains(target->EntityID))
        return;
    m_TakeAwayGameObjectMap[target->EntityID] = &target->Owner();
    target->ForcedMotion().SetCarrier(Owner(), m_param->bCanNotMoveWhenTakenAway);
    if (!m_param->bCanNotMoveWhenTakenAway) return;
    // A monster that is held fast first loses its present skill, then changes its state. The hit
    // animation comes last, so that neither the change nor StopAll follows it.
    StateParameter behit(AS_BEHIT);
    behit.AttackActor = target;
    target->m_AttackState->BreakSkill(behit);
    target->RequestChangeState(behit);
    target->StopAll();
    target->PlayAction("hit011", true);
}

// Returns a character that is taken along; null if something else has freed it, or if the body belongs to another
// character by now.
ActorObj* Bullet::FindCarriedActor(int32_t entityID, const engine::Ref<engine::SceneObject>& body) const {
    auto* actor = body ? body->GetComponent<ActorObj>() : nullptr;
    return actor && actor->EntityID == entityID && actor->ForcedMotion().Carrier == &Owner() ? actor : nullptr;
}

void Bullet::TakeAwayTargets(const Vec3& translation) {
    if (m_TakeAwayGameObjectMap.empty()) return;
    auto tool = CoreEntry::gBaseTool();
    Vec3 position = GetTransform().Position();
    bool isFixedToBullet = m_param->bCanNotMoveWhenTakenAway;
    // Those held fast stay where they are for this step, and stay in the map, while the projectile
    // has no ground below it.
    if (isFixedToBullet && !tool->IsAboveTheGround(position)) return;
    for (auto entry = m_TakeAwayGameObjectMap.begin(); entry != m_TakeAwayGameObjectMap.end();) {
        ActorObj* actor = FindCarriedActor(entry->first, entry->second);
        if (!actor) {
            entry = m_TakeAwayGameObjectMap.erase(entry);
            continue;
        }
        // Monsters held fast are put at the projectile's own position. The others keep their
        // offset and make the same movement as the projectile.
        Vec3 from = actor->GetPosition(), to = from + translation;
        if (isFixedToBullet) {
            // If the way is blocked, the monster waits and is tried again with the next step.
            if (tool->CanMoveToPos(from, position, actor->GetColliderRadius())) actor->SetPosition(position);
        } else if (tool->CanMoveToPos(from, to, actor->GetColliderRadius())) {
            actor->SetPosition(to);
        } else {
            // Set down a little before the wall.
            Vec3 direction = engine::Unit(translation);
            // On flat ground with the start at 0 and the wall at 5, the first point is 4.9 and the
            // monster is put down at 4.5.
            Vec3 ground = tool->GetGroundPoint(tool->GetWallHitPoint(from, to) - direction * 0.1f);
            Vec3 dropPosition = tool->GetGroundPoint(from + direction * (engine::Distance(from, ground) - 0.4f));
            // On a zero vector the monster stays where it is, but it is set free all the same.
            if (dropPosition != Vec3()) actor->SetPosition(dropPosition);
            actor->ForcedMotion().ClearCarrier();
            entry = m_TakeAwayGameObjectMap.erase(entry);
            continue;
        }
        ++entry;
    }
}

void Bullet::DisableTakeWayEffect() {
    // The map is emptied before the loop, so whatever happens while a monster is set free cannot
    // change the entries being walked through.
    for (const auto& [id, object] : std::exchange(m_TakeAwayGameObjectMap, {})) {
        ActorObj* actor = FindCarriedActor(id, object);
        if (!actor) continue;
        actor->ForcedMotion().ClearCarrier();
        // Those held at the projectile's position may be in the air and fall; the others are put
        // on the ground.
        if (m_param->bCanNotMoveWhenTakenAway)
            actor->ForcedMotion().FallDown();
        else
            actor->ForcedMotion().PutOnGround();
    }
}

// --- Its end

void Bullet::AutoEnd() {
    if (m_ended) return;
    CancelScheduled<&Bullet::ProcessAutoEnd>();
    m_ended = true;
    engine::RunAndLogFailure("who was taken along", [&] { DisableTakeWayEffect(); });
    // Looked up while the projectile is still whole, but ended last. If SkillEnd leads back to
    // this projectile, m_ended makes that call return at once.
    SkillBase* skill = m_param && m_param->bEndTheSkillWhenDisappear ? Skill() : nullptr;
    SetActiveMeshRender(false);
    engine::Runtime::Current().Destroy(&Owner());
    if (skill) skill->SkillEnd();
}

void Bullet::ProcessAutoEnd() { AutoEnd(); }

// The end with an aftermath, shown at tTransform or, if that is null, at the projectile's own
// place.
void Bullet::AutoEnd(engine::Transform* tTransform) {
    if (m_ended) return;
    CancelScheduled<&Bullet::ProcessAutoEnd>();
    m_ended = true;
    engine::RunAndLogFailure("what a projectile leaves", [&] {
        m_RemainEfx = SkillEfx::ShowAftermathEffect(SkillMgr::GetSkillActon(m_param->skillID), Caster(),
                                                    tTransform ? *tTransform : GetTransform());
    });
    engine::RunAndLogFailure("who was taken along", [&] { DisableTakeWayEffect(); });
    SetActiveMeshRender(false);
    // Only its sounds go on for 1.5 seconds: SetActiveMeshRender has hidden all renderers, also its trail.
    GetTransform().SetParent(nullptr);
    // Taken from its parent first, so that the object does not depend on the skill it may be
    // attached to during this time.
    engine::Runtime::Current().Destroy(&Owner(), 1.5);
    SkillBase* skill = m_param->bEndTheSkillWhenDisappear ? Skill() : nullptr;
    if (skill) skill->SkillEnd();
}

void Bullet::DestoryEfx() {
    if (m_RemainEfx) m_RemainEfx->DetachObject();
    m_RemainEfx = nullptr;
}

void Bullet::SetActiveMeshRender(bool shown) {
    for (auto* renderer : Owner().FindAllBelow<engine::Renderer>(true)) renderer->SetEnabled(shown);
}

// --- One after another

void TanTanLe::Describe(engine::Type<TanTanLe>& type) {
    type.Base<Bullet>().ScriptOnlyFields<&TanTanLe::hitCount>().Methods<&TanTanLe::NextAim, &TanTanLe::EventFunction>();
}

void TanTanLe::OnEnabled() { CoreEntry::gEventMgr()->AddListener(GE_EVENT_KILL, {this, &TanTanLe::EventFunction}); }
void TanTanLe::OnDisabled() {
    // The event manager may already be gone when the projectile is switched off.
    if (auto events = CoreEntry::gEventMgr()) events->RemoveListener(GE_EVENT_KILL, {this, &TanTanLe::EventFunction});
}

// Does not call Bullet::Init, so bTraceTarget and bAttachToSkill have no effect here. Without a
// first target there is nothing to do.
void TanTanLe::Init(const engine::Ptr<BulletParam>& param) {
    m_param = param;
    hitCount = param->TanTanLeCount;
    if (!param->aimTransform) return DestroySelf();
    SetAim(param->aimTransform.Get());
}

ActorObj* TanTanLe::FindCurrentTarget() const {
    return m_aimTransform ? m_aimTransform->GetComponent<ActorObj>() : nullptr;
}

void TanTanLe::OnFrame() {
    // Checked before the flight, so that no step is made towards a dead or inactive target. The
    // aim is cleared before NextAim, which makes ChooseNextTarget search around the caster instead
    // of around the lost target.
    if (ActorObj* aim = FindCurrentTarget(); !m_ended && (!IsActiveInWorld(aim) || aim->IsDeath())) {
        m_aimTransform = nullptr;
        NextAim();
    }
    Bullet::OnFrame();
}

void TanTanLe::EventFunction(GameEvent, EventParameter* parameter) {
    // The kill event comes for other deaths too; only that of the present target matters.
    if (m_ended || !m_aimTransform || !parameter || parameter->goParameter1 != &m_aimTransform->Owner()) return;
    m_aimTransform = nullptr;
    NextAim();
}

void TanTanLe::OnTriggerEnter(engine::Collider& other) {
    ActorObj* target = ActorObj::FindByBodyPart(other);
    // Ground, walls and other characters have no effect on this projectile. While NextAim waits,
    // the target cannot be hit a second time.
    if (m_ended || !target || target != FindCurrentTarget() || IsScheduled<&TanTanLe::NextAim>()) return;
    Damage(*target);
    if (objEfx) objEfx->SetActive(false);
    // Put off until the contact has been handled, because NextAim switches the collider off and
    // on.
    Schedule<&TanTanLe::NextAim>(0);
}

ActorObj* TanTanLe::ChooseNextTarget() const {
    ActorObj *caster = Caster(), *last = FindCurrentTarget();
    if (!caster) return nullptr;
    Vec3 from = last ? last->GetPosition() : caster->GetPosition();
    bool pvp = CurrentMap::Instance().IsPvpState();
    std::vector<ActorObj*> inRange, notStunned;
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        // In PvP the caster's own rule for whom he may attack is not asked; the other conditions
        // still hold.
        if (!monster || monster == last || monster->mActorType == caster->mActorType || monster->IsDeath() ||
            (!pvp && !caster->IsAimActorType(*monster)) ||
            !CoreEntry::gBaseTool()->IsPointInCircleXZ(from, monster->GetPosition(), m_param->TanTanLeDis,
                                                       monster->GetColliderRadius()))
            continue;
        inRange.push_back(monster.Get());
        if (monster->curActorState() != AS_DIZZY) notStunned.push_back(monster.Get());
    }
    // Stunned characters are chosen only if nobody else is in range.
    const auto& chosen = notStunned.empty() ? inRange : notStunned;
    if (chosen.empty()) return nullptr;
    return chosen[static_cast<size_t>(engine::Random::OfThread().Range(0, static_cast<int32_t>(chosen.size())))];
}

void TanTanLe::NextAim() {
    // A direct call takes the place of one that still waits, so the two together cost one jump.
    CancelScheduled<&TanTanLe::NextAim>();
    if (m_ended) return;
    // A hitCount of 3 allows three targets: the first one from Init, then two more at counts 2 and
    // 1. At 0 the flight ends. A target that is lost before the hit uses up one as well.
    ActorObj* next = --hitCount >= 1 ? ChooseNextTarget() : nullptr;
    if (!next) return AutoEnd();
    SetAim(&next->GetTransform());
    if (objEfx) objEfx->SetActive(true);
    // The collider reports only new contacts. Switched off and on, it also reports a target that it touches already.
    if (auto* collider = GetComponent<engine::Collider>()) {
        collider->SetEnabled(false);
        collider->SetEnabled(true);
    }
}

}  // namespace QEND
