// Gives the main camera to those that show a boss, and back to the one that follows the player. A script begins, or a
// BossCameraTrigger in the scene; from there on the cameras pass each other on.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace QEND {

class CameraBossProcedure : public engine::Component {
public:
    static void Describe(engine::Type<CameraBossProcedure>& type);

    // All of them are false only without a main camera.
    static bool ChangeToCameraCircleProcedure();
    static bool ChangeToCameraLookAtBossProcedure();
    bool ChangeToCameraCircleProcedureEx();  // without the ride around the boss
    // The player gets his camera back as it was, whatever had it.
    static bool ChangeToCameraFllowProcedure();
    // Where the boss is whom a camera looks at. When he has gone, and no other has come, the player gets his camera
    // back.
    static engine::Transform* FollowBoss(engine::Ref<engine::Transform>& boss);
    // Once; the next call leaves it where it is.
    bool ChangeToCameraFixedProcedure(const engine::Vec3& vCamera, const engine::Vec3& vTarget);
};

// Begins the sequence.
class BossCameraTrigger : public engine::Component {
public:
    static void Describe(engine::Type<BossCameraTrigger>& type) { type.Base<engine::Component>(); }
    void OnFirstFrame() override { CameraBossProcedure::ChangeToCameraCircleProcedure(); }
};

// Stands still.
class CameraLookatPos : public engine::Component {
public:
    static void Describe(engine::Type<CameraLookatPos>& type);
    void SetCameraLookatPos(const engine::Vec3& vCamera, const engine::Vec3& vTarget);
};

}  // namespace QEND
