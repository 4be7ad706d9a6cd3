// The hits that a character takes, how they show, and its death.
#pragma once

#include <string>

#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class EventParameter;
struct BehitParam;
enum GameEvent : int32_t;

class ActorHits {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorHits(ActorObj& actor);
    ~ActorHits();

    // The last hit: its record, the attacker, and the skill.
    engine::Ptr<BehitParam> LastHit;
    engine::Ref<ActorObj> LastAttacker;
    int32_t LastSkillID = 0;

    // Returns whether this is a boss whose guard isn't broken: he takes damage, but nothing carries him off or
    // transforms him.
    bool IsGuardedBoss() const;
    bool IsGuardBroken() const { return m_guardBroken; }

    void ApplyHit(const engine::Ptr<BehitParam>& behitParam);
    // Raises the events of a hit; the server tells the health. Returns false if the hit doesn't count, or if the
    // character is dead afterwards.
    bool RaiseDamageEvents(int32_t healthLoss, int32_t skillID, const engine::Ptr<BehitParam>& hit);
    // Raises GE_EVENT_DIE once when the character has no health left.
    void RaiseDieEventAtZeroHealth();
    // Raises GE_EVENT_KILL only with a `hit`, which is emptied.
    void Die(int32_t skillID, ActorObj* attacker, const engine::Ptr<BehitParam>& hit,
             const engine::Ptr<EventParameter>& killEvent);

    // Returns the place on the body at which projectiles aim: the spine, if the body has one.
    engine::Vec3 AimPoint();

    // Resets everything for the next character with this body.
    void Reset();

private:
    // Only scripts call these functions.
    bool RaiseDamageEventsForScripts(int32_t healthLoss, int32_t skillID, bool, const engine::Ptr<BehitParam>& hit) {
        return RaiseDamageEvents(healthLoss, skillID, hit);
    }
    void RaiseDamageEventsOf(const engine::Ptr<BehitParam>& hit);
    void SetBossGuardBroken(bool broken) { m_guardBroken = broken; }
    bool IsNotGuardedBoss() const { return !IsGuardedBoss(); }
    void AcceptHitsAgain();
    void PreloadBloodEffects();
    void Remove() {}  // for scripts: whoever has shown the body takes it away
    void Suicide();

    void ShowHitEffects(int32_t skillID);
    // Returns where effects of hits are shown; null until a skill names such a place. The first one that does decides
    // it for this body.
    engine::Transform* FindEffectTransform(int32_t skillID);
    void PlayHitEffect(const std::string& path, engine::Transform& parent);
    void RaiseHitEvent(GameEvent ge, int32_t skillID, ActorObj* attacker);

    ActorObj* m_actor;
    bool m_acceptsHits = true;
    bool m_guardBroken = false;
    bool m_dieEventRaised = false;
    engine::Ref<engine::Transform> m_effectTransform, m_spine;  // found once for each body
};

}  // namespace QEND
