// Moves a character along the recorded way of a clip, on the ground. If something else moves it meanwhile, that is
// added.
#pragma once

#include "combat/CurveMoveParam.h"
#include "engine/object/SceneObject.h"
#include "motion/CurvePath.h"

namespace QEND {

class ActorObj;

class AnimationCurveBase : public engine::Record {
public:
    static void Describe(engine::Type<AnimationCurveBase>& type);

    void Init(engine::SceneObject* obj);

    // Begins a move that ends at its destination, or by SetExit with its id. Returns false if the clip has no recorded
    // way.
    bool StartMove(const std::string& clipName, const engine::Vec3& dstPos, const engine::Ptr<CurveMoveParam>& param,
                   int32_t uuid);
    // Begins a move as StartMove does, but without an id.
    bool MoveToPos(const std::string& strClipName, const engine::Vec3& dstPos, bool bHitBack);
    // Called once in each frame.
    void UpdateFrame();
    void SetExit(int32_t uuid);
    // Puts the character to the end of the way in the next frame.
    void SetExit() { m_beginTime = 0; }
    void SetMoveState(bool bSet) { m_needMove = bSet && m_path.has_value(); }

    engine::Vec3 GetPos(float curTime) const { return m_path ? m_path->PositionAt(curTime) : engine::Vec3(); }
    // Returns where the clip would lead from here; (0, 0, 0) if it has no recorded way.
    engine::Vec3 GetCurveMoveEndPosition(const std::string& clipName) const;

private:
    static constexpr int32_t noMoveId = -1;
    engine::Ptr<CurveData> Find(const std::string& clip) const;

    engine::Ref<engine::SceneObject> m_actorObject;
    engine::Ref<ActorObj> m_actor;
    engine::Ref<AnimationCurveData> m_animationCurveData;
    std::optional<CurvePath> m_path;
    double m_beginTime = 0;
    bool m_needMove = false;
    engine::Vec3 m_DeltaPos;  // how far others moved it since the start
    engine::Vec3 m_LastPos;   // where this move has last put the character
    engine::Vec3 m_MoveDestPos;
    int32_t m_uuid = noMoveId;
};

}  // namespace QEND
