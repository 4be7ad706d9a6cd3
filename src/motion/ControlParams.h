// The parameters of the states in which a character isn't free (ControlStates.h): their kinds and times. They are
// passed to ActorHolds::EnterLimit and similar functions.
//
// Mind the units: some times are in milliseconds, others in seconds.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

struct StateParameter;

struct TimerStateParam : engine::Record {
    static void Describe(engine::Type<TimerStateParam>& type);

    float keepTime = 0;  // milliseconds; less than 0 = until somebody ends it, 0 = nothing begins
    int32_t iState = 0;  // not 0 while it holds the character

    // Returns the time in seconds; infinity if it lasts until somebody ends it.
    double SecondsOrInfinity() const;
};

struct LimitParam : TimerStateParam {
    static void Describe(engine::Type<LimitParam>& type);

    // The values of `iState`.
    enum Kind : int32_t {
        None = 0,
        Stunned = 1,
        Stopped = 2,
        Rooted = 4,         // no running
        Disarmed = 5,       // no normal attacks
        StunnedByBuff = 6,  // its end also ends the buff
        Silenced = 7,       // nothing but normal attacks
        Floating = 8,
        Flying = 9
    };

    bool bStopActor = false;
    int32_t buffid = 0;  // the row of the buff that ends with a StunnedByBuff

    // Returns whether the character can do nothing of its own accord.
    bool TakesControl() const;
    // Returns whether this limit, taken alone, lets the character do so.
    bool TestCanDo(const StateParameter& param) const;
};

struct FearParam : TimerStateParam {
    static void Describe(engine::Type<FearParam>& type);
};

struct SheepParam : TimerStateParam {
    static void Describe(engine::Type<SheepParam>& type);

    int32_t iResID = 0;
};

struct DizzyParam : engine::Record {
    static void Describe(engine::Type<DizzyParam>& type);

    float keepTime = 0;  // seconds
};

struct CharmParam : engine::Record {
    static void Describe(engine::Type<CharmParam>& type);

    float keepTime = 0;  // seconds
    int32_t iState = 0;
    int32_t nTeamType = 0;
};

struct DisarmParam : engine::Record {
    static void Describe(engine::Type<DisarmParam>& type);

    float keepTime = 0;  // seconds
    int32_t iState = 0;
};

}  // namespace QEND
