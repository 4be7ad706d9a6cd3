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
    engine::Ptr<BehitParam> Last;
    engine::Ref<ActorObj> By;
    int32_t Skill = 0;

    // Returns whether this is a boss whose guard isn't broken: nothing carries him off or transforms him.
    bool IsGuarded() const;
    bool IsGuardBroken() const { return m_guardBroken; }

    void Take(const engine::Ptr<BehitParam>& hit);
    // Handles a hit, and raises its events. Returns false if the hit doesn't count, or if the character is dead
    // afterwards.
    bool Damage(int32_t hp, int32_t skillID, bool isMainPlayer, const engine::Ptr<BehitParam>& hit);
    // Raises GE_EVENT_DIE once when the character has no health left.
    void CheckLife();
    void Die(int32_t skillID, ActorObj* killer, const engine::Ptr<BehitParam>& hit,
             const engine::Ptr<EventParameter>& told);

    // Returns the place on the body at which projectiles aim: the spine, if the body has one.
    engine::Vec3 Place();

    // Resets everything for the next character with this body.
    void Reset();

private:
    // Only scripts call these functions.
    void TakeBack(const engine::Ptr<BehitParam>& hit);
    void BreakGuard(bool broken) { m_guardBroken = broken; }
    bool HasNoGuard() const { return !IsGuarded(); }
    void TakeAgain();
    void LoadBlood();
    void Remove() {}  // for scripts: whoever has shown the body takes it away
    void Suicide();

    void Show(int32_t skillID);
    engine::Transform* PlaceOf(int32_t skillID);
    void PlayEffect(const std::string& path, engine::Transform& at);
    void Tell(GameEvent ge, int32_t skillID, ActorObj* attacker);

    ActorObj* m_actor;
    bool m_takes = true;
    bool m_guardBroken = false;
    bool m_toldDying = false;
    engine::Ref<engine::Transform> m_effects, m_spine;  // found once for each body
};

}  // namespace QEND
