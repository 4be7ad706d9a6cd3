// The movement of a character, and what forbids it.
#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "data/RideData.h"
#include "motion/ActorState.h"
#include "motion/IActorState.h"
#include "motion/IMove.h"
#include "motion/IMoveAgent.h"
#include "motion/MoveController.h"
#include "motion/MulScenesPathFinder.h"

namespace QEND {

// TurnAround takes an angle or a direction. The casts pick one overload each, and both are
// registered under the same name.
void ActorObj::DescribeMoves(engine::Type<ActorObj>& type) {
    type.Methods<&ActorObj::MoveToPos, &ActorObj::MoveToDir, &ActorObj::ProcessMoveDirWhenCannotMove,
                 &ActorObj::StopMove, &ActorObj::CanMove, &ActorObj::CanArrived, &ActorObj::GetRestPathPos,
                 &ActorObj::SetServerPosition, &ActorObj::GetSpeed, &ActorObj::SetMoveSpeed, &ActorObj::FaceTo>()
        .Method("TurnAround", static_cast<void (ActorObj::*)(float)>(&ActorObj::TurnAround))
        .Method("TurnAround", static_cast<void (ActorObj::*)(const engine::Vec3&)>(&ActorObj::TurnAround))
        .Property<&ActorObj::AutoPathFind, &ActorObj::SetAutoPathFind>()
        .Methods<&ActorObj::ReqRideHorse>()
        .Properties<&ActorObj::IsInFly>()
        .Methods<&ActorObj::ReqirueCanNotBeControlledByInput, &ActorObj::ReleaseCanNotBeControlledByInput,
                 &ActorObj::ReqirueCanNotBeControlledByInputFromNormalAttack,
                 &ActorObj::ReleaseCanNotBeControlledByInputFromNormalAttack, &ActorObj::SetBehaviorPause,
                 &ActorObj::GetBehaviorDeltaTime, &ActorObj::GetBehaviorDeltaFrames>();
}

bool ActorObj::MoveToPos(const engine::Vec3& pos, bool bChangeState) {
    if (IsDeath() || !m_move) return false;
    // The caller keeps the present state, so nothing is done about running or standing, and the
    // result is true whatever the mover answers.
    if (!bChangeState) return m_move->MovePosition(pos), true;
    if (ChangeState(AS_RUN)) {
        if (m_bAutoMove && m_AutoMove) return m_AutoMove->MovePos(pos), true;
    } else if (ProcessMoveDirWhenCannotMove(pos - GetPosition()) || !CanMove()) {
        return false;
    }
    bool moves = m_move->MovePosition(pos);
    // The mover may have stopped already, although the run state was entered above. Without this
    // the character would go on running on the spot.
    StandIfRunEnded();
    return moves;
}

void ActorObj::MoveToDir(const engine::Vec3& dir) {
    // Two separate locks forbid steering, one held by counted requests and one by the normal
    // attack. Both have to be open.
    if (IsDeath() || !CanBeControlledByInput || !CanBeControlledByInputFromNormalAttack || !m_move) return;
    // Stands after the checks, so that input which is refused does not end a walk started by a
    // script.
    EndScriptedWalk();
    if (!ChangeState(AS_RUN)) {
        // Unlike in MoveToPos the result does not matter here: a character that aims turns, and
        // then also moves if its state allows it.
        ProcessMoveDirWhenCannotMove(dir);
        if (!CanMove()) return;
    }
    m_move->MoveDirection(dir);
    StandIfRunEnded();
}

void ActorObj::SendPositionIfMainPlayer() {
    if (auto* controller = GetComponent<MoveController>()) controller->SendPositionIfMainPlayer();
}

void ActorObj::StandIfRunEnded() {
    // Needs m_move, which both callers have checked.
    if (m_move->Status() == MoveStatus::Stopped && IsRunning()) Stand();
}

bool ActorObj::ProcessMoveDirWhenCannotMove(const engine::Vec3& dir) {
    if (curActorState() != AS_AIMING) return false;
    // FaceTo wants a point and not a direction. From (2, 0, 3) the direction (1, 0, 0) gives the
    // point (3, 0, 3), and FaceTo subtracts the position again.
    FaceTo(GetPosition() + dir);
    return true;
}

void ActorObj::StopMove(bool isSendEvent) {
    if (IsDeath() || !m_move) return;
    // While automatic movement is on, it is the one to be stopped, and only there does isSendEvent
    // count.
    if (m_bAutoMove && m_AutoMove)
        m_AutoMove->Stop(isSendEvent);
    else if (m_move->Status() != MoveStatus::Stopped)
        m_move->Stop();
}

bool ActorObj::CanMove() const { return m_IActorState && m_IActorState->CanMove(); }
bool ActorObj::CanArrived(const engine::Vec3& pos) const { return m_move && m_move->IsCanArrived(pos); }

std::vector<engine::Vec3> ActorObj::GetRestPathPos() const {
    return m_move ? m_move->GetRestPath() : std::vector<engine::Vec3>();
}

void ActorObj::SetServerPosition(const engine::Vec2& pos) {
    if (m_move) m_move->SetServerPosition(pos);
}

void ActorObj::SetMoveSpeed(float fSpeed) {
    if (m_bAutoMove && m_AutoMove) m_AutoMove->SetMoveSpeed(fSpeed);
}

void ActorObj::FaceTo(const engine::Vec3& facePos) {
    if (IsDeath() || curActorState() == AS_DIZZY || IsInEndure()) return;
    engine::Vec3 direction = facePos - GetPosition();
    // Height is ignored so that the character stays upright. A point straight above or below then
    // leaves a zero vector, which has no direction and is skipped.
    direction.y = 0;
    if (direction != engine::Vec3()) (UpperPart ? *UpperPart : GetTransform()).SetForwardAxis(direction);
}

void ActorObj::TurnAround(float angle) { GetTransform().Rotate({0, angle, 0}); }
void ActorObj::TurnAround(const engine::Vec3& dir) { GetTransform().SetForwardAxis(dir); }

void ActorObj::SetAutoPathFind(bool underWay) {
    // Set before the event, so that listeners who ask already get the new value.
    m_AutoPathFind = underWay;
    if (IsMainPlayer()) CoreEntry::gEventMgr()->TriggerEvent(GE_AUTO_PATH_FIND_STATE);
}

void ActorObj::ReqRideHorse() {
    const auto& pathFinder = MulScenesPathFinder::Instance();
    RideData& rides = RideData::Instance();
    if (!m_AutoPathFind || !rides.CheckMountDistance(pathFinder.TargetMapID(), pathFinder.TargetPosition())) return;
    // During a fight no request goes out; the wish is kept in this flag instead. Outside a fight
    // the flag is cleared and the request is sent at once.
    m_RideOnOutFight = m_IsInFight;
    if (!m_IsInFight) rides.SendChangeRideStateRequest(1);
}

// --- Who may steer it

void ActorObj::ReqirueCanNotBeControlledByInput() { CanBeControlledByInput = ++CanNotBeControlledByInputCounter <= 0; }

void ActorObj::ReleaseCanNotBeControlledByInput() {
    // Never falls below 0. From -1 the next request would only reach 0, and the input would stay
    // open in spite of it.
    CanNotBeControlledByInputCounter = std::max(CanNotBeControlledByInputCounter - 1, 0);
    if (CanNotBeControlledByInputCounter == 0) CanBeControlledByInput = true;
}

void ActorObj::ReqirueCanNotBeControlledByInputFromNormalAttack() {
    CanBeControlledByInputFromNormalAttack = false;
    // This lock does not count. It opens by itself through the timer if nobody releases it
    // earlier.
    Reschedule(engine::nameOf<&ActorObj::ReleaseCanNotBeControlledByInputFromNormalAttack>, 1);
}

void ActorObj::ReleaseCanNotBeControlledByInputFromNormalAttack() {
    // A timer still waiting would otherwise open a lock that a later attack has set.
    CancelScheduled<&ActorObj::ReleaseCanNotBeControlledByInputFromNormalAttack>();
    CanBeControlledByInputFromNormalAttack = true;
}

void ActorObj::SetBehaviorPause(bool bPause) {
    m_bPaused = bPause;
    if (m_AutoMove) m_AutoMove->SetPaused(bPause);
}

// While paused no time passes for whoever advances by this value.
float ActorObj::GetBehaviorDeltaTime() const { return m_bPaused ? 0 : FrameTime(); }

}  // namespace QEND
