#include "scene/Door.h"

#include <algorithm>
#include <cmath>

#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LogMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshRenderer.h"
#include "fx/EffectParts.h"
#include "fx/RenderManager.h"
#include "motion/SceneDataMgr.h"
#include "motion/ServerPositionConverter.h"
#include "res/ResourceLoader.h"
#include "session/NetLogicGame.h"

namespace QEND {
namespace {

constexpr auto ToServer = &ServerPositionConverter::ToServer<float>;

}  // namespace

// --- The door

void Door::Describe(engine::Type<Door>& type) {
    type.Base<engine::Component>()
        .Field("m_InDoor", &Door::m_InDoor)
        .Field("m_id", &Door::m_id)
        .Field("isUsed", &Door::isUsed)
        .Field("m_beginEfxPrefab", &Door::m_beginEfxPrefab)
        .Field("m_holdEfxPrefab", &Door::m_holdEfxPrefab)
        .Field("m_overEfxPrefab", &Door::m_overEfxPrefab)
        .Method("Open", &Door::Open)
        .Method("Close", &Door::Close)
        .Method("PlayHoldEfxObj", &Door::PlayHoldEfxObj)
        .Method("IsOpen", &Door::IsOpen);
}

bool Door::IsOpen() const { return !Owner().ActiveSelf(); }

void Door::OnFirstFrame() {
    auto& runtime = engine::Runtime::Current();
    auto* obstacle = runtime.Create("obstacle");
    obstacle->GetTransform().SetParent(&GetTransform(), false);
    m_navObs = obstacle->AddComponent<engine::NavigationObstacle>();
    m_navObs->radius = 1;
    if (isUsed) BarTheWay();
    if (!m_beginEfxPrefab || !m_holdEfxPrefab || !m_overEfxPrefab) return;
    auto copy = [&](const Effect& effect, const char* name) -> engine::SceneObject* {
        if (const engine::SceneObject* root = effect->Root())
            return runtime.Copy(root, GetTransform().Position(), GetTransform().LocalRotation());
        log::Error("{0} create failed!", name);
        return nullptr;
    };
    m_beginEfxObj = copy(m_beginEfxPrefab, "beginEfxObj");
    m_holdEfxObj = copy(m_holdEfxPrefab, "holdEfxObj");
    m_overEfxObj = copy(m_overEfxPrefab, "overEfxObj");
    if (m_holdEfxObj) m_holdEfxObj->GetOrAddComponent<DetailObject>();
    Close();
}

void Door::OnEnabled() {
    if (!isUsed) return Open();
    if (m_navObs) BarTheWay();  // else its first frame does
}

void Door::OnDisabled() { SceneDataMgr::Instance().Release(Owner()); }

void Door::BarTheWay() {
    const engine::Vec3 middle = GetTransform().Position(), reach{m_navObs->radius, 0, m_navObs->radius};
    engine::Mesh form;
    form.positions = {middle - reach, middle + reach};
    for (const auto* collider : Owner().FindAllBelow<engine::Collider>()) {
        if (!collider->IsTrigger()) collider->AddTo(form);
    }
    const engine::Bounds bounds = engine::BoundsOf(form.positions);
    const engine::Vec3 least = bounds.Least();
    SceneDataMgr::Instance().Bar(Owner(), {least.x, least.z, 2 * bounds.extent.x, 2 * bounds.extent.z});
}

void Door::OnFrame() {
    // For testers. Whoever types a letter does not want a door.
    const auto& input = engine::Shared<engine::Input>();
    if (LogMgr::GMSwitch() && !input.TextFieldFocused() && input.WentDown(engine::Key::N)) Open();
}

void Door::Show(const engine::SceneObject* effect) {
    CancelScheduled("PlayHoldEfxObj");
    for (const auto& each : {m_beginEfxObj, m_holdEfxObj, m_overEfxObj}) {
        if (each) each->SetActive(&*each == effect);
    }
}

void Door::Close() {
    if (!isUsed) return;
    Owner().SetActive(true);
    if (m_beginEfxObj && m_holdEfxObj && m_overEfxObj) {
        Show(&*m_beginEfxObj);
        Schedule("PlayHoldEfxObj", engine::CurveAnimation::LengthOf(*m_beginEfxObj));
    }
    if (m_navObs) m_navObs->carving = true;
}

void Door::PlayHoldEfxObj() {
    if (m_holdEfxObj) Show(&*m_holdEfxObj);
}

void Door::Open() {
    if (m_overEfxObj) Show(&*m_overEfxObj);
    if (m_navObs) m_navObs->carving = false;
    Owner().SetActive(false);
}

// --- The lift

void Elevator::Describe(engine::Type<Elevator>& type) {
    type.Base<engine::Component>()
        .Field("m_fTime", &Elevator::m_fTime)
        .Field("m_fRadius", &Elevator::m_fRadius)
        .Field("m_fStartDelayTime", &Elevator::m_fStartDelayTime)
        .Field("m_bLoop", &Elevator::m_bLoop)
        .Field("m_fLoopStopTime", &Elevator::m_fLoopStopTime)
        .Field("m_iUp", &Elevator::m_iUp)
        .Field("m_ElevatorXCurve", &Elevator::m_ElevatorXCurve)
        .Field("m_ElevatorYCurve", &Elevator::m_ElevatorYCurve)
        .Field("m_ElevatorZCurve", &Elevator::m_ElevatorZCurve)
        .Field("m_efxPrefab", &Elevator::m_efxPrefab)
        .Field("m_SoundPath", &Elevator::m_SoundPath)
        .Method("Open", &Elevator::Open)
        .Method("Close", &Elevator::Close);
}

void Elevator::OnFirstFrame() {
    m_floor = Child("floor");
    if (m_efxPrefab && m_efxPrefab->Root()) {
        m_efxObj = engine::Runtime::Current().Copy(m_efxPrefab->Root());
        if (m_floor) m_efxObj->GetTransform().SetPosition(m_floor->Position());
        m_efxObj->SetActive(false);
    }
    if (m_SoundPath.empty()) return;
    auto clip = CoreEntry::gResLoader()->LoadAudioClip(m_SoundPath);
    if (!clip) return log::Error("load clip error! clip={0}", m_SoundPath);
    m_AudioSource = GetComponent<engine::AudioSource>();
    if (!m_AudioSource) {
        m_AudioSource = Owner().AddComponent<engine::AudioSource>();
        m_AudioSource->playOnStart = false;
    }
    m_AudioSource->clip = clip;
}

std::optional<bool> Elevator::IsOnFloor() const {
    constexpr float above = 10, far = 20;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player || !m_floor) return {};
    const engine::Vec3 from = player->GetTransform().Position() + engine::Vec3{0, above, 0};
    const auto hit = engine::Shared<engine::Physics>().Cast({from, {0, -1, 0}}, far, engine::LayerMask({"ground"}));
    if (!hit) return {};
    return &hit->collider->Owner() == &m_floor->Owner();
}

