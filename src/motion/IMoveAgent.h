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
    // Sets the status, and makes the character run or stand accordingly.
    void ApplyStatus(MoveStatus value);
    virtual void Stop() { ApplyStatus(MoveStatus::Stopped); }

    // Walks to a place. Returns false if no way leads there.
    virtual bool MovePosition(const engine::Vec3& destination) { return (void)destination, false; }
    // Walks along a unit vector on the ground. Has to be called in each frame.
    virtual void MoveDirection(const engine::Vec3& direction) { (void)direction; }
    // Turns the character to the object while it runs (MoveController: at any time), or to the place at any time. Null
    // changes nothing.
    virtual void FaceTo(engine::SceneObject* target);
    virtual void FaceTo(const engine::Vec3& position);
    // Puts the character where the server says, in the server's units.
    virtual void SetServerPosition(const engine::Vec2& position);
    // Tells the server which way it looks.
    virtual void SendDirection2Server(const engine::Quat& rotation) { (void)rotation; }
    // Returns the points that are still to be reached, the destination last.
    virtual std::vector<engine::Vec3> GetRestPath() const { return {}; }
    virtual std::vector<engine::Vec3> GetPath() const { return {}; }
    virtual float GetSpeed() const;
    bool IsBlocked(const engine::Vec3& position) const { return pathFinder && pathFinder->IsBlocked(position); }
    bool IsCanArrived(const engine::Vec3& position) const { return !IsBlocked(position); }

    // Returns the distance on the ground; heights do not count.
    static float XZDistance(const engine::Vec3& a, const engine::Vec3& b) { return std::hypot(a.x - b.x, a.z - b.z); }
    static float XZDistanceSqr(const engine::Vec3& a, const engine::Vec3& b) {
        return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z);
    }

    virtual void OnStatusChanged();
    // Makes one step of the walk. Called in each frame in which the character runs.
    virtual void UpdateImpl(float deltaTime) { (void)deltaTime; }
    void OnFrame() override;

protected:
    // Puts the character onto the ground at this place. Where there is none, `point` keeps its height.
    void PlaceOnGround(engine::Vec3 point);

    MoveStatus status = MoveStatus::Stopped;
};

}  // namespace QEND
