// The objects of a scene file, made but not yet part of the game. `Scenes` loads and enters them.
#pragma once

#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/object/SceneObject.h"

namespace engine {

class Scene : public Asset {
public:
    static void Describe(Type<Scene>& type) { type.Base<Asset>(); }
    explicit Scene(const std::vector<SceneObject*>& roots) : roots_(roots.begin(), roots.end()) {}
    Scene(const Scene&) = delete;
    ~Scene() override { Release(); }

    // The scene's root objects, which are not yet part of the game.
    std::vector<SceneObject*> Roots() const;
    // Hands the root objects over to the caller, who makes them part of the game. The scene is released thereby, so
    // this works only once.
    std::vector<SceneObject*> ReleaseRoots();
    void Release() override;

private:
    std::vector<Ref<SceneObject>> roots_;
};

}  // namespace engine
