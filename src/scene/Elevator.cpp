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
    RegisterHandler<&Elevator::OnOtherMoves>(GE_OTHER_MOVE_TO, *this);
    RegisterHandler<&Elevator::OnOtherStops>(GE_OTHER_MOVE_STOP, *this);
    m_floor = Child("floor");
    m_firstDirection = m_iUp;
    if (m_iUp != 1) m_LastPos = OffsetAt(0);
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

bool Elevator::Carries(const ActorObj& actor, float below) const { return IsFloorUnder(actor.GetPosition(), below); }

bool Elevator::IsFloorUnder(const engine::Vec3& place, float below) const {
    constexpr float above = 10, far = 20, widest = 20;
    if (!m_floor || engine::Distance(place, m_floor->Position()) > widest) return false;
    const engine::Ray down{place + engine::Vec3{0, above, 0}, {0, -1, 0}};
    const auto hit = engine::Shared<engine::Physics>().Cast(down, far, engine::LayerMask({"ground"}));
    return hit && &hit->collider->Owner() == &m_floor->Owner() && hit->point.y < place.y + below;
}

bool Elevator::UpdateRiders(float below) {
    std::vector<engine::Ref<ActorObj>> riders = CoreEntry::gActorMgr()->GetAllActors();
    std::erase_if(riders, [&](const auto& actor) {
        return !actor || !Carries(*actor, engine::Contains(m_riders, actor) ? stepHeight : below);
    });
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool rode = engine::Contains(m_riders, player);
    m_riders = std::move(riders);
    return !rode && engine::Contains(m_riders, player);
}

void Elevator::Show(const char* child, bool shown) {
    if (engine::Transform* part = Child(child)) part->Owner().SetActive(shown);
}

void Elevator::Open() {
    m_bActive = true;
    m_fCurrentTime = 0;
    for (const char* part : {"wall", "edoor1", "edoor2", "edoor3"}) Show(part, true);
    if (m_efxObj) m_efxObj->SetActive(true);
    if (m_AudioSource && CoreEntry::Switches().cfg_bEaxToggle) m_AudioSource->Play();
    if (!m_floor) return;
    for (auto* player : m_floor->Owner().FindAllBelow<engine::ClipPlayer>()) {
        if (&player->GetTransform() != &*m_floor) player->Play();
    }
    m_riders.clear();
    const bool boards = UpdateRiders(stepHeight);
    for (const auto& rider : m_riders) {
        engine::Vec3 inwards = m_floor->Position() - rider->GetPosition();
        inwards.y = 0;
        constexpr float inside = 0.2f;
        const float distance = engine::Length(inwards);
        if (distance > m_fRadius)
            rider->SetPosition(rider->GetPosition() + inwards * ((distance - m_fRadius + inside) / distance));
    }
    if (boards) SendLiftRide();  // before the floor moves: the others look for him where he stands now
}

void Elevator::StartLiftRide(float since) {
    Open();
    m_fCurrentTime = since;
}

void Elevator::Close() {
    m_bActive = false;
    if (m_efxObj) m_efxObj->SetActive(false);
    if (m_AudioSource) m_AudioSource->Stop();
    Owner().SetActive(false);
}

void Elevator::OnLateFrame() {
    if (m_bActive)
        UpdateLiftRide();
    else
        UpdateWaiting();
}

bool Elevator::StandsAt(const ActorObj& actor, const engine::Vec3& place, float reach) {
    const engine::Vec3 way = actor.GetPosition() - place;
    return std::hypot(way.x, way.z) < reach && std::abs(way.y) < 2 * stepHeight;
}

bool Elevator::IsWalkingTowards(const ActorObj& actor, const engine::Vec3& place) {
    const std::vector<engine::Vec3> path = actor.GetRestPathPos();
    return !path.empty() && engine::Distance(path.front(), place) < engine::Distance(actor.GetPosition(), place);
}

void Elevator::UpdateWaiting() {
    if (!m_floor) return;
    const auto& players = CoreEntry::gActorMgr()->GetAllPlayerActors();
    auto any = [&](auto&& is) {
        return std::ranges::any_of(players, [&](const auto& player) { return player && is(*player); });
    };
    const engine::Vec3 here = m_floor->Position();
    // In a lift that leads back, a player who waits at the other end calls it.
    const auto waits = [&](const ActorObj& player) {
        if (!m_bLoop && CoreEntry::gActorMgr()->MainPlayer != &player) return false;
        return Carries(player) || (m_bLoop && StandsAt(player, OtherEnd(), m_fRadius));
    };
    if (!any(waits)) {
        m_bReset = true;
        m_fCurrentDelayTime = 0;
        return;
    }
    m_fCurrentDelayTime += FrameTime();
    // Waits for players who stand beside the lift or come to it, but no longer than 4 seconds.
    constexpr float beside = 2, onTheWay = 10, patience = 4;
    const bool comes = any([&](const ActorObj& player) {
        const float reach = IsWalkingTowards(player, here) ? onTheWay : m_fRadius + beside;
        return StandsAt(player, here, reach) && !Carries(player);
    });
    // If only other players want to ride, their clients announce the start. This one waits 4 seconds longer, and starts
    // by itself only if nothing has come.
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool decides = player && waits(*player);
    const float delay = m_fStartDelayTime + (comes || !decides ? patience : 0);
    if (!m_bReset || m_fCurrentDelayTime <= delay) return;
    StartLiftRide(std::min(m_fCurrentDelayTime - delay, FrameTime()));
    if (decides && !engine::Contains(m_riders, player)) SendLiftRide();
}

