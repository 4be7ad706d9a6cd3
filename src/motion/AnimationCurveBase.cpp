/*
 * Moves a character along a CurvePath that is built from the clip's recorded data, the start
 * position and rotation, and the destination. Init has to come first, since the other methods work
 * on the components it finds. StartMove or MoveToPos then builds the path, and UpdateFrame follows
 * it by the game time since the start until the path's duration is over, the destination is
 * reached or SetExit ends it.
 */
#include "motion/AnimationCurveBase.h"

#include "actor/ActorMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "motion/BaseTool.h"

namespace QEND {
void AnimationCurveBase::Describe(engine::Type<AnimationCurveBase>& type) {
    using Self = AnimationCurveBase;
    type.Methods<&Self::Init, &Self::StartMove, &Self::MoveToPos, &Self::UpdateFrame>()
        .Method("SetExit", static_cast<void (AnimationCurveBase::*)(int32_t)>(&Self::SetExit))
        .Method("SetExit", static_cast<void (AnimationCurveBase::*)()>(&Self::SetExit))
        .Methods<&Self::SetMoveState, &Self::GetPos, &Self::GetCurveMoveEndPosition>();
}

void AnimationCurveBase::Init(engine::SceneObject* obj) {
    m_actorObject = obj;
    m_actor = obj ? obj->GetComponent<ActorObj>() : nullptr;
    m_animationCurveData = obj ? obj->GetComponent<AnimationCurveData>() : nullptr;
    // A move of the former character must not go on with the new one.
    m_needMove = false;
    if (!m_actor) log::Error("Please Check m_actor: there is none");
}

engine::Ptr<CurveData> AnimationCurveBase::Find(const std::string& clip) const {
    return m_animationCurveData ? m_animationCurveData->GetCurveData(clip) : nullptr;
}

// --- Moves

bool AnimationCurveBase::StartMove(const std::string& clipName, const engine::Vec3& dstPos,
                                   const engine::Ptr<CurveMoveParam>&, int32_t uuid) {
    m_MoveDestPos = dstPos;
    if (!MoveToPos(clipName, dstPos, false)) return false;
    // Has to come after MoveToPos, which resets the id.
    m_uuid = uuid;
    return true;
}

bool AnimationCurveBase::MoveToPos(const std::string& strClipName, const engine::Vec3& dstPos, bool) {
    // A running move ends even if the new one cannot start.
    m_needMove = false;
    if (!m_actor || !m_animationCurveData) return false;
    auto data = Find(strClipName);
    if (!data) {
        log::Info("can't find {0} curve data", strClipName);
        return false;
    }
    const engine::Vec3 from = m_actor->GetPosition();
    try {
        // If the constructor throws, `m_path` is left empty. `m_needMove` is still false then, so
        // UpdateFrame does not touch it.
        m_path.emplace(*data, from, m_actor->GetTransform().Rotation(), dstPos);
    } catch (const std::runtime_error& error) {
        log::Error(error.what());
        return false;
    }
    m_needMove = true;
    m_uuid = noMoveId;
    m_beginTime = GameTime();
    m_DeltaPos = {};
    m_LastPos = from;
    return true;
}

void AnimationCurveBase::UpdateFrame() {
    if (!m_needMove || !m_actor) return;
    // Only a move with an id stops early, once it is within 0.01 of its destination.
    if (m_uuid != noMoveId && engine::Distance(m_MoveDestPos, m_LastPos) < 0.01f) {
        m_needMove = false;
        return;
    }
    const auto time = static_cast<float>(GameTime() - m_beginTime);
    // Decided before the placing below, so the character is still placed once in the frame in
    // which the time runs out.
    m_needMove = time < m_path->Duration();
    // If the move last put the character at x = 5 and it now stands at 5.3, something else pushed
    // it by 0.3, and the rest of the way is shifted by that much.
    m_DeltaPos += m_actor->GetPosition() - m_LastPos;
    engine::Vec3 ground = CoreEntry::gBaseTool()->GetGroundPoint(GetPos(time) + m_DeltaPos);
    // The zero vector is the sign for no ground.
    if (ground != engine::Vec3()) {
        // Keeps the point on the ground, not the one on the curve; otherwise the difference in
        // height would count as a push in the next frame.
        m_LastPos = ground;
        m_actor->SetPosition(ground);
        return;
    }
    // There is no ground here. Monsters come to the player then: nobody could reach them otherwise.
    ActorType type = m_actor->mActorType;
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && (type == AT_MONSTER || type == AT_BOSS || type == AT_MECHANICS))
        m_actor->SetPosition(player->GetPosition());
    else
        m_actor->SetPosition(m_LastPos);
}

// An id that is out of date does nothing: once move 8 has replaced move 7, a late call with 7
// leaves 8 running.
void AnimationCurveBase::SetExit(int32_t uuid) {
    if (uuid == m_uuid) m_needMove = false;
}

engine::Vec3 AnimationCurveBase::GetCurveMoveEndPosition(const std::string& clipName) const {
    if (!m_actor || !m_animationCurveData) return {};
    auto data = Find(clipName);
    if (!data) {
        log::Info("can't find " + clipName + " curve data");
        return {};
    }
    // The recorded offset is turned the way the character faces. Neither the ground nor a running
    // move plays a part.
    return m_actor->GetPosition() + m_actor->GetTransform().Rotation() * CurvePath::RecordedEndOffset(*data);
}

}  // namespace QEND
