/*
 * Moves a floor along three curves and carries the actors who stand on it. OnLateFrame runs one of
 * two states: while inactive, the lift waits for somebody who wants to ride and counts the delay;
 * while active, it moves floor, wall and riders, stops, and may turn back. m_iUp gives the
 * direction in which the curves are read, and m_LastPos the curve values the floor has reached,
 * from which the next movement is taken as a difference. Messages about other players can start
 * the lift, put them on its floor or stop their walk.
 */
#include "scene/Elevator.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "actor/ActorForcedMotion.h"
#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "data/RegisterHandler.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "engine/physics/Physics.h"
#include "motion/MoveController.h"
#include "motion/ServerPositionConverter.h"
#include "net/msg/SceneObject.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

// Stops a rider's own walk, as the floor moves him. His place here counts as the server's: he must not go back to where
// he got on.
void StopRider(ActorObj& rider) {
    rider.StopMove(false);
    rider.SetServerPosition(ServerPositionConverter::ConvertToServerPosition(rider.GetPosition()));
}

}  // namespace

void Elevator::Describe(engine::Type<Elevator>& type) {
    using Self = Elevator;
    type.Base<engine::Component>()
        .Fields<&Self::m_fTime, &Self::m_fRadius, &Self::m_fStartDelayTime, &Self::m_bLoop, &Self::m_fLoopStopTime,
                &Self::m_iUp, &Self::m_ElevatorXCurve, &Self::m_ElevatorYCurve, &Self::m_ElevatorZCurve,
                &Self::m_efxPrefab, &Self::m_SoundPath>()
        .Methods<&Self::Open, &Self::Close>();
}

void Elevator::OnFirstFrame() {
    RegisterHandler<&Elevator::OnOtherPlayerMoves>(GE_OTHER_MOVE_TO, *this);
    RegisterHandler<&Elevator::OnOtherPlayerStops>(GE_OTHER_MOVE_STOP, *this);
    m_floor = FindPart("floor");
    m_firstDirection = m_iUp;
    // m_LastPos has to match where the floor stands, or the first movement would be a jump. A lift
    // that begins in the other direction stands at the end of its curves: with a height curve from
    // 0 to 12 it holds 12 here, and the first ride leads to 0.
    if (m_iUp != 1) m_LastPos = CurveValuesAt(0);
    if (m_efxPrefab && m_efxPrefab->Root()) {
        m_efxObj = engine::Runtime::Current().Copy(m_efxPrefab->Root());
        if (m_floor) m_efxObj->GetTransform().SetPosition(m_floor->Position());
        m_efxObj->SetActive(false);
    }
    if (m_SoundPath.empty()) return;
    auto clip = CoreEntry::gResLoader()->LoadAudioClip(m_SoundPath);
    if (!clip) return log::Error("load clip error! clip={0}", m_SoundPath);
    m_AudioSource = Owner().GetOrAddComponent<engine::AudioSource>();
    m_AudioSource->clip = clip;
}

bool Elevator::Carries(const ActorObj& actor, float maxFloorAboveFeet) const {
    return IsFloorUnder(actor.GetPosition(), maxFloorAboveFeet);
}

// Casts a ray from 10 above the place to 10 below it, and the ground it hits must be the floor
// itself. The hit must also lie lower than the feet plus the given limit: with 0.05, feet at 5
// accept a floor just under 5.05.
bool Elevator::IsFloorUnder(const engine::Vec3& place, float maxFloorAboveFeet) const {
    constexpr float rayStartHeight = 10, rayLength = 20, maxFloorDistance = 20;
    if (!m_floor || engine::Distance(place, m_floor->Position()) > maxFloorDistance) return false;
    const engine::Ray down{place + engine::Vec3{0, rayStartHeight, 0}, {0, -1, 0}};
    const auto hit = engine::Shared<engine::Physics>().Cast(down, rayLength, engine::LayerMask({"ground"}));
    return hit && &hit->collider->Owner() == &m_floor->Owner() && hit->point.y < place.y + maxFloorAboveFeet;
}

// Rebuilds the riders from all actors. Who rides already may have the floor up to stepHeight above
// his feet, while newcomers get the caller's limit, so a small slip during the ride throws nobody
// off. Returns true only if the main player has just been added, which is the moment to announce
// his ride.
bool Elevator::UpdateRidersAndCheckPlayerBoarded(float maxFloorAboveFeet) {
    std::vector<engine::Ref<ActorObj>> riders = CoreEntry::gActorMgr()->GetAllActors();
    std::erase_if(riders, [&](const auto& actor) {
        return !actor || !Carries(*actor, engine::Contains(m_riders, actor) ? stepHeight : maxFloorAboveFeet);
    });
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool wasRiding = engine::Contains(m_riders, player);
    m_riders = std::move(riders);
    return !wasRiding && engine::Contains(m_riders, player);
}

