/*
 * Orders set a goal, and the step of each frame walks towards it. MovePosition searches a path and
 * keeps its first point in currentDestination and the others in pointList; MoveDirection keeps a
 * single goal a short way ahead of the stick. UpdateImpl first checks whether something else has
 * moved the character or the free ground has changed, has the way found anew if needed, and then
 * lets Walk use up the distance for this frame. For the main player, new goals and stops are also
 * sent to the server in its whole-number units.
 */
#include "motion/MoveController.h"

#include <algorithm>

#include "actor/ActorObj.h"
#include "actor/NpcMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "data/TongJiMgr.h"
#include "motion/SceneDataMgr.h"
#include "motion/ServerPositionConverter.h"
#include "net/Send.h"
#include "net/msg/SceneObject.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr float sameDirectionCosine = 0.9848077f;  // cosine of 10 degrees
constexpr float arrivalDistance = 0.03f;
constexpr float slidingSpeed = 0.2f;
// About 0.03 units, squared to spare the root.
constexpr float maxSquaredDrift = 0.001f;

constexpr auto ToServer = &ServerPositionConverter::ToServer<float>;

}  // namespace

void MoveController::Describe(engine::Type<MoveController>& type) {
    type.Base<IMoveAgent>()
        .ScriptOnlyFields<&MoveController::moveDirection, &MoveController::currentDestination,
                          &MoveController::lastSendMoveTime, &MoveController::isSlide>()
        .Methods<&MoveController::SendMoveTo, &MoveController::SyncMoveToServer, &MoveController::StopTongJiNpcTask>();
}

// --- Orders

bool MoveController::MovePosition(const Vec3& destination) {
    if (!actorObj || !pathFinder) return false;
    isSlide = m_wasDisplaced = false;
    // Stays off if the search below fails; only a path that was found turns it on again.
    actorObj->SetAutoPathFind(false);
    // Kept even if no path is found, so that OnFrame can try again once the ground has changed.
    if (actorObj->ListedAs() == ActorList::NPCs) m_patrolGoal = destination;
    m_groundVersion = SceneDataMgr::Instance().FreeGroundVersion();
    auto path = pathFinder->FindPath(GetTransform().Position(), destination);
    m_noPathFound = path.empty();
    if (path.empty()) {
        log::Info("目标点({0}, {1}, {2})不可达，寻路失败", destination.x, destination.y, destination.z);
        return false;
    }
    // The destination may refer to an element of pointList, as when FindPathAgain passes its last
    // point. It must not be read after this assignment.
    pointList.assign(path.begin() + 1, path.end());
    WalkToNextPoint(path.front());
    ApplyStatus(MoveStatus::Running);
    actorObj->SetAutoPathFind(true);
    return true;
}

// Expects a direction of length 1, since its dot product with moveDirection is compared with a
// cosine. Called repeatedly while the stick is held, it changes the goal only when the direction
// turns by more than 10 degrees, the goal is outdated, or he has nearly reached it.
void MoveController::MoveDirection(const Vec3& direction) {
    if (!actorObj || !pathFinder) return;
    actorObj->SetAutoPathFind(false);
    if (engine::SquaredLength(direction) < 0.001f) return;
    pointList.clear();
    status = MoveStatus::Running;
    Vec3 position = GetTransform().Position();
    float distanceLeft = XZDistance(position, currentDestination);
    // The way walked in one SyncPeriod; the stick's goal lies up to two of these ahead. If it is 1
    // unit, the goal is set 2 units away, renewed when less than 0.5 is left, and taken for an old
    // one beyond 4.
    float step = GetSpeed() * SyncPeriod;
    // He must not arrive while the stick is held, however long the frame is.
    const bool isNearlyThere = distanceLeft < step / 2 || distanceLeft <= GetSpeed() * FrameTime();
    // If his present goal is farther away than the stick ever sets one, it remains from an earlier walk. If something
    // has moved him since the last step, the goal lies in the wrong direction now.
    const bool isOld = distanceLeft > 2 * step + 2 || XZDistanceSqr(position, m_lastStepPosition) > maxSquaredDrift;
    if (isOld || engine::Dot(moveDirection, direction) < sameDirectionCosine) {
        moveDirection = direction;
        currentDestination = FindStickGoal();
        actorObj->FaceTo(currentDestination);
        // Sent only if the last message is at least SyncPeriod old, so that a circling stick does
        // not flood the server. The goal itself changes at once.
        SyncMoveToServer(position, currentDestination);
    } else if (isNearlyThere) {
        Vec3 next = FindStickGoal();
        // The goal cannot move on, for example before a wall, so there is nothing new to tell.
        if (engine::SquaredLength(next - currentDestination) <= 0.001f) return;
        SendMoveTo(position, next);
        currentDestination = next;
    }
}

