// Gives a scene its navigation mesh: a stored one, or one made from the scene's colliders when it is entered. Only one
// object of a scene has this component.
#pragma once

#include "engine/navigation/NavigationMesh.h"
#include "engine/object/Component.h"

namespace engine {

class NavigationGround : public Component {
public:
    static void Describe(Type<NavigationGround>& type);

    Ptr<NavigationMesh> mesh;  // none = made from the scene's colliders

    void OnEnabled() override;
    void OnDisabled() override;
    // All colliders of the scene are there when these are called.
    void OnLevelLoaded() override { BuildMeshOnce(); }
    void OnFirstFrame() override { BuildMeshOnce(); }

private:
    void BuildMeshOnce();
    bool built_ = false;
};

}  // namespace engine
