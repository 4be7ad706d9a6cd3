// What a character casts, and at whom.
#pragma once

#include <vector>

#include "config/ConfigTables.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
struct StateParameter;

class ActorCasts {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorCasts(ActorObj& actor);

    int32_t Skill = 0;             // the present one
    std::vector<int64_t> Targets;  // whom it meets, by server id
    float ClipStart = 0;           // seconds: where the clip of the next one begins
    engine::Ref<engine::SceneObject> Warning;
    bool RunsToAttack = false;
    int32_t RunsFor = 0;  // the skill

    // What the player wants: runs to the target first if need be.
    void Want(int32_t skillID);
    // Casts, and tells the server.
    void Cast(int32_t skillID);
    // Chooses `Targets` anew, for the skill that the server was asked for last.
    void ChooseTargets();
    // Casts what the server has seen. The place is in thousandths of a unit.
    void Follow(int32_t skillID, int64_t caster, int64_t target, double x, double y);
    // The server has ended a cast of it. False for one that has been followed by another since.
    bool IsEndOf(int32_t skillID);
    void CastAnyway(int32_t skillID);
    // False once it is near enough.
    bool RunTo(float distance, ActorObj& target);
    void BreakByCast(int32_t skillID);
    void BreakByHit(int32_t skillID);
    void End(int32_t skillID);
    void ShowScope(int32_t skillID);
    void HideScope(int32_t skillID);

    ConfigRow Row() const;
    bool CanCast(int32_t skillID) const;
    // A blow is for the living whom it may attack, what helps is for anybody.
    bool IsMeantFor(int32_t skillID, ActorObj& target) const;
    // Whether the present clip has come so far that another skill may follow out of it.
    bool CanCompose(float changeTime) const;
    float ReachOf(int32_t skillID, ActorObj* target) const;
    // The skill of the next step, to which `step` is set; 0 for somebody without normal attacks.
    int32_t NextNormalAttack(int32_t& step) const;
    // Somebody whose number of steps nobody has told has one.
    void CheckNormalAttacks();

    // Nothing is left for the next one with this body.
    void Reset();

private:
    // For scripts.
    ConfigRow RowOf(int32_t skillID) const;
    bool HasLearnt(int32_t) const { return true; }
    void CastAgain();
    int32_t AnyNormalAttack() const;
    static int32_t NormalAttack(int32_t step);

    // Whether nothing but its own blow keeps it from that one.
    bool IsFreeFor(int32_t skillID) const;
    // What is cast instead because the target is far away, or -1 when nothing else is ready.
    int32_t ChangedFor(int32_t skillID);
    // An attack with it. After some skills the tables have it become another one.
    StateParameter AttackWith(int32_t skillID) const;
    // A magic key strikes, while its owner's own blow goes on and keeps its targets.
    void StrikeBeside(int32_t keySkill);
    void CoolKeyDown(int32_t skillID, const ConfigRow& skill);
    void FindTargets(const ConfigRow& skill, std::vector<int64_t>& targets) const;
    // Asks the server for it, with those whom it meets from here.
    void Tell(int32_t skillID, const ConfigRow& skill, std::vector<int64_t>& targets);

    ActorObj* m_actor;
    ConfigRow m_asked;          // what the server was asked for last
    double m_changed = 0;       // when another skill was cast for the distance
    int32_t m_told = 0;         // the skill whose beginning the server has told, and not yet its end
    double m_earlierEndBy = 0;  // until then, an end of that skill may be that of the cast before
};

}  // namespace QEND
