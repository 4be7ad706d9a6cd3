// Everything that keeps a character from acting freely for a while. Stuns, fear, limits and other shapes are states of
// the character (motion/ControlStates.h); charms, disarmings and protection lie on it whatever it does.
#pragma once

#include <vector>

#include "engine/type/Type.h"

namespace QEND {

class ActorObj;
struct CharmParam;
struct DisarmParam;
struct DizzyParam;
struct FearParam;
class HoldingState;
struct LimitParam;
struct SheepParam;
struct StateParameter;
struct TimerStateParam;
enum ACTOR_STATE : int32_t;

// The holds that several buffs and skills can put on a character at once. Each kind lasts until the last of them has
// ended.
enum class HoldKind : uint8_t { Charm, Disarm, DamageProtection };

class ActorHolds {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorHolds(ActorObj& actor);
    ~ActorHolds();

    // The states in ControlStates.h read from these how long they last, and of which kind they are.
    engine::Ptr<DizzyParam> Stun;
    engine::Ptr<FearParam> Fear;
    engine::Ptr<LimitParam> Limit;
    engine::Ptr<SheepParam> Sheep;

    bool IsCharmed = false;
    int32_t TeamBeforeCharm = 0;
    bool IsDisarmed = false;
    bool IsProtectedFromDamage = false;  // nothing hurts it

    void EnterStun(const engine::Ptr<DizzyParam>& param);
    // A parameter without time begins and ends nothing.
    void EnterFear(const engine::Ptr<FearParam>& param);
    // A parameter that is null or has no time ends all limits, as ClearLimits does.
    void EnterLimit(const engine::Ptr<LimitParam>& param);
    // Ends all limits but those of AddLimit.
    void ClearLimits();
    void EnterSheep(const engine::Ptr<SheepParam>& param);
    void SetTimerParam(const StateParameter& state, const engine::Ptr<TimerStateParam>& param);
    // Begins the time of the present state anew, if it is this one.
    void RestartHoldIfCurrent(ACTOR_STATE state);
    // Returns the state that holds the character now, or the one that will hold it after the present one; null if it is
    // free.
    HoldingState* FindCurrentOrNextHold() const;
    // Called when one of these states has ended: enters the next one that still lasts, or lets the character stand.
    void EnterNextHoldOrStand();

    // Charms the character: it may change sides, depending on who has hit it last.
    void Charm(const engine::Ptr<CharmParam>& param);
    void EndCharm();
    // Forbids normal attacks.
    void Disarm(const engine::Ptr<DisarmParam>& param);
    void EndDisarm();
    void ProtectFromDamage(float seconds);  // "RecoverHealth" in scripts, though it heals nobody
    // Protects the character on behalf of `source`, which may end it earlier by ReleaseHold.
    void ProtectFromDamage(float seconds, const engine::Ptr<engine::Record>& source);
    void EndDamageProtection();
    // Ends the hold of this kind that `source` has asked for. The character stays held until all others who have asked
    // for one have let go, too, or have run out of time.
    void ReleaseHold(HoldKind kind, const engine::Ptr<engine::Record>& source);

    // Adds a limit that applies in every state, until RemoveLimit is called with it.
    void AddLimit(const engine::Ptr<LimitParam>& limit);
    void RemoveLimit(const engine::Ptr<LimitParam>& limit);
    const std::vector<engine::Ptr<LimitParam>>& AddedLimits() const { return m_limits; }
    // Forbids all skills but the normal attacks, until RemoveLimit gets the limit that this returns.
    engine::Ptr<LimitParam> ForbidSkills();
    // Returns whether all limits on the character allow this.
    bool IsAllowed(const StateParameter& param) const;

    // Resets everything for the next character with this body.
    void Reset();

private:
    struct TimedHold {
        HoldKind kind;
        engine::Ptr<engine::Record> source;  // null for a hold that only ends by its time
        double endTime;
    };

    void StartHold(ACTOR_STATE state, const engine::Ptr<TimerStateParam>& param, double minSeconds);
    // Only keeps the time: callers set the flag, such as IsCharmed. Replaces an earlier hold by the same source.
    void ScheduleHoldEnd(HoldKind kind, double seconds, const engine::Ptr<engine::Record>& source);
    void CancelHoldEnds(HoldKind kind);

    ActorObj* m_actor;
    std::vector<TimedHold> m_timedHolds;
    std::vector<engine::Ptr<LimitParam>> m_limits;
    // further limits beside `Limit`, and until when (game time)
    std::vector<std::pair<engine::Ptr<LimitParam>, double>> m_timedLimits;
};

}  // namespace QEND
