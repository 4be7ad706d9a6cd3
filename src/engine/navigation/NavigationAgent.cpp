/*
 * Moves an object along corners that Navigation has found. SetDestination stores them as a stack,
 * and Navigation calls Walk for the enabled agents in each step that takes time, which removes the
 * corners it passes. lastPosition_ and pathVersion_ tell Walk whether the path still fits the
 * object and the mesh; if not, it calls SetDestination again with the same destination.
 */
#include "engine/navigation/NavigationAgent.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"

namespace engine {
namespace {

constexpr float turnSpeed = 720;  // degrees a second

Vec3 Horizontal(const Vec3& offset) { return {offset.x, 0, offset.z}; }

}  // namespace

void NavigationAgent::Describe(Type<NavigationAgent>& type) {
    type.Base<Component>()
        .Fields<&NavigationAgent::speed, &NavigationAgent::acceleration>()
        .Property("destination", &NavigationAgent::Destination)
        .Property("remainingDistance", &NavigationAgent::RemainingDistance)
        .Property("pathComplete", &NavigationAgent::PathComplete)
        .Methods<&NavigationAgent::SetDestination, &NavigationAgent::FindPath, &NavigationAgent::Obstructed>();
}

void NavigationAgent::OnEnabled() { Shared<Navigation>().agents_.Add(*this); }

void NavigationAgent::OnDisabled() {
    Shared<Navigation>().agents_.Remove(*this);
    // Without corners, Walk returns at once, so an agent that is enabled again stands still until
    // it gets a destination.
    cornersAhead_.clear();
    isPathComplete_ = true;
    currentSpeed_ = 0;
}

bool NavigationAgent::SetDestination(const Vec3& destination) {
    if (!Running()) return false;
    auto& navigation = Shared<Navigation>();
    auto path = navigation.FindPath(GetTransform().Position(), destination);
    if (path.corners.empty()) return false;
    destination_ = destination;
    isPathComplete_ = path.complete;
    cornersAhead_ = std::move(path.corners);
    // Reversed, so that a passed corner can be taken off the end cheaply: the path A, B, C becomes
    // C, B once the start A is removed.
    std::ranges::reverse(cornersAhead_);
    cornersAhead_.pop_back();  // the start
    lastPosition_ = GetTransform().Position();
    // Read after the search, because FindPath may carry out hole changes and raise the version. An
    // older number would make Walk search again for nothing.
    pathVersion_ = navigation.Version();
    return true;
}

float NavigationAgent::RemainingDistance() const {
    float distance = 0;
    Vec3 at = GetTransform().Position();
    for (auto corner = cornersAhead_.rbegin(); corner != cornersAhead_.rend(); ++corner) {
        distance += Length(Horizontal(*corner - at));
        at = *corner;
    }
    return distance;
}

std::vector<Vec3> NavigationAgent::FindPath(const Vec3& destination) const {
    return Shared<Navigation>().FindPath(GetTransform().Position(), destination).corners;
}

bool NavigationAgent::Obstructed(const Vec3& point) const {
    return Shared<Navigation>().Obstruction(GetTransform().Position(), point).has_value();
}

void NavigationAgent::Walk(Navigation& navigation, float seconds) {
    if (cornersAhead_.empty()) return;
    Transform& transform = GetTransform();
    // Somebody else may have moved the object, or the mesh may have changed: then the path is found anew.
    bool wasMoved = Length(Horizontal(transform.Position() - lastPosition_)) > 0.1f;
    if ((wasMoved || pathVersion_ != navigation.Version()) && !SetDestination(destination_)) cornersAhead_.clear();

    // In double precision, since an acceleration may be as large as a float can be.
    double speedGain = double{acceleration} * seconds,
           maxBrakingSpeed = std::sqrt(2.0 * acceleration * RemainingDistance());
    // The speed from which the agent can still stop in distance d is the root of 2 * acceleration
    // * d: with 8 and 0.25 units left, 2 units a second. It falls to 0 at the end, so one step's
    // gain is the least limit; otherwise the agent would hardly arrive.
    currentSpeed_ =
        static_cast<float>(std::min({double{speed}, currentSpeed_ + speedGain, std::max(maxBrakingSpeed, speedGain)}));
    Vec3 from = transform.Position(), at = from;
    float distanceLeft = currentSpeed_ * seconds;
    // One step may pass several corners. With 0.5 to go and the next corner 0.2 away, the other
    // 0.3 lead towards the corner after it. A corner at distance 0 is simply removed, so nothing
    // is divided by 0.
    while (distanceLeft > 0 && !cornersAhead_.empty()) {
        float distance = Length(Horizontal(cornersAhead_.back() - at));
        at = distance > distanceLeft ? Lerp(at, cornersAhead_.back(), distanceLeft / distance) : cornersAhead_.back();
        if (distance <= distanceLeft) cornersAhead_.pop_back();
        distanceLeft -= distance;
    }
    // The mesh knows heights only roughly, so the ground's colliders give the exact one.
    constexpr float probeHeight = 1;
    // The ray covers 1 unit above to 1 unit below the point. If it hits nothing, the height of the
    // path stays.
    auto ground =
        Shared<Physics>().Cast({at + axis::Up * probeHeight, -axis::Up}, 2 * probeHeight, LayerMask({"ground"}));
    if (ground) at.y = ground->point.y;
    transform.SetPosition(at);
    // Notes the agent's own move, so that the next Walk doesn't take it for one by somebody else.
    lastPosition_ = at;
    if (cornersAhead_.empty()) currentSpeed_ = 0;

    Vec3 direction = Horizontal(at - from);
    // A step this short gives no usable direction, so the object keeps its rotation.
    if (SquaredLength(direction) < 1e-8f) return;
    Quat facing = FromLook(direction);
    float angle = Angle(transform.Rotation(), facing);
    // The share of the turn that fits into this step: at 0.02 seconds, 14.4 of 90 degrees are
    // 0.16. The lower limit avoids a division by 0 when the object already faces that way.
    transform.SetRotation(Slerp(transform.Rotation(), facing, turnSpeed * seconds / std::max(angle, 1e-3f)));
}

}  // namespace engine
