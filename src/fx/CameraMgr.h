// Gives access to the main camera, and pauses the fight while a boss comes in. CoreEntry::gCameraMgr returns this
// object.
#pragma once

#include "engine/render/Camera.h"

namespace QEND {

class CameraFollow;

class CameraMgr : public engine::Component {
public:
    static void Describe(engine::Type<CameraMgr>& type);

    // Returns the main camera, also when it is switched off; null while the scene has none.
    engine::Ref<engine::Camera> MainCamera();
    // Returns the component that makes the main camera follow the player; null without one.
    engine::Ref<CameraFollow> FindFollowCamera();
    // Returns the main player's transform; null without him.
    static engine::Transform* FindPlayerTransform();
    // Turns a direction on the screen, as of the joystick, into one on the ground: up leads away from the main camera.
    // The length of the result is 1, or 0 without a camera or a direction.
    engine::Vec3 ScreenToGroundDirection(engine::Vec2 screenDirection);

    // Pauses the fight when a boss comes in; the camera doesn't move. GE_TASK_Camera_Focus is raised when the player
    // has looked at him, and moveToPlayer lets the fight go on. FastMoveToTarget does the same, but without waiting
    // until the scene has been loaded, and without ending the pose in which the boss comes. Without the boss, or a
    // camera that follows the player, nothing is paused.
    void moveToTarget(int32_t resID);
    engine::Task _moveToTarget(int32_t resID);
    void FastMoveToTarget(int32_t resID);
    engine::Task _FastMoveToTarget(int32_t cfgID);
    // Moves the camera back to the player, from wherever it is. The fight is paused on the way; then it goes on, even
    // if a script had stopped it before.
    void moveToPlayer();
    engine::Task _moveToPlayer();
    // Pauses the fight for some 4 seconds, once the scene is loaded. Then it goes on, even if a script had stopped it
    // before.
    engine::Task _bossEnter(int32_t resID);

private:
    // Ends when the player has looked at the boss. The fight stays paused until moveToPlayer is called.
    engine::Task PauseFightForBoss(engine::Ref<engine::SceneObject> boss);

    engine::Ref<engine::Camera> mainCamera;
    engine::Ref<engine::SceneObject> m_bossObj;  // the boss who comes in now
    std::shared_ptr<void> m_pause;               // pauses the fight until the camera moves back
    // For scripts: a camera speed for the distance of the last boss, and the camera's distance and height when he came.
    int32_t cameraSpeed = 8;
    float lastDistance = 12, lastHeight = 12;
};

}  // namespace QEND
