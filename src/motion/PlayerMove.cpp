/*
 * Moves a player in one of two ways. PlayerMove keeps a goal and a unit direction from MovePos,
 * and OnFrame pushes the character controller along that fixed direction until the goal is reached
 * or passed; MoveDir pushes it once per call and sets no goal. PlayerAutoMove hands the goal to a
 * navigation agent instead, and its empty OnFrame keeps the straight walk from running beside it.
 */
#include "motion/PlayerMove.h"

#include <limits>

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr float playerArrivalDistance = 0.1f;

// All players share one ring on the ground.
struct GroundRing {
    engine::Ref<engine::SceneObject> fx_renwuzhixiang;
};

}  // namespace

void PlayerMove::Describe(engine::Type<PlayerMove>& type) {
    type.Base<IMove>()
        .ScriptOnlyFields<&PlayerMove::m_ch, &PlayerMove::m_speed, &PlayerMove::m_dstPos, &PlayerMove::m_dstDir>()
        .Methods<&PlayerMove::MoveToDir, &PlayerMove::renwuzhixiangSetActive>();
}

void PlayerMove::OnCreated() {
    m_ch = GetComponent<engine::CharacterController>();
    auto& ring = engine::Shared<GroundRing>().fx_renwuzhixiang;
    // Whoever is created first makes the ring, under his own transform; the others find it set and
    // load nothing.
    if (ring) return;
    constexpr const char* path = "Effect/skill/remain/fx_jiaodiguanghuan";
    auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return log::Error(std::string("找不到 prefab: ") + path);
    ring = engine::Runtime::Current().Copy(source->Root(), &GetTransform());
    ring->GetTransform().SetLocalPosition({0, 0.1f, 0});
    ring->GetTransform().SetLocalRotation({});
    ring->SetActive(true);
}

// --- Orders

void PlayerMove::MovePos(const Vec3& pos) {
    // Outside the main city the order counts only in a fight scene of a started game. Otherwise it
    // is dropped, and an earlier goal stays.
    if (!CurrentMap::Instance().InMainCity && !(CoreEntry::GameStart() && CoreEntry::InFightScene())) return;
    m_dstPos = pos;
    // Fixed for the whole walk, so that OnFrame can tell from it when the goal lies behind.
    m_dstDir = engine::Unit(pos - GetTransform().Position());
    RaiseMoveEvent(GE_PLAYER_MOVE_BEGIN);
}

void PlayerMove::MoveDir(const Vec3& dir) {
    RaiseMoveEvent(GE_PLAYER_MOVE_BEGIN);
    MoveToDir(dir);
}

void PlayerMove::MoveToDir(const Vec3& dir) {
    const Vec3 direction = engine::Unit(dir);
    RotateToDir(direction);
    if (m_ch) m_ch->Move(direction * m_speed);
}

void PlayerMove::RotateToDir(const Vec3& dir) {
    Vec3 angles = GetTransform().Angles();
    // Takes only the turn about the vertical axis, so a goal that lies higher or lower does not
    // tilt the body.
    angles.y = engine::ToEuler(engine::FromLook(dir)).y;
    GetTransform().SetAngles(angles);
}

void PlayerMove::Stop(bool isSendEvent) {
    m_dstPos = {};
    if (isSendEvent) RaiseMoveEvent(GE_PLAYER_MOVE_STOP);
    auto* actor = GetComponent<ActorObj>();
    // In the main city the main player reports an arrival on every stop, even when `isSendEvent`
    // is false.
    if (!actor || !actor->IsMainPlayer() || !CurrentMap::Instance().InMainCity) return;
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(GetTransform().Position());
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_MOVE_Arrive, parameter);
}

void PlayerMove::LookAtDir() {
    if (IsMoveDir()) GetTransform().SetForwardAxis(m_curTouchDir);
}

void PlayerMove::SetSpeed(float speed) {
    m_speed = speed;
    if (m_agent) m_agent->speed = speed;
}

void PlayerMove::OnFrame() {
    if (m_dstPos == Vec3()) return;
    const Vec3 remaining = m_dstPos - GetTransform().Position();
    // A long step may jump over the goal, so distance alone is not enough. With the goal at x = 10
    // and direction (1, 0, 0), he walks on at 9.7; at 10.2 the distance is still 0.2, but the dot
    // product is -0.2 and the walk ends.
    if (engine::Length(remaining) > playerArrivalDistance && engine::Dot(remaining, m_dstDir) >= 0)
        return MoveToDir(m_dstDir);
    // Cleared before the event, so a listener that orders a new walk keeps its goal.
    m_dstPos = {};
    RaiseMoveEvent(GE_PLAYER_MOVE_END);
}

// --- Over the navigation mesh

void PlayerAutoMove::Describe(engine::Type<PlayerAutoMove>& type) {
    type.Base<PlayerMove>().ScriptOnlyFields<&PlayerAutoMove::ArriveCB>();
}

void PlayerAutoMove::Init() { SetUpAgent(6, std::numeric_limits<float>::max()); }

void PlayerAutoMove::SetMoveSpeed(float fSpeed) {
    if (!m_agent || !m_agent->Enabled()) return;
    m_agent->speed = fSpeed;
    m_agent->acceleration = 100;
}

void PlayerAutoMove::MovePos(const Vec3& pos) {
    if (!m_agent) return log::Error("NavMeshAgent is null");
    // The agent is switched on before it gets a destination. If the object is inactive, it stays
    // at that: no goal is set and no event is raised.
    m_agent->SetEnabled(true);
    if (!Owner().ActiveInHierarchy()) return;
    m_agent->SetDestination(pos);
    m_dstPos = pos;
    RaiseMoveEvent(GE_PLAYER_MOVE_BEGIN);
}

}  // namespace QEND