void Elevator::SetPartShown(const char* child, bool shown) {
    if (engine::Transform* part = FindPart(child)) part->Owner().SetActive(shown);
}

void Elevator::Open() {
    m_bActive = true;
    m_fCurrentTime = 0;
    for (const char* part : {"wall", "edoor1", "edoor2", "edoor3"}) SetPartShown(part, true);
    if (m_efxObj) m_efxObj->SetActive(true);
    if (m_AudioSource && CoreEntry::Switches().cfg_bEaxToggle) m_AudioSource->Play();
    if (!m_floor) return;
    for (auto* player : m_floor->Owner().FindAllBelow<engine::ClipPlayer>()) {
        if (&player->GetTransform() != &*m_floor) player->Play();
    }
    // With no riders left from before, the main player counts as new if he stands on the floor,
    // and his ride is announced.
    m_riders.clear();
    const bool hasPlayerBoarded = UpdateRidersAndCheckPlayerBoarded(stepHeight);
    for (const auto& rider : m_riders) {
        engine::Vec3 inwards = m_floor->Position() - rider->GetPosition();
        inwards.y = 0;
        constexpr float edgeMargin = 0.2f;
        const float distance = engine::Length(inwards);
        // Pulls riders in from the rim. With a radius of 2.5, a rider 3 from the centre moves by 3
        // - 2.5 + 0.2 = 0.7 and stands at 2.3.
        if (distance > m_fRadius)
            rider->SetPosition(rider->GetPosition() + inwards * ((distance - m_fRadius + edgeMargin) / distance));
    }
    if (hasPlayerBoarded) SendLiftRide();  // before the floor moves: the others look for him where he stands now
}

void Elevator::StartLift(float lateSeconds) {
    Open();
    // Set after Open, which resets the time to 0.
    m_fCurrentTime = lateSeconds;
}

void Elevator::Close() {
    m_bActive = false;
    if (m_efxObj) m_efxObj->SetActive(false);
    if (m_AudioSource) m_AudioSource->Stop();
    Owner().SetActive(false);
}

void Elevator::OnLateFrame() {
    if (m_bActive)
        UpdateActiveLift();
    else
        UpdateWaitForRiders();
}

bool Elevator::IsNearAtSameHeight(const ActorObj& actor, const engine::Vec3& place, float maxDistance) {
    const engine::Vec3 offset = actor.GetPosition() - place;
    return std::hypot(offset.x, offset.z) < maxDistance && std::abs(offset.y) < 2 * stepHeight;
}

bool Elevator::IsWalkingTowards(const ActorObj& actor, const engine::Vec3& place) {
    const std::vector<engine::Vec3> path = actor.GetRestPathPos();
    // Only the first remaining point of the path is compared, so a detour that begins away from
    // the place doesn't count.
    return !path.empty() && engine::Distance(path.front(), place) < engine::Distance(actor.GetPosition(), place);
}

void Elevator::UpdateWaitForRiders() {
    if (!m_floor) return;
    const auto& players = CoreEntry::gActorMgr()->GetAllPlayerActors();
    auto isAnyPlayer = [&](auto&& matches) {
        return std::ranges::any_of(players, [&](const auto& player) { return player && matches(*player); });
    };
    const engine::Vec3 floorPosition = m_floor->Position();
    // In a lift that leads back, a player who waits at the other end calls it.
    const auto wantsRide = [&](const ActorObj& player) {
        if (!m_bLoop && CoreEntry::gActorMgr()->MainPlayer != &player) return false;
        return Carries(player) || (m_bLoop && IsNearAtSameHeight(player, OtherEndPosition(), m_fRadius));
    };
    if (!isAnyPlayer(wantsRide)) {
        // Nobody wants to ride, so the next one who comes may start the lift. Until this has
        // happened, a lift that stopped with m_bReset false stays, and riders who remain on it
        // aren't carried straight back.
        m_bReset = true;
        m_fCurrentDelayTime = 0;
        return;
    }
    m_fCurrentDelayTime += FrameTime();
    // Waits for players who stand beside the lift or come to it, but no longer than 4 seconds.
    constexpr float besideDistance = 2, approachDistance = 10, maxWaitSeconds = 4;
    const bool isSomebodyComing = isAnyPlayer([&](const ActorObj& player) {
        const float maxDistance =
            IsWalkingTowards(player, floorPosition) ? approachDistance : m_fRadius + besideDistance;
        return IsNearAtSameHeight(player, floorPosition, maxDistance) && !Carries(player);
    });
    // If only other players want to ride, their clients announce the start. This one waits 4 seconds longer, and starts
    // by itself only if nothing has come.
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool startsRideHere = player && wantsRide(*player);
    // With a start delay of 1, the player alone on the lift waits 1 second. It is 5 if somebody is
    // coming or if only others want to ride.
    const float delay = m_fStartDelayTime + (isSomebodyComing || !startsRideHere ? maxWaitSeconds : 0);
    if (!m_bReset || m_fCurrentDelayTime <= delay) return;
    // The delay can drop at once: if the timer stands at 3 when the last comer steps on, 5 becomes
    // 1 and 2 seconds seem overdue. The cap lets the lift skip at most one frame's time.
    StartLift(std::min(m_fCurrentDelayTime - delay, FrameTime()));
    // Open has announced him if he stands on the floor. A player who called the lift from its
    // other end isn't among the riders and is announced here.
    if (startsRideHere && !engine::Contains(m_riders, player)) SendLiftRide();
}

