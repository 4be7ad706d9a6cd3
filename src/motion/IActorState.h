// The state of a character: it stands, runs, strikes, is stunned, or lies dead. Each state is a component of the body,
// and one of them is the present one. ActorObj::RequestChangeState changes it, by the rules in StateRules.cpp; a state
// itself only says what happens in it.
#pragma once

#include "engine/object/Component.h"
#include "motion/StateParameter.h"

namespace QEND {

class ActorObj;

class IActorState : public engine::Component {
public:
    static void Describe(engine::Type<IActorState>& type);

    const ACTOR_STATE m_state;
    engine::Ref<ActorObj> m_actor;  // the character; set from the first OnEnter on
    StateParameter CurParam;        // the request that has led to this state; set before OnEnter

    bool m_isNonControl = false;         // the character is not free to do something else
    bool m_isNonControlProtect = false;  // not even to be hit again
    bool m_isEndure = false;             // it goes through with its attack
    bool m_isDeathEnd = true;            // false while it is dying before the player's eyes

    ACTOR_STATE State() const { return m_state; }
    virtual bool IsNonControl() const { return m_isNonControl; }
    bool IsEndure() const { return m_isEndure; }
    bool IsDeathEnd() const { return m_isDeathEnd; }
    // Gives the character back control, before another state takes it.
    void Reset() { m_isNonControl = m_isEndure = false; }

    // --- For the character that it belongs to

    void OnEnter(ActorObj* actor);
    // Called in each frame while this is the character's present state and it lives. BehitState's is called in all
    // other states, too.
    virtual void FrameUpdate() {}
    // Ends the state, and cancels everything that it has scheduled. `next` is what follows. Does nothing if the state
    // was left already.
    void OnExit(const StateParameter& next);
    // Returns whether `next` may follow now.
    bool CanChangeState(const StateParameter& next) const;
    // Called when `next` was asked for and may not follow.
    virtual void OnNextRefused(const StateParameter& next) { (void)next; }
    // Returns whether the character may walk although the state stays.
    virtual bool CanMove() const { return false; }
    virtual bool CanShowSelf() const { return true; }

    // Resets the state, as the body goes back to its pool.
    void OnDisabled() override;

    // Returns whether the state has been entered and not left. That is true of the character's present state, and also
    // of the hit that shows on a stunned character.
    bool IsEntered() const { return m_isEntered; }

protected:
    explicit IActorState(ACTOR_STATE state = {}) : m_state(state) {}

    // OnEnter and OnExit call these; m_actor is set then.
    virtual void Enter() {}
    virtual void Exit(const StateParameter& next) { (void)next; }

private:
    bool m_isEntered = false;
};

}  // namespace QEND
