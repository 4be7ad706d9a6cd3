// What hits a character, how that shows, and how it dies.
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

    // The last one: its record, who hit, and with what.
    engine::Ptr<BehitParam> Last;
    engine::Ref<ActorObj> By;
    int32_t Skill = 0;

    // A boss, until his guard is broken: nothing carries him off or changes him.
    bool IsGuarded() const;
    bool IsGuardBroken() const { return m_guardBroken; }

    void Take(const engine::Ptr<BehitParam>& hit);
    // False when the hit did not count, or when it is dead by now.
    bool Damage(int32_t hp, int32_t skillID, bool isMainPlayer, const engine::Ptr<BehitParam>& hit);
    // Everybody hears once that it has nothing left.
    void CheckLife();
    void Die(int32_t skillID, ActorObj* killer, const engine::Ptr<BehitParam>& hit,
             const engine::Ptr<EventParameter>& told);

    // On its body.
    engine::Vec3 Place();

    // Nothing is left for the next one with this body.
    void Reset();

private:
    // For scripts.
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
