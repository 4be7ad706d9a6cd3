// Walks an object to a place without the server: people in cutscenes, and monsters that a script sends. A character
// with such a mover uses it instead of its IMoveAgent while ActorObj::m_bAutoMove is set.
#pragma once

#include "core/GameEvent.h"
#include "engine/navigation/NavigationAgent.h"

namespace QEND {

class IMove : public engine::Component {
public:
    static void Describe(engine::Type<IMove>& type);

    engine::Vec3 m_curTouchDir;
    engine::Ref<engine::NavigationAgent> m_agent;  // may be missing

    virtual void Init() {}
    virtual bool CanArrived(const engine::Vec3& pos) { return (void)pos, false; }
    virtual void SetAgentEnable(bool bAgent);
    virtual void SetMoveSpeed(float fSpeed) { (void)fSpeed; }
    virtual void MovePos(const engine::Vec3& pos) { (void)pos; }
    virtual void MoveDir(const engine::Vec3& dir) { (void)dir; }
    virtual void Stop(bool isSendEvent) { (void)isSendEvent; }
    virtual bool IsMoveDir() const { return false; }
    virtual void LookAtDir() {}
    virtual void SetSpeed(float speed) { (void)speed; }
    virtual float GetSpeed() const { return 0; }
    virtual void RotateToDir(const engine::Vec3& dir) { (void)dir; }
    virtual engine::NavigationAgent* GetNavMeshAgent() const { return m_agent.Get(); }
    virtual void SetPaused(bool bPaused) { m_bPaused = bPaused; }

protected:
    // Uses the navigation agent of the object, which gets one if it has none.
    void SetUpAgent(float speed, float acceleration);
    // Raises an event about this object.
    void RaiseMoveEvent(GameEvent event) const;

    bool m_bPaused = false;
};

}  // namespace QEND
