// Walks the main player, along a path or where the stick points, and tells the server of it.
#pragma once

#include <deque>

#include "engine/math/Rotation.h"
#include "motion/IMoveAgent.h"

namespace QEND {

class MoveController : public IMoveAgent {
public:
    static void Describe(engine::Type<MoveController>& type) { type.Base<IMoveAgent>(); }

    void Stop() override;
    bool MovePosition(const engine::Vec3& destination) override;
    void MoveDirection(const engine::Vec3& direction) override;
    std::vector<engine::Vec3> GetRestPath() const override;
    float GetSpeed() const override;
    // For who turns without walking.
    void SendDirection2Server(const engine::Quat& rotation) override;

    // A body that goes back to its pool is somebody else when it returns.
    void OnDisabled() override;

protected:
    void UpdateImpl(float deltaTime) override;

private:
    // On the ground there.
    void PlaceAt(engine::Vec3 point);
    // Turns to the point, and tells the server.
    void GoTo(const engine::Vec3& point);
    // Where the stick leads to within a short while.
    engine::Vec3 LookAhead();
    void SendMoveTo(const engine::Vec3& srcPos, const engine::Vec3& destPos);

    engine::Vec3 moveDirection;
    std::deque<engine::Vec3> pointList;  // behind the present one
    engine::Vec3 currentDestination;
    double lastSendMoveTime = 0;
    bool isSlide = false;  // along a wall
};

}  // namespace QEND
