// How something else has a character in its power, and for how long: what is asked for with ActorHolds::EnterLimit and
// its like, and what the states in ControlStates.h go by.
//
// Mind the units: some times are in milliseconds and some in seconds, as those who fill them have them.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

struct StateParameter;

struct TimerStateParam : engine::Record {
    static void Describe(engine::Type<TimerStateParam>& type);

    float keepTime = 0;  // milliseconds; less than 0 = until somebody ends it, 0 = nothing begins
    int32_t iState = 0;  // not 0 while it holds the character

    // Infinity when only somebody ends it.
    double Seconds() const;
};

struct LimitParam : TimerStateParam {
    static void Describe(engine::Type<LimitParam>& type);

    // What `iState` says here.
    enum Kind : int32_t {
        None = 0,
        Stunned = 1,
        Stopped = 2,
        Rooted = 4,         // no running
        Disarmed = 5,       // no normal attacks
        StunnedByBuff = 6,  // and the buff goes with it
        Silenced = 7,       // nothing but normal attacks
        Floating = 8,
        Flying = 9
    };

    bool bStopActor = false;
    int32_t buffid = 0;  // the kind of buff that goes with it

    // Whether the character can do nothing of its own accord.
    bool TakesControl() const;
    // Whether this limit alone lets the character do so.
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
