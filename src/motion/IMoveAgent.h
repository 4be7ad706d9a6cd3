// Walks one character: ActorObj tells it where to, and it puts the body there step by step.
#pragma once

#include <vector>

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
    // The points still to reach, the destination last.
    virtual std::vector<engine::Vec3> GetRestPath() const { return {}; }
    virtual float GetSpeed() const;
    bool IsCanArrived(const engine::Vec3& position) const { return !pathFinder || !pathFinder->IsBlocked(position); }

    void OnFrame() override;

protected:
    virtual void UpdateImpl(float deltaTime) { (void)deltaTime; }

    MoveStatus status = MoveStatus::Stopped;
};

}  // namespace QEND
