// Exchanges the component that moves the main camera: CameraCircle and CameraLookAtBoss show a boss, CameraFollow
// follows the player. A script begins, or a BossCameraTrigger in the scene; from then on each of them starts the next
// one.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace QEND {

class CameraBossProcedure : public engine::Component {
public:
    static void Describe(engine::Type<CameraBossProcedure>& type);

    // Starts CameraCircle. Like the other functions, it returns false only if there is no main camera.
    static bool ChangeToCameraCircleProcedure();
    static bool ChangeToCameraLookAtBossProcedure();
    bool ChangeToCameraCircleProcedureEx();  // starts CameraLookAtBoss at once, without the ride around the boss
    // Returns the camera to CameraFollow, with the settings that it had before.
    static bool ChangeToCameraFllowProcedure();
    // Returns whether the boss is still there. If he is gone, looks for another one, who counts from the next call on;
    // if there is none, CameraFollow gets the camera back.
    static bool UpdateBoss(engine::Ref<engine::Transform>& boss);
    // Puts the camera to `vCamera`, with a look at `vTarget`, until CameraFollow gets it back. A second call leaves it
    // where it is.
    bool ChangeToCameraFixedProcedure(const engine::Vec3& vCamera, const engine::Vec3& vTarget);
};

// Starts CameraCircle as soon as its scene begins.
class BossCameraTrigger : public engine::Component {
public:
    static void Describe(engine::Type<BossCameraTrigger>& type) { type.Base<engine::Component>(); }
    void OnFirstFrame() override { CameraBossProcedure::ChangeToCameraCircleProcedure(); }
};

// Puts the camera to a place where it stands still.
class CameraLookatPos : public engine::Component {
public:
    static void Describe(engine::Type<CameraLookatPos>& type);
    void SetCameraLookatPos(const engine::Vec3& vCamera, const engine::Vec3& vTarget);
};

}  // namespace QEND