Vec3 MoveController::FindStickGoal() {
    isSlide = false;
    Vec3 position = GetTransform().Position();
    return pathFinder->LineSegmentDetection(position, position + moveDirection * (GetSpeed() * SyncPeriod * 2),
                                            isSlide);
}

void MoveController::Stop() {
    IMoveAgent::Stop();
    pointList.clear();
    // An empty m_lastSentPose differs from every pose, so after a walk or a turn the place is
    // sent. A second Stop at the same place stays silent.
    if (m_lastSentPose != PoseInServerUnits()) SendPositionIfMainPlayer();
}

// Leaves out the height. In whole server units, a shift too small for the server to see does not
// count as a new pose.
std::array<int32_t, 3> MoveController::PoseInServerUnits() const {
    const Vec3 position = GetTransform().Position();
    return {ToServer(position.x), ToServer(position.z), ToServer(engine::ToRadians(GetTransform().Angles().y))};
}

void MoveController::SendPositionIfMainPlayer() {
    if (!actorObj || !actorObj->IsMainPlayer()) return;
    m_lastSentPose.reset();  // whoever asks for it has reason to doubt that the server knows
    // While he runs, his place goes out as the start of his present way; only one who stands sends
    // a stop.
    if (status == MoveStatus::Running) return SendMoveTo(GetTransform().Position(), currentDestination);
    m_lastSentPose = PoseInServerUnits();
    const auto [x, z, facing] = *m_lastSentPose;
    Send<MsgData_cMoveStop>(x, z, facing);
}

void MoveController::SendLiftRide() {
    const Vec3 at = GetTransform().Position();
    const auto x = ToServer(at.x), z = ToServer(at.z);
    // Sent directly, because SendMoveTo drops a way whose ends are equal.
    Send<MsgData_cMoveTo>(x, z, x, z);
    SendDirection2Server(GetTransform().Rotation());  // such a walk does not say which way he looks
}

void MoveController::OnDisabled() {
    status = MoveStatus::Stopped;
    pointList.clear();
    m_lastSentPose.reset();
    moveDirection = {};
    m_patrolGoal.reset();
}

void MoveController::OnFrame() {
    // An NPC who patrols goes on as soon as nothing holds him, no story leads him and no door is closed before him.
    const bool mayGo = m_patrolGoal && status == MoveStatus::Stopped && (!m_noPathFound || FreeGroundHasChanged());
    if (mayGo && actorObj && actorObj->IsStanding() && !actorObj->m_bAutoMove) MovePosition(*m_patrolGoal);
    IMoveAgent::OnFrame();
}

// --- The walk

std::vector<Vec3> MoveController::GetRestPath() const {
    std::vector<Vec3> path(pointList.begin(), pointList.end());
    if (status == MoveStatus::Running) path.insert(path.begin(), currentDestination);
    return path;
}

float MoveController::GetSpeed() const {
    // People who patrol are in no hurry.
    if (actorObj && actorObj->mActorType == AT_NPC) return 1;
    // Everybody but NPCs walks at the speed of the player's own attributes.
    return PlayerData::Instance().BaseAttr->Speed();
}

void MoveController::FaceTo(engine::SceneObject* target) {
    if (target) FaceTo(target->GetTransform().Position());
}

void MoveController::StopTongJiNpcTask() {
    auto& wanted = TongJiMgr::Instance();
    // The exchange clears the flag, so the panel comes up once for each task, while the event is
    // raised on every call.
    if (std::exchange(wanted.IsOpenNpcTask, false)) CoreEntry::gMainPanelMgr()->ShowPanel("TongJiPanel", true, nullptr);
    CoreEntry::gEventMgr()->TriggerEvent(GE_STOP_TONGJJ_MOVE_POS);
}

void MoveController::WalkToNextPoint(const Vec3& point) {
    currentDestination = point;
    moveDirection = engine::Unit(point - GetTransform().Position());
    actorObj->FaceTo(point);
    SendMoveTo(GetTransform().Position(), point);
}

