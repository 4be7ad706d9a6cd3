// What a character is doing: it stands, runs, strikes, is stunned, lies dead. Each state is a component of its body,
// and one of them is the present one. ActorObj::RequestChangeState leads from one to the next, by the rules in
// StateRules.cpp; a state itself only says what happens in it.
#pragma once

#include "engine/object/Component.h"
#include "motion/StateParameter.h"

namespace QEND {

class ActorObj;

class IActorState : public engine::Component {
public:
    static void Describe(engine::Type<IActorState>& type);

    const ACTOR_STATE m_state;      // which one this is
    engine::Ref<ActorObj> m_actor;  // whose, from the first entry on
    StateParameter CurParam;        // what was asked for; set before OnEnter

    bool m_isNonControl = false;         // the character is not free to do something else
    bool m_isNonControlProtect = false;  // not even to be hit again
    bool m_isEndure = false;             // it goes through with its attack
    bool m_isDeathEnd = true;            // false while it is dying before the player's eyes

    ACTOR_STATE State() const { return m_state; }
    virtual bool IsNonControl() const { return m_isNonControl; }
    bool IsEndure() const { return m_isEndure; }
    bool IsDeathEnd() const { return m_isDeathEnd; }
    // Gives back control, before something else takes it.
    void Reset() { m_isNonControl = m_isEndure = false; }

    // --- For the character that it belongs to

    void OnEnter(ActorObj* actor);
    // Once a frame while it is the present state.
    virtual void FrameUpdate() {}
    // `next` is what follows. All that was scheduled here ends with it. Nothing happens a second time.
    void OnExit(const StateParameter& next);
    // Whether `next` may follow now.
    bool CanChangeState(const StateParameter& next) const;
    // `next` was asked for, and may not follow.
    virtual void OnRefused(const StateParameter& next) { (void)next; }
    // Whether the character may walk although the state stays.
    virtual bool CanMove() const { return false; }
    virtual bool CanShowSelf() const { return true; }

    // A body that goes back to its pool takes nothing along.
    void OnDisabled() override;

    // Whether it has been entered and not left. That is the character's present state, and also the hit that shows on
    // somebody who is stunned.
    bool IsPresent() const { return m_isPresent; }

protected:
    explicit IActorState(ACTOR_STATE state = {}) : m_state(state) {}

    // m_actor is set.
    virtual void Enter() {}
    virtual void Exit(const StateParameter& next) { (void)next; }

private:
    bool m_isPresent = false;
};

}  // namespace QEND
