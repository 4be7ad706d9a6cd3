// What throws a character about: the server, the curves of its clips, blows into the air, whatever carries it off. And
// its place in physics.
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

class ActorThrows {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorThrows(ActorObj& actor);
    ~ActorThrows();

    engine::Ptr<AnimationCurveBase> Curves;
    engine::Ref<GravityMotionBase> Air;
    engine::Ref<engine::RigidBody> Limb;  // the first that falls by itself in its death
    bool HasLimbs = false;
    bool IsCarried = false;  // off by something that flies past; the next one leaves it alone
    engine::Ref<engine::SceneObject> Carrier;
    bool IgnoresBlows = false;

    // Once for each body, and for each stay in the world.
    void Find();
    void Begin();
    // Whatever throws, pulls or carries it lets go: it dies or leaves, or the server has put it somewhere. Who is up in
    // the air falls.
    void End();
    // How high the ground is on which it comes down, whatever hangs above it. 0 without one, as for all who come.
    float GroundBelow() const;
    void Land();

    // Off by something that flies past. It may be kept from all else meanwhile.
    void Carry(engine::SceneObject& by, bool holds);
    void LetGo();

    // By the server.
    void HitBack(ActorObj* attacker, int32_t speed, double x, double y, int32_t time);
    // By a projectile that carried it and lets go.
    void FallDown();
    // Dying.
    void FlyAway(const std::string& clip, float distance, ActorObj* attacker);

    // Along the curves of a clip: to a point, or so far back. Moves with a `param` have numbers; -1 when none begins.
    void MoveTo(const std::string& clip, const engine::Vec3& to);
    void MoveBack(const std::string& clip, float distance, bool hitBack);
    int32_t StartMove(const std::string& clip, engine::Vec3 to, const engine::Ptr<CurveMoveParam>& param);
    int32_t StartMoveBack(const std::string& clip, float distance, const engine::Ptr<CurveMoveParam>& param);
    void EndMove(int32_t number);
    void EndMoves();
    float WayOf(const std::string& clip) const;
    bool MayStart() const { return m_mayStart; }
    void AllowMoves() { m_mayStart = true; }
    void ForbidMoves();

    void HoldLimbs();
    void DropLimbs(float up, float back, float right);
    // False when it has no colliders.
    bool EnableColliders(bool enabled);

private:
    template <bool enabled>
    bool Collide() {
        return EnableColliders(enabled);
    }
    void LeaveLimbs(float) {}  // for scripts
    int32_t Start(const std::string& clip, const engine::Vec3& to, const engine::Ptr<CurveMoveParam>& param);

    ActorObj* m_actor;
    engine::Ref<HitFlyMotionBase> m_flight;
    std::vector<engine::Ref<engine::Collider>> m_colliders;
    bool m_mayStart = true;
    int32_t m_last = 0;  // grows, so that nobody ends the move of another
};

}  // namespace QEND
