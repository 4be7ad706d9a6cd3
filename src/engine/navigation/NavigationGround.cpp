/*
 * Hands its mesh to Navigation while it is enabled, and builds one from the active trees of the
 * scene if it has none.
 */
#include "engine/navigation/NavigationGround.h"

#include "engine/navigation/Navigation.h"

namespace engine {

void NavigationGround::Describe(Type<NavigationGround>& type) {
    type.Base<Component>().Fields<&NavigationGround::mesh>();
}

void NavigationGround::OnEnabled() {
    if (mesh) Shared<Navigation>().SetMesh(mesh);
}

void NavigationGround::OnDisabled() { Shared<Navigation>().SetMesh(nullptr); }

void NavigationGround::BuildMeshOnce() {
    if (mesh || built_ || !Running()) return;
    // Set before the result is known: a scene without ground yields no mesh, and the second call
    // would otherwise build again in vain.
    built_ = true;
    std::vector<SceneObject*> roots;
    for (SceneObject* object : Runtime::Current().Objects()) {
        if (object->ActiveInHierarchy() && !object->Parent()) roots.push_back(object);
    }
    mesh = NavigationMesh::Build(roots);
    Shared<Navigation>().SetMesh(mesh);
}

}  // namespace engine
