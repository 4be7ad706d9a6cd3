// Calls helpers into the world for a skill, and ends them in time.
#pragma once

namespace QEND {

class ActorObj;

class SummonCell {
public:
    // One frame of those whom a character has called.
    // Some go with who called them.
    static void OnSummonKillAll(ActorObj* actor) { (void)actor; }
    static void OnSummonUpdate(ActorObj* actor) { (void)actor; }
};

}  // namespace QEND
