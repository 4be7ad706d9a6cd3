// Walks the main player, along a path or where the stick points, and tells the server of it. Also walks NPCs on their
// rounds (NpcMgr) and the opponent in an arena fight (ArenaMgr), of which the server hears nothing.
#pragma once

#include <array>
#include <deque>
#include <optional>

#include "engine/math/Rotation.h"
#include "motion/IMoveAgent.h"

namespace QEND {

class MoveController : public IMoveAgent {
public:
    static void Describe(engine::Type<MoveController>& type);

    void Stop() override;
    bool MovePosition(const engine::Vec3& destination) override;
    void MoveDirection(const engine::Vec3& direction) override;
    std::vector<engine::Vec3> GetRestPath() const override;
    float GetSpeed() const override;
    using IMoveAgent::FaceTo;
    void FaceTo(engine::SceneObject* target) override;
    // Does nothing: the client decides where this character is.
    void SetServerPosition(const engine::Vec2&) override {}
    // Tells the server that the player has turned without walking.
    void SendDirection2Server(const engine::Quat& rotation) override;

    // Tells the server where he is, and where he goes from there.
    void SendPositionIfMainPlayer();
    // Tells the server, and so the other players, that a lift carries him. For that there is no message but a walk that
    // ends where it begins.
    void SendLiftRide();
    // Tells the server of a way, unless it ends where it begins.
    void SendMoveTo(const engine::Vec3& srcPos, const engine::Vec3& destPos);
    // Tells the server of a way, but at most once in SyncPeriod seconds.
    void SyncMoveToServer(const engine::Vec3& srcPos, const engine::Vec3& destPos);
    // Ends the walk to a wanted person: shows the panel of this task again, and raises GE_STOP_TONGJJ_MOVE_POS.
    void StopTongJiNpcTask();

    void OnFrame() override;
    // Forgets the walk: the body may belong to another character when it comes out of its pool again.
    void OnDisabled() override;

protected:
    void UpdateImpl(float deltaTime) override;

private:
    // Returns the place and the direction as the server gets them.
    std::array<int32_t, 3> PoseInServerUnits() const;
    // Called at the end of the way.
    void HandleArrival();
    // Begins to walk straight to a point, and tells the server.
    void WalkToNextPoint(const engine::Vec3& point);
    // Makes one step along the way.
    void Walk(float distance);
    // Looks for the way anew: something has thrown him off it, or a door has opened or closed.
    void FindPathAgain();
    bool FreeGroundHasChanged() const;
    // Returns the place to which the stick leads within a short while, and sets `isSlide`.
    engine::Vec3 FindStickGoal();

    engine::Vec3 moveDirection;
    std::deque<engine::Vec3> pointList;  // the points behind the present destination
    engine::Vec3 currentDestination;
    std::optional<engine::Vec3> m_patrolGoal;  // where one who patrols is going
    double lastSendMoveTime = 0;
    // the place that he has reported as his; none after a walk or a turn
    std::optional<std::array<int32_t, 3>> m_lastSentPose;
    bool isSlide = false;             // he slides along a wall
    engine::Vec3 m_lastStepPosition;  // where his last step has led
    uint64_t m_lastStepFrame = 0;     // the number of that frame
    bool m_wasDisplaced = false;      // something else has moved him since
    uint64_t m_groundVersion = 0;     // SceneDataMgr::FreeGroundVersion() when he looked for a way
    bool m_noPathFound = false;       // no way was found then
};

}  // namespace QEND
