// Walks a character as the server says: towards the last point that it named, from wherever the character stands.
// Messages come late and in bursts; who has fallen behind walks faster until he has made up for it.
#pragma once

#include "motion/IMoveAgent.h"

namespace QEND {

class ServerMoveAgent : public IMoveAgent {
public:
    static void Describe(engine::Type<ServerMoveAgent>& type);

    static constexpr float MaxSmoothSpeedTimes = 3;

    void DoInit(ActorObj* actor) override;

    // Handles a message of the server. Places are x and z in the client's units, directions are in radians.
    void OnMoveTo(const engine::Vec2& from, const engine::Vec2& to);
    void OnMonsterMoveTo(const engine::Vec2& to);
    void OnMoveStop(const engine::Vec2& stopPos, float stopDir);
    void OnChangeDir(float dir);
    // Notes where a blow or a skill takes the character. If it ends elsewhere, the character walks there.
    void SetExpectedPosition(const engine::Vec2& position);
    void SetServerPosition(const engine::Vec2& position) override;

    std::vector<engine::Vec3> GetRestPath() const override {
        return m_serverStatus == MoveStatus::Stopped ? std::vector<engine::Vec3>() : std::vector{destination};
    }
    void OnFrame() override;
    void OnDisabled() override;

protected:
    void UpdateImpl(float deltaTime) override;

private:
    // `distance` is how far the server's own character has to go; 0 = unknown.
    void OnSynchronize(const engine::Vec2& to, float distance, MoveStatus state);
    void UpdateMoveDirection();
    // Walks on after something has held the character up.
    void ResumeWalk();

    int64_t m_id = 0;  // the server id under which it gets messages from MoveDispatcher
    engine::Vec3 destination, moveDirection, lastPosition;
    float m_speedFactor = 1;
    MoveStatus m_serverStatus = MoveStatus::Stopped;  // the status that the server wants, until the character is there
    float yaw = 0;                                    // radians; which way it looks once it has stopped
};

}  // namespace QEND
