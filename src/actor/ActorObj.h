// A character in the world: a player, a monster, somebody to talk to, a pet. It is always in one state (IActorState),
// and an agent walks it; whoever wants something of it asks here.
#pragma once

#include "actor/BaseAttr.h"
#include "actor/Entity.h"
#include "motion/AnimationMgr.h"
#include "motion/StateParameter.h"

namespace QEND {

class IActorState;
class IMoveAgent;

class ActorObj : public Entity {
public:
    static void Describe(engine::Type<ActorObj>& type);

    engine::Ptr<BaseAttr> mBaseAttr;  // from the first Init on
    // The stick moves it only while both are true.
    bool canBeControlledByInput = true;
    bool CanBeControlledByInputFromNormalAttack = true;

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void OnFrame() override;

    bool IsMainPlayer() const { return mActorType == AT_LOCAL_PLAYER; }

    // --- What it does

    ACTOR_STATE curActorState() const;
    // Each state is a component of the body; none for a state that there is not.
    IActorState* GetActorState(ACTOR_STATE state) const;
    // False when the present state does not allow it.
    bool RequestChangeState(const StateParameter& param);
    bool ChangeState(ACTOR_STATE state) { return RequestChangeState(StateParameter(state)); }
    // Only when it is in another one.
    void RequestChangeState(ACTOR_STATE stateID);

    // --- Where it goes

    // By a way around what stands there; false when there is none. Without `bChangeState` it does not begin to run:
    // what it does now takes it there.
    virtual bool MoveToPos(const engine::Vec3& pos, bool bChangeState);
    // Along a unit vector on the ground. Again each frame: it goes on for a moment only.
    void MoveToDir(const engine::Vec3& dir);
    void StopMove(bool isSendEvent);
    void FaceTo(const engine::Vec3& facePos);
    bool CanArrived(const engine::Vec3& pos) const;
    // The points that it still goes through, the destination last.
    std::vector<engine::Vec3> GetRestPathPos() const;
    // Units a second.
    float GetSpeed() const { return mBaseAttr ? mBaseAttr->Speed() : 4; }
    // It is being led along a path. Everybody hears when that is told of the main player.
    bool AutoPathFind() const { return m_AutoPathFind; }
    void SetAutoPathFind(bool value);

    // --- Its clips

    // With a short fade, or at once. Standing does not break off a clip that makes it look alive.
    void PlayAction(const std::string& strAction, bool isCrossFade);
    bool IsPlayingAction(const std::string& strAction) const { return m_AnimationMgr.IsPlayingAction(strAction); }
    // The clip that a column of its model's row names.
    std::string ModelClip(const char* column, const char* otherwise = "") const;

protected:
    engine::Ref<IMoveAgent> m_move;

private:
    // After an order that leads nowhere.
    void StandUnlessMoving();

    engine::Ref<IActorState> m_IActorState;
    AnimationMgr m_AnimationMgr;
    bool m_AutoPathFind = false;
};

}  // namespace QEND
