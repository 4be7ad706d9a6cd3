// Keeps the main camera behind the player, with a look at the boss whom he fights. It stays near him when he goes
// around the boss or under him, and when the boss leaps into the air. Blows do not shake it.
#pragma once

#include "core/EventMgr.h"
#include "fx/CameraBase.h"

namespace QEND {

class CameraLookAtBoss : public CameraBase {
public:
    enum class ST : int32_t {
        SmoothDamp = 0,    // the camera stands behind the player
        EnterMinDist = 1,  // the player stands under the boss: the camera waits
        Circle = 2,        // the camera goes around the boss until it is behind the player again
        ResetSmoothDamp = 3,
        CameraBossCorrect = 4,  // the camera moves away from a boss who has come too near
        BossToSky = 5,  // the boss is in the air: the camera keeps its place beside the player, and its direction
        BossToSkyEnd = 6
    };

    static void Describe(engine::Type<CameraLookAtBoss>& type);

    float m_height = 13;  // the camera's height in the world
    // The distances of the camera from the player and from the boss, and how near the player comes to the boss before
    // the camera waits.
    float distwithplayer = 13, distwithcamera = 15, minDist = 3.2f;
    float distanceSnapTime = 0.3f;  // seconds that the camera takes to get to its place
    ST sta = ST::SmoothDamp;

    engine::Transform& UpdateMainCameraTransform() override;
    bool IsDisableCameraShake() const override { return true; }
    void MonsterDeathProcedure();
    void NotFoundMonsterProcedure();
    void EventFunction(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    void StepAtFixedHeight(const engine::Vec3& goal, float springSeconds, bool stepsCurrentY = true);
    void LookAtFixedHeight(const engine::Vec3& place);
    // Called when the boss leaps or dies. The camera then keeps farther from the player. While the boss is in the air,
    // it keeps its present place beside him.
    void StartWideView(const engine::Vec3& bossPosition);
    // Called when the player has come out from under the boss. The camera follows him, or first goes round until it is
    // behind him.
    void StartFollowOrCircle(float degreesFromBehind);

    engine::Ref<engine::Transform> m_playertransform, m_monstertransform;
    bool m_bActive = false;  // another component places the camera
    float currentX = 0, currentZ = 0;
    float currentY = 0;  // only for scripts: the camera stands at m_height
    float xVelocity = 0, yVelocity = 0, zVelocity = 0;
    // The offsets from the player to the camera and from the boss to the player, while the boss is in the air.
    engine::Vec3 cmaera2player, player2monster;
    engine::Vec3 m_monsterOldPositon;  // where the boss has left the ground
};

}  // namespace QEND
