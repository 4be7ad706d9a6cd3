/*
 * Enters an obstacle in the shared Navigation's list while it is enabled; on disabling, its hole
 * is filled before it leaves the list.
 */
#include "engine/navigation/NavigationObstacle.h"

#include "engine/navigation/Navigation.h"

namespace engine {

void NavigationObstacle::Describe(Type<NavigationObstacle>& type) {
    type.Base<Component>().Fields<&NavigationObstacle::radius, &NavigationObstacle::carving>();
}

void NavigationObstacle::OnEnabled() {
    hasLastPosition_ = false;
    Shared<Navigation>().obstacles_.Add(*this);
}

void NavigationObstacle::OnDisabled() {
    auto& navigation = Shared<Navigation>();
    navigation.FillHole(*this);
    navigation.obstacles_.Remove(*this);
}

}  // namespace engine
