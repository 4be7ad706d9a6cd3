#include "engine/navigation/NavigationAgent.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"

namespace engine {
namespace {

constexpr float turnSpeed = 720;  // degrees a second

Vec3 Flat(const Vec3& way) { return {way.x, 0, way.z}; }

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
    corners_.clear();
    complete_ = true;
    velocity_ = 0;
}

bool NavigationAgent::SetDestination(const Vec3& place) {
    if (!Running()) return false;
    auto& navigation = Shared<Navigation>();
    auto path = navigation.FindPath(GetTransform().Position(), place);
    if (path.corners.empty()) return false;
    destination_ = place;
    complete_ = path.complete;
    corners_ = std::move(path.corners);
    std::ranges::reverse(corners_);
    corners_.pop_back();  // the start
    lastPosition_ = GetTransform().Position();
    version_ = navigation.Version();
    return true;
}

float NavigationAgent::RemainingDistance() const {
    float distance = 0;
    Vec3 at = GetTransform().Position();
    for (auto corner = corners_.rbegin(); corner != corners_.rend(); ++corner) {
        distance += Length(Flat(*corner - at));
        at = *corner;
    }
    return distance;
}

std::vector<Vec3> NavigationAgent::FindPath(const Vec3& place) const {
    return Shared<Navigation>().FindPath(GetTransform().Position(), place).corners;
}

bool NavigationAgent::Obstructed(const Vec3& place) const {
    return Shared<Navigation>().Obstruction(GetTransform().Position(), place).has_value();
}

void NavigationAgent::Walk(Navigation& navigation, float seconds) {
    if (corners_.empty()) return;
    Transform& transform = GetTransform();
    // Somebody else may have moved the object, or the mesh may have changed: then the path is found anew.
    bool strayed = Length(Flat(transform.Position() - lastPosition_)) > 0.1f;
    if ((strayed || version_ != navigation.Version()) && !SetDestination(destination_)) corners_.clear();

    // In double precision, since an acceleration may be as large as a float can be.
    double gain = double{acceleration} * seconds, braking = std::sqrt(2.0 * acceleration * RemainingDistance());
    velocity_ = static_cast<float>(std::min({double{speed}, velocity_ + gain, std::max(braking, gain)}));
    Vec3 from = transform.Position(), at = from;
    float distanceLeft = velocity_ * seconds;
    while (distanceLeft > 0 && !corners_.empty()) {
        float distance = Length(Flat(corners_.back() - at));
        at = distance > distanceLeft ? Lerp(at, corners_.back(), distanceLeft / distance) : corners_.back();
        if (distance <= distanceLeft) corners_.pop_back();
        distanceLeft -= distance;
    }
    // The mesh knows heights only roughly, so the ground's colliders give the exact one.
    constexpr float off = 1;
    auto ground = Shared<Physics>().Cast({at + axis::Up * off, -axis::Up}, 2 * off, LayerMask({"ground"}));
    if (ground) at.y = ground->point.y;
    transform.SetPosition(at);
    lastPosition_ = at;
    if (corners_.empty()) velocity_ = 0;

    Vec3 direction = Flat(at - from);
    if (SquaredLength(direction) < 1e-8f) return;
    Quat facing = FromLook(direction);
    float angle = Angle(transform.Rotation(), facing);
    transform.SetRotation(Slerp(transform.Rotation(), facing, turnSpeed * seconds / std::max(angle, 1e-3f)));
}

}  // namespace engine
