// A round thing that stands in the way of agents. While `carving` is true, the navigation mesh has a hole around it.
// When the obstacle moves, the hole closes; it opens at the new place once the obstacle stands still.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace engine {

class NavigationObstacle : public Component {
public:
    static constexpr double standStillSeconds = 0.5;  // seconds that it has to stand still after moving

    static void Describe(Type<NavigationObstacle>& type);

    float radius = 0.5f;  // in units; counts as at most 500
    bool carving = true;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Navigation;

    uint32_t hole_ = 0;
    float holeRadius_ = 0;
    Vec3 lastPosition_;
    double standsStillAt_ = 0;  // the time from which on it counts as standing
    bool hasLastPosition_ = false;
};

}  // namespace engine
