// Walks a monster over the navigation mesh. For monsters whose template has this component, and that a script sends.
#pragma once

#include <vector>

#include "motion/IMove.h"

namespace QEND {

class ActorObj;

class MonsterMove : public IMove {
public:
    static void Describe(engine::Type<MonsterMove>& type);

    void Init() override;
    bool CanArrived(const engine::Vec3& pos) override;
    void MovePos(const engine::Vec3& pos) override;
    void Stop(bool isSendEvent) override;
    void SetSpeed(float speed) override;
    float GetSpeed() const override { return m_agent ? m_agent->speed : 0; }
    // Called a moment after MovePos, when the agent has found its way.
    void BeginRun();

    void OnCreated() override;
    void OnFrame() override;
    // Stops: the next character with this body has not been sent anywhere.
    void OnDisabled() override;

private:
    engine::Ref<ActorObj> m_ActorBase;
    bool m_isRuning = false;
    float fRemainPath = 0;  // the way that was left a frame ago
    engine::Vec3 m_dstPos;
};

// Takes only the way from the mesh, and walks it at a pace of its own.
class MonsterMoveEx : public IMove {
public:
    static void Describe(engine::Type<MonsterMoveEx>& type);

    void MovePos(const engine::Vec3& pos) override;

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool m_isRuning = false;
    double m_startTime = 0;                // of the present leg
    std::vector<engine::Vec3> m_listPath;  // the corners from the present leg's start on
};

}  // namespace QEND
