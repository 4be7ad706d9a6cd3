// Movements that a character doesn't make by itself: along the curves of its clips, back or into the air by a blow, or
// with a projectile that carries it. Also its colliders and rigid bodies.
#pragma once

#include <string>
#include <vector>

#include "engine/object/SceneObject.h"

namespace engine {
class RigidBody;
}  // namespace engine

namespace QEND {

class ActorObj;
class AnimationCurveBase;
class GravityMotionBase;
class HitFlyMotionBase;
struct CurveMoveParam;

class ActorForcedMotion {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorForcedMotion(ActorObj& actor);
    ~ActorForcedMotion();

    engine::Ptr<AnimationCurveBase> CurveMotion;
    engine::Ref<GravityMotionBase> AirMotion;
    // The first of the rigid bodies that fall by themselves in its death.
    engine::Ref<engine::RigidBody> FirstRagdollPart;
    bool HasRagdoll = false;
    bool IsCarried = false;  // a projectile takes it along; others leave it alone
    engine::Ref<engine::SceneObject> Carrier;
    bool IgnoresThrows = false;

    // AddMotionComponents is called once for each body, InitForSpawn each time that a character with it enters the
    // world.
    void AddMotionComponents();
    void InitForSpawn();
    // Ends every throw, pull and carry: the character dies or leaves, or the server has put it somewhere. In the air,
    // it begins to fall.
    void EndAllMotion();
    // Returns the height of the ground below the character, or above it if it is inside a hill; a bridge above it does
    // not count. 0 where there is no ground.
    float GroundHeightOrZero() const;
    void PutOnGround();

    // Marks the character as carried along by a projectile, which has to move it. With `ignoresThrows`, no blow can
    // throw it meanwhile.
    void SetCarrier(engine::SceneObject& carrier, bool ignoresThrows);
    void ClearCarrier();

    // Throws the character back to a place that the server has named, at `speed` units a second. The last parameter has
    // no effect.
    void KnockBack(ActorObj* attacker, int32_t speed, double destinationX, double destinationZ, int32_t);
    // Lets the character fall after a projectile has carried it.
    void FallDown();
    // Lets a dying character fly away from its attacker.
    void FlyAway(const std::string& durationClip, float distance, ActorObj* attacker);

    // Moves the character along the curves of a clip: to a point, or a distance back. The functions with a `param`
    // return a number for EndCurveMove; -1 if the move doesn't begin. StartCurveMove takes (0, 0, 0) for the place to
    // which the clip itself leads.
    void MoveAlongClipCurveTo(const std::string& clip, const engine::Vec3& destination);
    // Moves away from the attacker while a hit shows, else backwards. The last parameter has no effect.
    void PushBackAlongClipCurve(const std::string& clip, float distance, bool);
    int32_t StartCurveMove(const std::string& clip, engine::Vec3 destinationOrZero,
                           const engine::Ptr<CurveMoveParam>& param);
    int32_t StartCurveMoveBack(const std::string& clip, float distance, const engine::Ptr<CurveMoveParam>& param);
    // EndCurveMove leaves the character where it is, JumpToCurveMoveEnd puts it at the end of the way in the next
    // frame.
    void EndCurveMove(int32_t moveNumber);
    void JumpToCurveMoveEnd();
    float ClipMoveDistance(const std::string& clip) const;
    bool MayStartCurveMove() const { return m_mayStartCurveMove; }
    void AllowCurveMoves() { m_mayStartCurveMove = true; }
    void StopAndForbidCurveMoves();

    void SetUpRagdoll();
    void StartRagdoll(float upForce, float backForce, float rightForce);
    // Switches the character's colliders on or off. Returns false if it has none.
    bool TrySetCollidersEnabled(bool enabled);

private:
    bool DisableColliders() { return TrySetCollidersEnabled(false); }
    bool EnableColliders() { return TrySetCollidersEnabled(true); }
    void NoOpRagdollDeath(float) {}  // for scripts
    int32_t StartCurveMoveIfAllowed(const std::string& clip, const engine::Vec3& destination,
                                    const engine::Ptr<CurveMoveParam>& param);

    ActorObj* m_actor;
    engine::Ref<HitFlyMotionBase> m_flight;
    std::vector<engine::Ref<engine::Collider>> m_colliders;
    bool m_mayStartCurveMove = true;
    // The number of the last move; each gets a new one, so that nobody ends the move of another.
    int32_t m_lastMoveNumber = 0;
};

}  // namespace QEND
