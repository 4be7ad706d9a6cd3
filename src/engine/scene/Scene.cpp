/*
 * Holds root objects until the game takes them over or the scene is released, which destroys them.
 */
#include "engine/scene/Scene.h"

#include "engine/object/Runtime.h"

namespace engine {

std::vector<SceneObject*> Scene::Roots() const {
    std::vector<SceneObject*> roots;
    for (const auto& root : roots_) roots.push_back(root.Get());
    return roots;
}

std::vector<SceneObject*> Scene::ReleaseRoots() {
    auto roots = Roots();
    // Emptied here, so that the destructor's `Release` finds nothing to destroy.
    roots_.clear();
    MarkReleased();
    return roots;
}

void Scene::Release() {
    MarkReleased();
    if (!Runtime::HasCurrent()) return;
    for (const auto& root : roots_) Runtime::Current().DestroyNow(root);
    roots_.clear();
}

}  // namespace engine
