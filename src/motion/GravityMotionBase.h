// Moves a character through the air: thrown up, kept up by further hits, and down again on its back.
#pragma once

#include "engine/navigation/NavigationAgent.h"
#include "motion/IActorState.h"

namespace QEND {

class BehitState;

class GravityMotionBase : public engine::Component {
public:
    enum GravityMotionType : int32_t { GMT_NONE = 0, GMT_UP = 1, GMT_DOWN = 2, GMT_PUSH = 3 };
    struct Velocity {
        Velocity() = default;
        // Units a second, and degrees above the ground.
        Velocity(float speed, float degrees);

        // Returns the way within this time, in seconds.
        engine::Vec3 OffsetAfter(const engine::Vec3& forward, float gravity, float time) const;

        float value = 0, angle = 0;
        float vSubY = 0, vSubZ = 0;  // up, and along the ground
    };

    static void Describe(engine::Type<GravityMotionBase>& type);

    static constexpr float G_ACCE = 8;

    void Init();
    // Returns whether the character is in the air.
    bool isUseGravityState() const { return Running(); }
    // Throws the character up from the ground: `value` units a second, `angle` degrees above the ground.
    void StartHitToSky(float value, float angle);
    // Begins a new flight from the present place, if the character is in the air.
    void SetOriginV(float value, float angle);
    // Handles a hit on a character in the air.
    void DoBehit();
    float GetHeightToGround() const;

    void ExitBehitState();
    void BreakExitBehitState() { CancelScheduled<&GravityMotionBase::ExitBehitState>(); }
    // For scripts: MoveDistanceEnd keeps the character hanging in the air, AutoCancelStatic lets it fall again.
    void MoveDistanceEnd();
    void AutoCancelStatic();

    // Run only while the character flies.
    void OnFrame() override;
    void OnLateFrame() override;
    void OnCreated() override { SetEnabled(false); }
    void OnDisabled() override;

private:
    bool CanFlyTo(const engine::Vec3& from, const engine::Vec3& to) const;
    void DoOnGround();
    void LandAndSlideFromAttacker(const std::string& clip);
    void RestartClip(const char* clip);

    engine::Ref<ActorObj> m_actor;
    engine::Ref<BehitState> m_BehitState;
    Velocity m_originVelocity;
    double m_startMotionTime = 0;  // of the last launch
    engine::Vec3 m_startPos;
    float F_ACCE = 0;        // taken from gravity
    int32_t m_hitCount = 0;  // hits in this flight
    GravityMotionType m_gravityMotionType = GMT_NONE;
    engine::Vec3 m_flightForward;  // where the flight leads
    engine::Vec3 m_startToSkyPos;
    engine::Ref<engine::NavigationAgent> m_agent;  // switched off until the character is down again
};

}  // namespace QEND
