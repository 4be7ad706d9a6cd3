// Something round that stands in the way of agents. While it is carving, the navigation mesh has a hole around it; one
// that moves takes the hole along when it has come to rest.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace engine {

class NavigationObstacle : public Component {
public:
    static constexpr double patience = 0.5;  // seconds that it has to stand still after moving

    static void Describe(Type<NavigationObstacle>& type);

    float radius = 0.5f;  // its hole is no larger than 500
    bool carving = true;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Navigation;

    uint32_t hole_ = 0;
    float cutRadius_ = 0;
    Vec3 place_;
    double still_ = 0;  // the time from which on it counts as standing
    bool seen_ = false;
};

}  // namespace engine
