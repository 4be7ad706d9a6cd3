// Enters scenes by name: `Shared<Scenes>()`. A scene is looked for among the open bundles, then among the built-in
// resources. Objects without the mark of a survivor go with the old scene.
#pragma once

#include <string_view>

#include "engine/scene/SceneLoad.h"

namespace engine {

class Scenes {
public:
    // Reads the scene inside the call and enters it at the end of this frame. False when there is no sound scene of
    // this name; the old one then stays.
    bool Load(std::string_view name);
    // None for an unknown name.
    Ptr<SceneLoad> LoadInBackground(std::string_view name);

private:
    friend class SceneLoad;

    // Gives the number of the switch.
    uint64_t Enter(Ptr<Scene> scene, Ptr<SceneLoad> load = nullptr);

    uint64_t entered_ = 0;  // scenes so far
};

}  // namespace engine
