// The way to the main camera, and what it is told to look at. Reached through CoreEntry::gCameraMgr.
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
    // The way on the ground that a push on the screen means to the player: up leads away from the main camera. Length
    // 1, or 0 without a camera or a push.
    engine::Vec3 GroundDirection(engine::Vec2 push);

    // Back to the player, from wherever it was taken; the game is paused on the way.
    void moveToPlayer();
    engine::Task _moveToPlayer();

private:
    engine::Ref<engine::Camera> mainCamera;
};

}  // namespace QEND
