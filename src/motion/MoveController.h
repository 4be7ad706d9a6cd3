// Walks the main player, along a path or where the stick points, and tells the server of it. People on their rounds
// (NpcMgr) walk by it, too; of them it tells nothing.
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
    // Here the client knows better.
    void SetServerPosition(const engine::Vec2&) override {}
    // For who turns without walking.
    void SendDirection2Server(const engine::Quat& rotation) override;

    // Tells the server where he is, and where he goes from there.
    void TellPlace();
    // Tells the server that a lift carries him. For that there is no message but a walk that ends where it begins.
    void TellRide();
    // Tells the server of a way, unless it ends where it begins.
    void SendMoveTo(const engine::Vec3& srcPos, const engine::Vec3& destPos);
    // The same, at most every SyncPeriod.
    void SyncMoveToServer(const engine::Vec3& srcPos, const engine::Vec3& destPos);
    // He gives up looking for the wanted man.
    void StopTongJiNpcTask();

    void OnFrame() override;
    // A body that goes back to its pool is somebody else when it returns.
    void OnDisabled() override;

protected:
    void UpdateImpl(float deltaTime) override;

private:
    // As the server hears it: where, and which way he looks.
    std::array<int32_t, 3> Stands() const;
    // The way is over.
    void Arrive();
    // Turns to the point, and tells the server.
    void GoTo(const engine::Vec3& point);
    // One step along the way.
    void Walk(float step);
    // From where something has thrown him, or around a door that has closed.
    void GoOn();
    bool GroundHasChanged() const;
    // Where the stick leads to within a short while.
    engine::Vec3 LookAhead();

    engine::Vec3 moveDirection;
    std::deque<engine::Vec3> pointList;  // behind the present one
    engine::Vec3 currentDestination;
    std::optional<engine::Vec3> m_rounds;  // where one who patrols is going
    double lastSendMoveTime = 0;
    std::optional<std::array<int32_t, 3>> m_toldToStand;  // since then he has told of no walk and no turn
    bool isSlide = false;                                 // along a wall
    engine::Vec3 m_steppedTo;                             // where his last step has led
    uint64_t m_steppedAt = 0;                             // and in which frame
    bool m_offWay = false;                                // something else has moved him since
    uint64_t m_ground = 0;                                // SceneDataMgr::Changes when he looked for a way
    bool m_noWay = false;                                 // and none led there
};

}  // namespace QEND
