// What a character is doing: it stands, runs, plays its part in a cutscene. Each state is a component of its body, and
// one of them is the present one. ActorObj::RequestChangeState leads from one to the next.
#pragma once

#include "engine/object/Component.h"
#include "motion/StateParameter.h"

namespace QEND {

class ActorObj;

class IActorState : public engine::Component {
public:
    static void Describe(engine::Type<IActorState>& type);

    // Set before each OnEnter.
    ACTOR_STATE m_state = AS_NONE;
    engine::Ref<ActorObj> m_actor;
    StateParameter CurParam;  // what was asked for

    virtual void OnEnter() {}
    // Once a frame while it is the present state.
    virtual void FrameUpdate() {}
    // `next` is what follows.
    virtual void OnExit(const StateParameter& next) { (void)next; }
    virtual bool CanChangeState(const StateParameter& next) const { return (void)next, true; }
    // Whether the character may walk although the state stays.
    virtual bool CanMove() const { return false; }
};

}  // namespace QEND
