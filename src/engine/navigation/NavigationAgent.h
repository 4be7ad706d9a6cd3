// Walks its object to a place along the navigation mesh. Disabled, it leaves the object alone and still finds ways.
#pragma once

#include "engine/navigation/Navigation.h"

namespace engine {

class NavigationAgent : public Component {
public:
    static void Describe(Type<NavigationAgent>& type);

    float speed = 3.5f;
    // How quickly it takes up speed, and slows down before the end; up to the largest float for "at once".
    float acceleration = 8;

    // False, and nothing happens, for an agent that does not run, without a mesh, and without ground at the place.
    bool SetDestination(const Vec3& place);
    const Vec3& Destination() const { return destination_; }
    // Along the way, seen from above; 0 without one.
    float RemainingDistance() const;
    // False when the way ends short of the destination.
    bool PathComplete() const { return complete_; }

    // The corners of the way to a place; none when it leads nowhere near.
    std::vector<Vec3> FindPath(const Vec3& place) const;
    // Whether something on the mesh stands between the agent and a place.
    bool Obstructed(const Vec3& place) const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Navigation;
    void Walk(Navigation& navigation, float seconds);

    Vec3 destination_;
    std::vector<Vec3> corners_;  // still ahead, the next one last
    bool complete_ = true;
    float velocity_ = 0;
    Vec3 left_;             // where the last walk left the object
    uint32_t version_ = 0;  // of the ways that the path was found on
};

}  // namespace engine
