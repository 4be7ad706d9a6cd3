// A projectile of a skill. It flies straight, in an arc or after a target, hits enemies of the caster, and may take
// monsters along. TanTanLe flies from one enemy to the next, and hits only the one that it flies at.
#pragma once

#include "actor/ActorType.h"
#include "core/EventMgr.h"
#include "engine/scene/Template.h"

namespace QEND {

class ActorObj;
class DamageParam;
class EfxAttachActionPool;
class SkillBase;

struct BulletParam : engine::Record {
    static void Describe(engine::Type<BulletParam>& type);

    float flySpeed = 0;  // tens of units a second
    float flyTime = 0;
    engine::Ref<engine::Transform> aimTransform;  // the target that it flies after
    float distance = 0;
    std::vector<ActorType> damageActorTypeList;
    engine::Ref<engine::SceneObject> castObj;
    int32_t skillID = 0;
    bool bThroughFlag = false;  // it flies on after a hit
    engine::Vec3 targetpos;     // (0, 0, 0): none
    float projectile = 0;       // how high its arc is, in degrees at the beginning
    engine::Ref<SkillBase> m_skillBase;
    uint32_t castNumber = 0;  // SkillBase::CastNumber() when it was sent off; m_skillBase serves other casts later
    int32_t TanTanLeCount = 0;
    float TanTanLeDis = 0;
    float dizzyTime = 0;
    bool bTakeAwayTarget = false;
    bool disappearWhenTouchWall = true;
    bool bCanNotMoveWhenTakenAway = false;
    bool bTraceTarget = false;
    bool bAttachToSkill = false;
    bool bAttackMoreThanOnce = false;
    bool bEndTheSkillWhenDisappear = false;
};

class Bullet : public engine::Component {
public:
    static void Describe(engine::Type<Bullet>& type);

    engine::Ptr<engine::Template> m_efxPrefab;  // its visual; null: the effect in the skill's row
    float projectileAngle = 45;                 // degrees; the steepest angle at which it flies
    bool m_ended = false;
    bool m_stopsAtGround = false;  // the ground stops it from now on

    virtual void Init(const engine::Ptr<BulletParam>& param);
    void StartRunning() { m_stopsAtGround = true; }
    bool IsAimActorType(ActorType aimActorType) const;

    // Ends the projectile. With a transform, the effect that the skill leaves behind appears there.
    void AutoEnd();
    void AutoEnd(engine::Transform* tTransform);

    // Takes a monster along that was hit: it moves with the projectile until that ends.
    void SetTakeAwayTarget(const engine::Ptr<DamageParam>& damageParam, bool bIsMonster);
    void TakeAwayTargets(const engine::Vec3& translation);
    void DisableTakeWayEffect();
    void SetActiveMeshRender(bool shown);
    void DestoryEfx();

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override { DisableTakeWayEffect(); }
    void OnTriggerEnter(engine::Collider& other) override;

protected:
    ActorObj* Caster() const;
    // Returns the skill object that has sent the projectile off; null once that cast is over.
    SkillBase* Skill() const;
    void ProcessAutoEnd();
    void SetAim(engine::Transform* target);
    // Removes a projectile that has no parameters, or a TanTanLe without a target.
    void DestroySelf();
    void Damage(ActorObj& target);

    engine::Ptr<BulletParam> m_param;
    engine::Ref<engine::Transform> m_aimTransform;
    engine::Ref<engine::SceneObject> objEfx;
    float distanceToTarget = 0;

private:
    void Fly(float seconds);
    void TurnAlongArc(const engine::Vec3& destination, float distanceLeft);
    bool HasTouched(const engine::Collider& other) const;
    // Records a hit on this target. Returns false if this projectile, or another one of the same cast, has hit it
    // already, unless the projectile may hit more than once.
    bool TryRecordHit(ActorObj& target);
    ActorObj* FindCarriedActor(int32_t entityID, const engine::Ref<engine::SceneObject>& body) const;

    // Passed over when physics reports them at the end of the frame.
    std::vector<engine::Ref<engine::Collider>> m_touchedColliders;
    std::vector<engine::Ref<ActorObj>> m_hitTargets;
    std::map<int32_t, engine::Ref<engine::SceneObject>> m_TakeAwayGameObjectMap;  // by entity id
    engine::Ref<EfxAttachActionPool> m_RemainEfx;
};

class TanTanLe : public Bullet {
public:
    static void Describe(engine::Type<TanTanLe>& type);

    int32_t hitCount = 0;  // hits that are left

    void Init(const engine::Ptr<BulletParam>& param) override;
    void NextAim();
    void EventFunction(GameEvent ge, EventParameter* parameter);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    ActorObj* FindCurrentTarget() const;
    ActorObj* ChooseNextTarget() const;
};

}  // namespace QEND
