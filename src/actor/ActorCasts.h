// The casts of a character, and their targets.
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

    int32_t CurrentSkillID = 0;      // 0: none
    std::vector<int64_t> Targets;    // those whom the present cast is meant for, by server id
    float NextClipStartSeconds = 0;  // seconds; where the clip of the next cast begins
    engine::Ref<engine::SceneObject> Warning;
    bool RunsToAttack = false;
    int32_t SkillAfterRun = 0;  // the id of the skill for which it runs to its target

    // Casts a skill that the player has asked for, and breaks off the present one for skills that interrupt. If his
    // target is too far away, he runs there first; without a target he casts where he stands. Characters other than the
    // main player cast at once.
    void CastOrRunToTarget(int32_t skillID);
    // Casts a skill, and reports it to the server.
    void Cast(int32_t skillID);
    // Chooses `Targets` anew, for the skill that `Cast` has begun last.
    void RefreshTargets();
    // Carries out a cast that the server has announced. `aimX` and `aimY` are in thousandths of a unit.
    void CastFromServer(int32_t skillID, int64_t casterID, int64_t targetID, double aimX, double aimY);
    // Handles the server's message that a cast has ended. Ignores it for the main player, for an earlier cast and for
    // another skill.
    void HandleCastEnd(int32_t skillID);
    void CastLocally(int32_t skillID);
    // Runs towards the target. Returns false once it is within `distance` and a tenth more.
    bool RunIfOutOfRange(float distance, ActorObj& target);
    // Break off the present cast, whichever skill it is; one that can't be broken off goes on (SkillBase::canBeBroke).
    // The second one also ends the effects of its action, as a hit would; the character doesn't stagger.
    void BreakCurrentCast(int32_t);
    void BreakCurrentCastByHit(int32_t);
    // Ends the present state, whichever it is, and lets the character stand. Ignores the skill's id.
    void EndStateAndStand(int32_t);
    void ShowSkillScope(int32_t skillID);
    void HideSkillScope(int32_t);

    ConfigRow CurrentSkillRow() const;
    // Returns whether the skill has cooled down and may be cast now. In the middle of a blow only a magic key's skill
    // may, and a disarmed character has no normal attacks.
    bool IsSkillReady(int32_t skillID) const;
    // Returns whether this skill may be cast at the target: an attack only at the living whom the character may attack,
    // a helping skill at anybody.
    bool IsValidTarget(int32_t skillID, ActorObj& target) const;
    // Returns whether the present attack clip has played for `seconds`, so that another skill may follow out of it.
    bool HasAttackClipPlayedFor(float seconds) const;
    float ReachOf(int32_t skillID, ActorObj* target) const;
    // Moves `step` on to the next normal attack and returns the skill for it; 0 if the character has no normal attacks.
    int32_t NextNormalAttack(int32_t& step) const;
    // Sets the number of steps of the normal attack to 1 if neither the template nor a script has set it.
    void SetOneAttackStepIfUnset();

    // Resets everything for the next character with this body.
    void Reset();

private:
    // Only scripts call these functions.
    ConfigRow FindSkillRow(int32_t skillID) const;
    bool AlwaysTrue(int32_t) const { return true; }
    void RepeatCurrentCast();
    int32_t RandomNormalAttack() const;
    static int32_t NormalAttackSkillID(int32_t step);

    // Returns whether it could cast this skill if it broke off what it casts now: the skill has cooled down, and no
    // limit or disarming forbids it.
    bool CanCastAfterBreak(int32_t skillID) const;
    // Returns the skill that is cast instead because the target is far away; -1 if there is none, or if it can't be
    // cast now. After such a change, the main player's next one has to wait.
    int32_t TryLongRangeReplacement(int32_t skillID);
    // Returns the request for an attack with this skill. After certain other skills, the table turns it into a third
    // one.
    StateParameter MakeAttackRequest(int32_t skillID) const;
    // Asks the server to cast the skill of a magic key, and starts its cooldown. The owner's own cast goes on and keeps
    // its targets.
    void CastMagicKeySkill(int32_t skillID);
    // Called for each cast of a magic key's skill: starts its cooldown, and raises GE_UseMagicKeySkill.
    void HandleMagicKeyUse(int32_t skillID, const ConfigRow& skill);
    // Writes into `targets` the selected target, if the skill reaches it, and the nearest monsters in the skill's area,
    // up to its number.
    void FindTargetAndNearMonsters(const ConfigRow& skill, std::vector<int64_t>& targets) const;
    // Asks the server to cast this skill, and names the targets that it reaches from here. Sends nothing if the server
    // need not know of the cast (FindAim).
    void FindTargetsAndSendCast(int32_t skillID, const ConfigRow& skill, std::vector<int64_t>& targets);

    ActorObj* m_actor;
    ConfigRow m_lastCastRow;        // the row of the skill that `Cast` has begun last; not of one by CastMagicKeySkill
    double m_lastChangeTime = 0;    // game time; when another skill was last cast because of the distance
    int32_t m_serverCastSkill = 0;  // the skill whose cast the server has announced, and has not ended yet
    double m_ignoreCastEndUntil = 0;  // game time; until then, "cast ended" means the earlier cast of m_serverCastSkill
};

}  // namespace QEND