void Elevator::Show(const char* child, bool shown) {
    if (engine::Transform* part = Child(child)) part->Owner().SetActive(shown);
}

void Elevator::Open() {
    m_bActive = true;
    m_fCurrentTime = 0;
    for (const char* part : {"wall", "edoor1", "edoor2", "edoor3"}) Show(part, true);
    if (m_efxObj) m_efxObj->SetActive(true);
    if (m_AudioSource) m_AudioSource->Play();
    if (!m_floor) return;
    for (auto* player : m_floor->Owner().FindAllBelow<engine::ClipPlayer>()) {
        if (&player->GetTransform() != &*m_floor) player->Play();
    }
    // One that goes to and fro begins rides while he is far away.
    if (!IsOnFloor().value_or(false)) return;
    engine::Transform& rider = CoreEntry::gActorMgr()->MainPlayer->GetTransform();
    engine::Vec3 inwards = m_floor->Position() - rider.Position();
    inwards.y = 0;
    constexpr float inside = 0.2f;
    const float distance = engine::Length(inwards);
    if (distance > m_fRadius)
        rider.SetPosition(rider.Position() + inwards * ((distance - m_fRadius + inside) / distance));
}

void Elevator::Close() {
    m_bActive = false;
    if (m_efxObj) m_efxObj->SetActive(false);
    if (m_AudioSource) m_AudioSource->Stop();
    Owner().SetActive(false);
}

void Elevator::OnLateFrame() {
    if (m_bActive)
        Ride();
    else
        Wait();
}

void Elevator::Wait() {
    const auto onFloor = IsOnFloor();
    if (!onFloor) return;
    if (!*onFloor) {
        m_bReset = true;
        m_fCurrentDelayTime = 0;
        return;
    }
    m_fCurrentDelayTime += FrameTime();
    if (m_bReset && m_fCurrentDelayTime > m_fStartDelayTime) Open();
}

void Elevator::MoveTo(float part) {
    const auto at = [part](const engine::Ptr<engine::Curve>& curve) { return curve ? curve->Evaluate(part) : 0; };
    const engine::Vec3 place{at(m_ElevatorXCurve), at(m_ElevatorYCurve), at(m_ElevatorZCurve)};
    const engine::Vec3 way = (place - std::exchange(m_LastPos, place)) * static_cast<float>(m_iUp);
    const bool rides = IsOnFloor().value_or(false);
    const auto carry = [&](engine::Transform* part) {
        if (part) part->SetPosition(part->Position() + way);
    };
    carry(m_floor ? &*m_floor : nullptr);
    carry(Child("wall"));
    if (rides) carry(&CoreEntry::gActorMgr()->MainPlayer->GetTransform());
}

