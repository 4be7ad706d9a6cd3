// Enters scenes by name: `Shared<Scenes>()`. A scene is looked for in the open bundles first, then in the built-in
// resources. The objects of the old scene are destroyed, except those that have called `SurviveSceneLoads`.
#pragma once

#include <string_view>

#include "engine/scene/SceneLoad.h"

namespace engine {

class Scenes {
public:
    // Reads the scene inside the call and enters it at the end of this frame. Returns false when there is no valid
    // scene of this name; the old one stays then.
    bool Load(std::string_view name);
    // Loads the scene in the background and enters it as soon as it is ready, unless SceneLoad::AllowActivation holds
    // that back. Returns null for an unknown name.
    Ptr<SceneLoad> LoadInBackground(std::string_view name);

private:
    friend class SceneLoad;

    // Requests the switch to a scene, and returns the number of that switch.
    uint64_t RequestSceneSwitch(Ptr<Scene> scene, Ptr<SceneLoad> load = nullptr);

    uint64_t enteredCount_ = 0;  // number of scenes entered so far
};

}  // namespace engine
