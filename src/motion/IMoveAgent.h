// Walks one character: ActorObj tells it where to, and it puts the body there step by step.
#pragma once

#include <cmath>
#include <vector>

#include "engine/math/Rotation.h"
#include "engine/object/Component.h"
#include "motion/IPathFinder.h"

namespace QEND {

class ActorObj;

enum class MoveStatus : int32_t { Running = 0, Pause = 1, Stopped = 2, PrepareStop = 3 };

class IMoveAgent : public engine::Component {
public:
    static void Describe(engine::Type<IMoveAgent>& type);

    static constexpr float SyncPeriod = 0.2f;  // seconds between two reports of a walk that changes all the time

    engine::Ref<ActorObj> actorObj;
    engine::Ptr<IPathFinder> pathFinder;

    virtual void DoInit(ActorObj* actor);

    MoveStatus Status() const { return status; }
    // The character runs or stands accordingly.
    void SetStatus(MoveStatus value);
    virtual void Stop() { SetStatus(MoveStatus::Stopped); }

    // False when no way leads there.
    virtual bool MovePosition(const engine::Vec3& destination) { return (void)destination, false; }
    // A unit vector on the ground, again each frame.
    virtual void MoveDirection(const engine::Vec3& direction) { (void)direction; }
    // Only while it runs. None changes nothing.
    virtual void FaceTo(engine::SceneObject* target);
    virtual void FaceTo(const engine::Vec3& position);
    // Puts it where the server says, in the server's units.
    virtual void SetServerPosition(const engine::Vec2& position);
    // Tells the server which way it looks.
    virtual void SendDirection2Server(const engine::Quat& rotation) { (void)rotation; }
    // The points still to reach, the destination last.
    virtual std::vector<engine::Vec3> GetRestPath() const { return {}; }
    virtual std::vector<engine::Vec3> GetPath() const { return {}; }
    virtual float GetSpeed() const;
    bool IsBlocked(const engine::Vec3& position) const { return pathFinder && pathFinder->IsBlocked(position); }
    bool IsCanArrived(const engine::Vec3& position) const { return !IsBlocked(position); }

    // Heights do not count.
    static float XZDistance(const engine::Vec3& a, const engine::Vec3& b) { return std::hypot(a.x - b.x, a.z - b.z); }
    static float XZDistanceSqr(const engine::Vec3& a, const engine::Vec3& b) {
        return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z);
    }

    virtual void OnStatusChanged();
    // One step of the walk, in each frame in which it runs.
    virtual void UpdateImpl(float deltaTime) { (void)deltaTime; }
    void OnFrame() override;

protected:
    // On the ground there; where none is, it keeps its height.
    void PlaceAt(engine::Vec3 point);

    MoveStatus status = MoveStatus::Stopped;
};

}  // namespace QEND