// Holds only while the floor stands at the start of a ride. With a curve from 0 to 12, a floor at
// 12 that goes back gives 12 + 0 - 12 = 0.
engine::Vec3 Elevator::OtherEndPosition() const { return m_floor->Position() + CurveValuesAt(1) - CurveValuesAt(0); }

engine::Vec3 Elevator::CurveValuesAt(float rideProgress) const {
    const float curveTime = m_iUp == 1 ? rideProgress : 1 - rideProgress;  // on the way back, the curves run backwards
    const auto evaluate = [curveTime](const engine::Ptr<engine::Curve>& curve) {
        return curve ? curve->Evaluate(curveTime) : 0;
    };
    return {evaluate(m_ElevatorXCurve), evaluate(m_ElevatorYCurve), evaluate(m_ElevatorZCurve)};
}

void Elevator::MoveFloorAndRiders(float rideProgress) {
    // Only the change since the last call is applied, so the floor keeps the place the scene gave
    // it: from 3 to 3.5 on a curve, floor, wall and riders move by 0.5.
    const engine::Vec3 offset = CurveValuesAt(rideProgress), movement = offset - std::exchange(m_LastPos, offset);
    for (engine::Transform* part : {m_floor.Get(), FindPart("wall")}) {
        if (part) part->SetPosition(part->Position() + movement);
    }
    for (const auto& rider : m_riders) rider->SetPosition(rider->GetPosition() + movement);
}

// A rider sends no walk during the ride, so the server still has him where he got on. At the end he tells where he
// stands.
void Elevator::SendPositionIfRiding() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && Carries(*player)) player->SendPositionIfMainPlayer();
}

void Elevator::SendLiftRide() {
    if (auto* walk = CoreEntry::gActorMgr()->MainPlayer->GetComponent<MoveController>()) walk->SendLiftRide();
}

void Elevator::OnOtherPlayerMoves(const MsgData_sOtherMoveTo& move) {
    if (!m_floor) return;
    // Start and goal at the same spot are taken as a ride, not a walk.
    if (move.SrcX != move.DestX || move.SrcY != move.DestY)
        StopRiderIfOnFloor(move.RoleID, move.SrcX, move.SrcY);
    else
        HandleOtherPlayerRide(move.RoleID, move.SrcX, move.SrcY);
}

void Elevator::HandleOtherPlayerRide(int64_t serverID, int32_t serverX, int32_t serverY) {
    ActorObj* rider = CoreEntry::gActorMgr()->GetPlayerActorByServerID(serverID);
    if (!rider) return;
    const engine::Vec3 place =
        ServerPositionConverter::ConvertToClientPosition({static_cast<float>(serverX), static_cast<float>(serverY)});
    constexpr float anyHeight = 10;
    // The lift may have left by now: its floor is `floorOffset` farther then.
    const engine::Vec3 floorOffset = m_bActive ? m_LastPos - CurveValuesAt(0) : engine::Vec3();
    const bool isOnFloor =
        IsFloorUnder({place.x + floorOffset.x, m_floor->Position().y, place.z + floorOffset.z}, anyHeight);
    if (isOnFloor) {
        rider->SetPosition(place.x + floorOffset.x, place.z + floorOffset.z);
        rider->ForcedMotion().EndAllMotion();
        StopRider(*rider);
    }
    if (m_bActive) return;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool isLiftCalled = isOnFloor || IMoveAgent::XZDistance(place, OtherEndPosition()) < m_fRadius + stepHeight;
    // A lift that leads back also comes for a caller at its other end. Without m_bLoop it starts
    // only if the main player stands on it too.
    if (m_bLoop ? isLiftCalled : isOnFloor && player && Carries(*player)) StartLift(0);
}

