// Stands behind the player with a look at the boss whom he fights, and stays in reach when he goes round him or under
// him, or when the boss leaps into the air. Blows do not shake it.
#pragma once

#include "core/EventMgr.h"
#include "fx/CameraBase.h"

namespace QEND {

class CameraLookAtBoss : public CameraBase {
public:
    enum class ST : int32_t {
        SmoothDamp = 0,    // behind the player
        EnterMinDist = 1,  // he stands under the boss: the camera waits
        Circle = 2,        // around the boss until it is behind the player again
        ResetSmoothDamp = 3,
        CameraBossCorrect = 4,  // away from a boss who has come too near
        BossToSky = 5,          // it keeps its place beside the player and looks to where the boss has left the ground
        BossToSkyEnd = 6
    };

    static void Describe(engine::Type<CameraLookAtBoss>& type);

    float m_height = 13;  // in the world
    // From the player and from the boss, and how near the player comes to him before the camera waits.
    float distwithplayer = 13, distwithcamera = 15, minDist = 3.2f;
    float distanceSnapTime = 0.3f;  // seconds that it takes to get there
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
    void MoveTo(const engine::Vec3& goal, float time, bool upToo = true);
    void LookAtGround(const engine::Vec3& place);
    void StayBeside(const engine::Vec3& boss);
    // The player has come out from under the boss: the camera follows him, or first goes round until it is behind him.
    void LeaveCloseRange(float turn);

    engine::Ref<engine::Transform> m_playertransform, m_monstertransform;
    bool m_bActive = false;  // somebody else places the camera
    float currentX = 0, currentY = 0, currentZ = 0;
    float xVelocity = 0, yVelocity = 0, zVelocity = 0;
    engine::Vec3 cmaera2player, player2monster;  // while the boss is in the air
    engine::Vec3 m_monsterOldPositon;            // from where he leapt
};

}  // namespace QEND
