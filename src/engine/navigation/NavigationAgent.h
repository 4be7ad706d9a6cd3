// Walks its object to a place along the navigation mesh. While it is disabled, it doesn't move the object, but still
// finds paths.
#pragma once

#include "engine/navigation/Navigation.h"

namespace engine {

class NavigationAgent : public Component {
public:
    static void Describe(Type<NavigationAgent>& type);

    float speed = 3.5f;  // units a second
    // The change of speed at the start of the way and before its end, in units per squared second. A very large number
    // means at once.
    float acceleration = 8;

    // Starts to walk to a place. Returns false and changes nothing if the agent is disabled or inactive, if there is no
    // mesh, or if the agent or the place is off the mesh: more than 2 units beside it, or 4 above or below.
    bool SetDestination(const Vec3& destination);
    const Vec3& Destination() const { return destination_; }
    // The length of the path that is left, as seen from above; 0 without a path.
    float RemainingDistance() const;
    // False if the path ends short of the destination.
    bool PathComplete() const { return isPathComplete_; }

    // Returns the corners of the way to a place, or to the nearest point that can be reached. Returns none without a
    // mesh, or when the agent or the place is off the mesh (see SetDestination).
    std::vector<Vec3> FindPath(const Vec3& destination) const;
    // Returns whether something on the mesh stands between the agent and a place.
    bool Obstructed(const Vec3& point) const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Navigation;
    void Walk(Navigation& navigation, float seconds);

    Vec3 destination_;
    std::vector<Vec3> cornersAhead_;  // those that are still ahead; the next one is at the end
    bool isPathComplete_ = true;
    float currentSpeed_ = 0;
    Vec3 lastPosition_;         // where the agent has put the object last
    uint32_t pathVersion_ = 0;  // the version of Navigation for which the path was found
};

}  // namespace engine
