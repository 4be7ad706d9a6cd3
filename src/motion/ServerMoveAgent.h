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

    // The server's word, in our units: x and z, and radians.
    void OnMoveTo(const engine::Vec2& from, const engine::Vec2& to);
    void OnMonsterMoveTo(const engine::Vec2& to);
    void OnMoveStop(const engine::Vec2& stopPos, float stopDir);
    void OnChangeDir(float dir);
    // A blow or a skill of its own takes it there, and it walks if that comes to nothing.
    void Expect(const engine::Vec2& place);
    void SetServerPosition(const engine::Vec2& position) override;

    std::vector<engine::Vec3> GetRestPath() const override {
        return m_wanted == MoveStatus::Stopped ? std::vector<engine::Vec3>() : std::vector{destination};
    }
    void OnFrame() override;
    void OnDisabled() override;

protected:
    void UpdateImpl(float deltaTime) override;

private:
    // `way` is how far the server's own character has to go; 0 = unknown.
    void OnSynchronize(const engine::Vec2& to, float way, MoveStatus state);
    void Aim();
    // After what has held it up.
    void GoOn();

    int64_t m_id = 0;  // under which it hears the server
    engine::Vec3 destination, moveDirection, lastPosition;
    float m_haste = 1;                          // times its speed
    MoveStatus m_wanted = MoveStatus::Stopped;  // what the server has it do, until it is there
    float yaw = 0;                              // for the end of a stop
};

}  // namespace QEND
