// What has a character in its power for a while. Stuns, fear, limits and other shapes are states of the character
// (motion/ControlStates.h); charms, disarmings and protection lie on it whatever it does.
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

// What is done to a character by several who may not know of each other.
enum class HoldKind : uint8_t { Charm, Disarm, Protection };

class ActorHolds {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorHolds(ActorObj& actor);
    ~ActorHolds();

    // What the states go by.
    engine::Ptr<DizzyParam> Stun;
    engine::Ptr<FearParam> Fear;
    engine::Ptr<LimitParam> Limit;
    engine::Ptr<SheepParam> Sheep;

    bool IsCharmed = false;
    int32_t OwnTeam = 0;  // its side before it was charmed
    bool IsDisarmed = false;
    bool IsProtected = false;  // nothing hurts it

    void EnterStun(const engine::Ptr<DizzyParam>& param);
    void EnterFear(const engine::Ptr<FearParam>& param);
    void EnterLimit(const engine::Ptr<LimitParam>& param);  // none, or an empty one, ends all that are left
    void EnterSheep(const engine::Ptr<SheepParam>& param);
    void SetParam(const StateParameter& state, const engine::Ptr<TimerStateParam>& param);
    // The time of the present state begins anew, if it is this one.
    void Restart(ACTOR_STATE state);
    // Which of these states has it in its power, or will have once it is free of the present one; none when it is free.
    HoldingState* HeldBy() const;
    // One of them has ended. Another one goes on, or the character is free.
    void GoOn();

    // On the side of who hit it last.
    void Charm(const engine::Ptr<CharmParam>& param);
    void EndCharm();
    // Without normal attacks.
    void Disarm(const engine::Ptr<DisarmParam>& param);
    void EndDisarm();
    void Protect(float seconds);  // "RecoverHealth" in scripts, though it heals nobody
    void EndProtection();
    // Each lasts until the last of those who ask for it lets go, or its time is over.
    void HoldFor(HoldKind how, double seconds, const engine::Ptr<engine::Record>& who);
    void LetGo(HoldKind how, const engine::Ptr<engine::Record>& who);

    // Further limits, whatever its state. Whoever adds one takes it away again.
    void AddLimit(const engine::Ptr<LimitParam>& limit);
    void RemoveLimit(const engine::Ptr<LimitParam>& limit);
    const std::vector<engine::Ptr<LimitParam>>& FurtherLimits() const { return m_limits; }
    // Nothing but normal attacks until the tag is given back.
    engine::Ptr<LimitParam> ForbidSkills();
    // Whether all the limits that lie on it allow this.
    bool Allow(const StateParameter& param) const;

    // Nothing is left for the next one with this body.
    void Reset();

private:
    struct Holder {
        HoldKind how;
        engine::Ptr<engine::Record> who;  // none where nobody lets go before the time is over
        double until;
    };

    void Overpower(ACTOR_STATE state, const engine::Ptr<TimerStateParam>& param, double seconds);
    void EndOf(HoldKind how);

    ActorObj* m_actor;
    std::vector<Holder> m_holders;
    std::vector<engine::Ptr<LimitParam>> m_limits;
    std::vector<std::pair<engine::Ptr<LimitParam>, double>> m_beside;  // besides Limit, and until when
};

}  // namespace QEND
