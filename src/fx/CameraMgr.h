// The way to the main camera, and the pause of the fight while a boss comes in. Reached through CoreEntry::gCameraMgr.
#pragma once

#include "engine/render/Camera.h"

namespace QEND {

class CameraFollow;

class CameraMgr : public engine::Component {
public:
    static void Describe(engine::Type<CameraMgr>& type);

    // None while the scene has none; also when it is switched off.
    engine::Ref<engine::Camera> MainCamera();
    // What has it follow the player; none when nothing does.
    engine::Ref<CameraFollow> Follow();
    // Where the main player is; none without him.
    static engine::Transform* PlayerPlace();
    // The way on the ground that a push on the screen means to the player: up leads away from the main camera. Length
    // 1, or 0 without a camera or a push.
    engine::Vec3 GroundDirection(engine::Vec2 push);

    // A boss comes in: the fight pauses, and no camera moves. GE_TASK_Camera_Focus tells when he has been looked at;
    // moveToPlayer lets the fight go on. The first waits until the scene stands, and ends the pose in which the boss
    // comes.
    void moveToTarget(int32_t resID);
    engine::Task _moveToTarget(int32_t resID);
    void FastMoveToTarget(int32_t resID);
    engine::Task _FastMoveToTarget(int32_t cfgID);
    // Back to the player, from wherever it was taken; the game is paused on the way.
    void moveToPlayer();
    engine::Task _moveToPlayer();
    // Only the pause.
    engine::Task _bossEnter(int32_t resID);

private:
    engine::Task HoldFor(engine::Ref<engine::SceneObject> boss);

    engine::Ref<engine::Camera> mainCamera;
    engine::Ref<engine::SceneObject> m_bossObj;  // who comes in now
    std::shared_ptr<void> m_pause;               // of the fight, until the way back begins
    // As the last boss found it.
    int32_t cameraSpeed = 8;
    float lastDistance = 12, lastHeight = 12;
};

}  // namespace QEND
