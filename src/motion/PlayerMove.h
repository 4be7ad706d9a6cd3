// Walks a player's body straight to a place or along a direction, as a capsule that meets walls and steps. By itself
// it is for scripts; the game uses PlayerAutoMove.
#pragma once

#include "engine/physics/CharacterController.h"
#include "engine/type/Callback.h"
#include "motion/IMove.h"

namespace QEND {

class PlayerMove : public IMove {
public:
    static void Describe(engine::Type<PlayerMove>& type);

    engine::Ref<engine::CharacterController> m_ch;
    engine::Vec3 m_dstPos;  // where it goes; (0, 0, 0) = nowhere
    engine::Vec3 m_dstDir;
    float m_speed = 6;

    void MovePos(const engine::Vec3& pos) override;
    void MoveDir(const engine::Vec3& dir) override;
    void MoveToDir(const engine::Vec3& dir);
    void RotateToDir(const engine::Vec3& dir) override;
    void Stop(bool isSendEvent) override;
    bool IsMoveDir() const override { return m_curTouchDir != engine::Vec3(); }
    void LookAtDir() override;
    void SetSpeed(float speed) override;
    float GetSpeed() const override { return m_speed; }
    void renwuzhixiangSetActive(bool) {}  // for scripts

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { m_dstPos = {}; }
};

// Walks a character over the navigation mesh, around everything that stands there: people in cutscenes, and characters
// that a script sends. `Stop` does nothing here: it goes on until it has arrived or its navigation agent is switched
// off.
class PlayerAutoMove : public PlayerMove {
public:
    static void Describe(engine::Type<PlayerAutoMove>& type);

    engine::Callback<void()> ArriveCB;

    void Init() override;
    void MovePos(const engine::Vec3& pos) override;
    void SetMoveSpeed(float fSpeed) override;
    void Stop(bool) override {}
    void SetSpeed(float) override {}

    void OnCreated() override { Init(); }
    void OnFrame() override {}
};

}  // namespace QEND