// Who rides does not walk: the others would see him stand below.
void Elevator::TellArrival() {
    if (!IsOnFloor().value_or(false)) return;
    const engine::Transform& rider = CoreEntry::gActorMgr()->MainPlayer->GetTransform();
    const engine::Vec3 place = rider.Position();
    NetLogicGame::Instance().SendReqMoveStop(ToServer(place.x), ToServer(place.z),
                                             ToServer(engine::ToRadians(rider.Angles().y)));
}

void Elevator::Ride() {
    const float before = m_fCurrentTime;
    m_fCurrentTime += FrameTime();
    if (m_fCurrentTime < m_fTime) return MoveTo(m_fCurrentTime / m_fTime);
    if (before <= m_fTime) {
        MoveTo(1);  // all the way
        TellArrival();
    }
    Show("wall", false);
    if (!m_bLoop) return;
    Show(m_iUp == 1 ? "edoor2" : "edoor1", false);
    Show("edoor3", false);
    if (m_fCurrentTime <= m_fTime + m_fLoopStopTime) return;
    m_iUp = -m_iUp;
    m_LastPos = {};
    m_fCurrentTime = 0;
    if (m_fLoopStopTime > 0) return Open();
    m_bActive = m_bReset = false;
}

// --- The door of fog

void FogDoor::Describe(engine::Type<FogDoor>& type) {
    type.Base<engine::Component>()
        .Field("heightFogColor", &FogDoor::heightFogColor)
        .Field("distanceFogColor", &FogDoor::distanceFogColor)
        .Field("top", &FogDoor::top)
        .Field("bottom", &FogDoor::bottom)
        .Field("near", &FogDoor::near)
        .Field("far", &FogDoor::far)
        .Field("m_needTime", &FogDoor::m_needTime)
        .Method("StartChange", &FogDoor::StartChange);
}

void FogDoor::OnCreated() {
    if (auto* look = GetComponent<engine::MeshRenderer>()) look->SetEnabled(false);
}

void FogDoor::OnFirstFrame() {
    auto& runtime = engine::Runtime::Current();
    const engine::SceneObject* air = runtime.FindWithTag("fogManager");
    m_renderManager = air ? air->GetComponent<RenderManager>() : nullptr;
    if (!m_renderManager) runtime.Destroy(&Owner());
}

void FogDoor::OnTriggerEnter(engine::Collider& other) {
    if (other.Owner().Layer() != engine::LayerNumber("mainplayer")) return;
    m_isEnter = !m_isEnter;
    if (!m_startChange) StartChange(m_isEnter);
    if (!m_isEnter) return;
    m_visitor = &other.GetTransform();
    m_lastPlace = m_visitor->Position();
    engine::Mesh form;
    for (const auto* collider : Owner().FindAllBelow<engine::Collider>()) collider->AddTo(form);
    const engine::Vec3 reach = engine::BoundsOf(form.positions).extent;
    m_outwards = reach.x < reach.z ? engine::Vec3{1, 0, 0} : engine::Vec3{0, 0, 1};
    if (OutsideBy(m_lastPlace) < 0) m_outwards = m_outwards * -1.0f;
}

float FogDoor::OutsideBy(const engine::Vec3& place) const {
    return engine::Dot(place - GetTransform().Position(), m_outwards);
}

void FogDoor::NoticeLeap() {
    constexpr float leap = 5;
    if (!m_isEnter || !m_visitor) return;
    const engine::Vec3 place = m_visitor->Position();
    if (engine::Length(place - std::exchange(m_lastPlace, place)) < leap || OutsideBy(place) < 0) return;
    m_isEnter = false;
    if (!m_startChange) StartChange(false);
}

void FogDoor::StartChange(bool entering) {
    if (!m_renderManager) return;
    m_startChange = true;
    m_curEnter = entering;
    m_startTime = GameTime();
    const RenderManager& air = *m_renderManager;
    if (entering) m_old = {air.bFog, air.heightFogColor, air.distanceFogColor, air.top, air.bottom, air.near, air.far};
}

void FogDoor::OnFrame() {
    NoticeLeap();
    if (!m_startChange || !m_renderManager) return;
    const auto passed = static_cast<float>(GameTime() - m_startTime);
    const float part = m_needTime > 0 ? std::min(passed / m_needTime, 1.0f) : 1;
    m_startChange = part < 1;
    const float inside = m_curEnter ? part : 1 - part;
    RenderManager& air = *m_renderManager;
    air.bFog = m_curEnter || m_old.fog;
    air.heightFogColor = engine::Lerp(m_old.height, heightFogColor, inside);
    air.distanceFogColor = engine::Lerp(m_old.distance, distanceFogColor, inside);
    air.top = std::lerp(m_old.top, top, inside);
    air.bottom = std::lerp(m_old.bottom, bottom, inside);
    air.near = std::lerp(m_old.near, near, inside);
    air.far = std::lerp(m_old.far, far, inside);
    // He has turned round meanwhile.
    if (!m_startChange && m_isEnter != m_curEnter) StartChange(m_isEnter);
}

}  // namespace QEND
