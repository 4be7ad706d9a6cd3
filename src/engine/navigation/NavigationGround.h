// Gives a scene its navigation mesh: a stored one, or one made from the scene's colliders when it is entered. One
// object of a scene carries it.
#pragma once

#include "engine/navigation/NavigationMesh.h"
#include "engine/object/Component.h"

namespace engine {

class NavigationGround : public Component {
public:
    static void Describe(Type<NavigationGround>& type);

    Ptr<NavigationMesh> mesh;

    void OnEnabled() override;
    void OnDisabled() override;
    // By now all colliders of the scene are there.
    void OnLevelLoaded() override { Build(); }
    void OnFirstFrame() override { Build(); }

private:
    void Build();
    bool built_ = false;
};

}  // namespace engine