engine::Vec3 Elevator::OtherEnd() const { return m_floor->Position() + OffsetAt(1) - OffsetAt(0); }

engine::Vec3 Elevator::OffsetAt(float part) const {
    const float along = m_iUp == 1 ? part : 1 - part;  // on the way back, the curves run backwards
    const auto at = [along](const engine::Ptr<engine::Curve>& curve) { return curve ? curve->Evaluate(along) : 0; };
    return {at(m_ElevatorXCurve), at(m_ElevatorYCurve), at(m_ElevatorZCurve)};
}

void Elevator::MoveFloorTo(float part) {
    const engine::Vec3 place = OffsetAt(part), way = place - std::exchange(m_LastPos, place);
    // Players who have got on meanwhile stand on top of the floor. Those who stand where it lands are passed by it, and
    // do not ride along.
    if (UpdateRiders(0.05f)) SendLiftRide();
    for (engine::Transform* moved : {m_floor.Get(), Child("wall")}) {
        if (moved) moved->SetPosition(moved->Position() + way);
    }
    for (const auto& rider : m_riders) rider->SetPosition(rider->GetPosition() + way);
}

// A rider sends no walk during the ride, so the server still has him where he got on. At the end he tells where he
// stands.
void Elevator::SendPositionAfterRide() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && Carries(*player)) player->SendPosition();
}

void Elevator::SendLiftRide() {
    if (auto* walk = CoreEntry::gActorMgr()->MainPlayer->GetComponent<MoveController>()) walk->SendLiftRide();
}

void Elevator::OnOtherMoves(const MsgData_sOtherMoveTo& walk) {
    if (!m_floor) return;
    if (walk.SrcX != walk.DestX || walk.SrcY != walk.DestY) return KeepRiderOnFloor(walk.RoleID, walk.SrcX, walk.SrcY);
    ActorObj* rider = CoreEntry::gActorMgr()->GetPlayerActorByServerID(walk.RoleID);
    if (!rider) return;
    const engine::Vec3 place = ServerPositionConverter::ConvertToClientPosition(
        {static_cast<float>(walk.SrcX), static_cast<float>(walk.SrcY)});
    constexpr float anyHeight = 10;
    // The lift may have left by now: its floor is `way` farther then.
    const engine::Vec3 way = m_bActive ? m_LastPos - OffsetAt(0) : engine::Vec3();
    const bool rides = IsFloorUnder({place.x + way.x, m_floor->Position().y, place.z + way.z}, anyHeight);
    if (rides) {
        rider->SetPosition(place.x + way.x, place.z + way.z);
        rider->ForcedMotion().EndAllMotion();
        StopRider(*rider);
    }
    if (m_bActive) return;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool called = rides || IMoveAgent::XZDistance(place, OtherEnd()) < m_fRadius + stepHeight;
    if (m_bLoop ? called : rides && player && Carries(*player)) StartLiftRide(0);
}

void Elevator::OnOtherStops(const MsgData_sOtherMoveStop& stop) {
    if (m_floor) KeepRiderOnFloor(stop.RoleID, stop.StopX, stop.StopY);
}

void Elevator::KeepRiderOnFloor(int64_t id, int32_t x, int32_t y) {
    ActorObj* rider =
        m_bActive && m_fCurrentTime < m_fTime ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(id) : nullptr;
    if (!rider || rider->IsMainPlayer() || !engine::Contains(m_riders, rider)) return;
    const engine::Vec3 place =
        ServerPositionConverter::ConvertToClientPosition({static_cast<float>(x), static_cast<float>(y)});
    const auto liesOn = [&](float time) {
        const engine::Vec3 floor = m_floor->Position() - m_LastPos + OffsetAt(std::clamp(time / m_fTime, 0.0f, 1.0f));
        return IMoveAgent::XZDistance(place, floor) < m_fRadius + stepHeight;
    };
    constexpr float late = 1;  // seconds by which the lifts of two clients may differ
    const bool stays = std::ranges::any_of(std::array{-late, -late / 2, 0.0f, late / 2, late},
                                           [&](float before) { return liesOn(m_fCurrentTime + before); });
    if (!stays || liesOn(m_fTime)) return;
    StopRider(*rider);
}

void Elevator::UpdateLiftRide() {
    const float before = m_fCurrentTime;
    m_fCurrentTime += FrameTime();
    if (m_fCurrentTime < m_fTime) return MoveFloorTo(m_fCurrentTime / m_fTime);
    if (before <= m_fTime) {
        MoveFloorTo(1);  // all the way
        UpdateRiders(stepHeight);
        // Puts all riders on top of the floor, also those who have waited where it lands.
        for (const auto& rider : m_riders) rider->SetPosition(rider->GetPosition().x, rider->GetPosition().z);
        SendPositionAfterRide();
    }
    Show("wall", false);
    if (!m_bLoop) return;
    Show(m_iUp == 1 ? "edoor2" : "edoor1", false);
    Show("edoor3", false);
    if (m_fCurrentTime <= m_fTime + m_fLoopStopTime) return;
    m_iUp = -m_iUp;
    const float rest = m_fCurrentTime - m_fTime - m_fLoopStopTime;
    if (m_fLoopStopTime > 0 && m_iUp != m_firstDirection) return StartLiftRide(rest);
    m_bActive = false;
    m_bReset = m_fLoopStopTime > 0;
    m_fCurrentDelayTime = 0;
    if (m_efxObj) m_efxObj->SetActive(false);
}

}  // namespace QEND