void Elevator::OnOtherPlayerStops(const MsgData_sOtherMoveStop& stop) {
    if (m_floor) StopRiderIfOnFloor(stop.RoleID, stop.StopX, stop.StopY);
}

void Elevator::StopRiderIfOnFloor(int64_t serverID, int32_t serverX, int32_t serverY) {
    ActorObj* rider =
        m_bActive && m_fCurrentTime < m_fTime ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(serverID) : nullptr;
    if (!rider || rider->IsMainPlayer() || !engine::Contains(m_riders, rider)) return;
    const engine::Vec3 place =
        ServerPositionConverter::ConvertToClientPosition({static_cast<float>(serverX), static_cast<float>(serverY)});
    const auto isOnFloorAt = [&](float time) {
        // The floor minus m_LastPos is where it would be with the curves at 0; adding their values
        // for a time gives its place at that time. A floor at 14 with m_LastPos 4 and a curve
        // value of 5 gives 15.
        const engine::Vec3 floor =
            m_floor->Position() - m_LastPos + CurveValuesAt(std::clamp(time / m_fTime, 0.0f, 1.0f));
        return IMoveAgent::XZDistance(place, floor) < m_fRadius + stepHeight;
    };
    constexpr float maxTimeDifference = 1;  // seconds by which the lifts of two clients may differ
    const bool isOnFloorAboutNow = std::ranges::any_of(
        std::array{-maxTimeDifference, -maxTimeDifference / 2, 0.0f, maxTimeDifference / 2, maxTimeDifference},
        [&](float timeDifference) { return isOnFloorAt(m_fCurrentTime + timeDifference); });
    // A place that the floor also covers at its landing doesn't stop him, as he may have arrived
    // there on his own client.
    if (!isOnFloorAboutNow || isOnFloorAt(m_fTime)) return;
    StopRider(*rider);
}

void Elevator::UpdateRide() {
    // Players who have got on meanwhile stand on top of the floor. Those who stand where it lands are passed by it, and
    // do not ride along.
    if (UpdateRidersAndCheckPlayerBoarded(0.05f)) SendLiftRide();
    const bool hasArrived = m_fCurrentTime >= m_fTime;
    // On arrival the progress is exactly 1, however long the last frame was, so the floor ends
    // where the curves end. This also keeps a ride time of 0 out of the division.
    MoveFloorAndRiders(hasArrived ? 1 : m_fCurrentTime / m_fTime);
    if (!hasArrived) return;
    UpdateRidersAndCheckPlayerBoarded(stepHeight);
    // Puts all riders on top of the floor, also those who have waited where it lands.
    for (const auto& rider : m_riders) rider->SetPosition(rider->GetPosition().x, rider->GetPosition().z);
    SendPositionIfRiding();
}

void Elevator::UpdateActiveLift() {
    // Taken before the time is added, so that the frame which passes m_fTime still runs UpdateRide
    // for the arrival. With a ride of 5 seconds, 4.99 becomes 5.01 and the floor lands; the next
    // frame skips it.
    const bool wasUnderWay = m_fCurrentTime <= m_fTime;
    m_fCurrentTime += FrameTime();
    if (wasUnderWay) UpdateRide();
    if (m_fCurrentTime < m_fTime) return;
    SetPartShown("wall", false);
    // Without m_bLoop the lift stays active at its end, so OnLateFrame doesn't go back to waiting
    // for riders.
    if (!m_bLoop) return;
    SetPartShown(m_iUp == 1 ? "edoor2" : "edoor1", false);
    SetPartShown("edoor3", false);
    if (m_fCurrentTime <= m_fTime + m_fLoopStopTime) return;
    // From now on the curves are read the other way, and progress 0 is where progress 1 was, so
    // the next ride starts without a jump.
    m_iUp = -m_iUp;
    const float lateSeconds = m_fCurrentTime - m_fTime - m_fLoopStopTime;
    // A lift with a stop time goes back once by itself: after 5 seconds of ride and 3 of stop, a
    // time of 8.02 starts the return at 0.02. Back in its first direction, or without a stop time,
    // it waits for riders again.
    if (m_fLoopStopTime > 0 && m_iUp != m_firstDirection) return StartLift(lateSeconds);
    m_bActive = false;
    m_bReset = m_fLoopStopTime > 0;
    m_fCurrentDelayTime = 0;
    if (m_efxObj) m_efxObj->SetActive(false);
}

}  // namespace QEND