void MoveController::SendDirection2Server(const engine::Quat& rotation) {
    if (!actorObj || !actorObj->IsMainPlayer()) return;
    m_lastSentPose.reset();
    Send<MsgData_cChangeDir>(engine::ToRadians(engine::ToEuler(rotation).y));
}

void MoveController::SyncMoveToServer(const Vec3& srcPos, const Vec3& destPos) {
    // A way that comes too early is dropped, not kept for later.
    if (GameTime() - lastSendMoveTime >= SyncPeriod) SendMoveTo(srcPos, destPos);
}

void MoveController::SendMoveTo(const Vec3& srcPos, const Vec3& destPos) {
    if (!actorObj || !actorObj->IsMainPlayer()) return;
    const auto x = ToServer(srcPos.x), z = ToServer(srcPos.z), toX = ToServer(destPos.x), toZ = ToServer(destPos.z);
    // The ends are compared in server units, so a very short way is dropped too. The time of the
    // last message then stays as it was, and the next way is not held back by it.
    if (x == toX && z == toZ) return;  // a push against a wall: where he stands he tells next
    lastSendMoveTime = GameTime();
    m_lastSentPose.reset();
    Send<MsgData_cMoveTo>(x, z, toX, toZ);
}

void MoveController::UpdateImpl(float deltaTime) {
    const uint64_t frame = FrameNumber();
    // True only if the last step was made in the frame directly before: 41 then 42 counts, 30 then
    // 42 does not. After a pause, a change of place is not taken for a push.
    const bool goesOn = std::exchange(m_lastStepFrame, frame) + 1 == frame;
    if (goesOn && XZDistanceSqr(GetTransform().Position(), m_lastStepPosition) > maxSquaredDrift) {
        m_wasDisplaced = true;  // while he is thrown he does not run
    } else {
        // The first frame in which nothing has pushed him any more: the flag is cleared and the
        // way is found from where he has ended up.
        if (std::exchange(m_wasDisplaced, false) || (actorObj->AutoPathFind() && FreeGroundHasChanged()))
            FindPathAgain();
        // Checked only now, because FindPathAgain may have stopped him.
        if (status == MoveStatus::Running) Walk(GetSpeed() * (isSlide ? slidingSpeed : 1) * deltaTime);
    }
    // Taken after his own step, so that only foreign movement shows up as a difference in the next
    // frame.
    m_lastStepPosition = GetTransform().Position();
}

bool MoveController::FreeGroundHasChanged() const {
    return m_groundVersion != SceneDataMgr::Instance().FreeGroundVersion();
}

// On a path, the last waiting point is the place he was sent to, or the present destination if no
// points wait. If no way leads there any more, he stops. Without a path, only the stick's goal is
// set anew from his present place.
void MoveController::FindPathAgain() {
    // Walls may lie between here and the next point.
    if (!actorObj->AutoPathFind())
        currentDestination = FindStickGoal();
    else if (!MovePosition(pointList.empty() ? currentDestination : pointList.back()))
        Stop();
}

// Spends the whole distance, across corners if need be. With a step of 1 and 0.4 left to the
// corner, he is put on the corner and walks the other 0.6 towards the next point. Each round takes
// one point from the list, so the loop ends.
void MoveController::Walk(float distance) {
    while (true) {
        Vec3 position = GetTransform().Position();
        float distanceLeft = XZDistance(position, currentDestination);
        // The second condition also keeps the division from a distance of zero.
        if (distanceLeft >= distance && distanceLeft > arrivalDistance)
            return PlaceOnGround(engine::Lerp(position, currentDestination, distance / distanceLeft));
        PlaceOnGround(currentDestination);
        if (pointList.empty()) return HandleArrival();
        // The rest of the step leads towards the next point.
        distance = std::max(distance - distanceLeft, 0.0f);
        Vec3 next = pointList.front();
        pointList.pop_front();
        WalkToNextPoint(next);
    }
}

void MoveController::HandleArrival() {
    Stop();
    // Stop keeps the patrol goal; without this, OnFrame would send him there again.
    m_patrolGoal.reset();
    if (actorObj->mActorType == AT_NPC)
        NpcMgr::Instance().SetAutoMovePos(actorObj->ConfigID, actorObj->ServerID, false);
}

}  // namespace QEND
