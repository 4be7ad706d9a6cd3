/*
 * Reads scenes, at once or in the background, and hands them to the runtime, which calls back at
 * the switch to get the root objects. Each load has its own copy, since a scene gives its roots
 * away only once.
 */
#include "engine/scene/Scenes.h"

#include "engine/assets/Assets.h"
#include "engine/object/Runtime.h"

namespace engine {

bool Scenes::Load(std::string_view name) {
    auto scene = Shared<Assets>().LoadOwnCopy(name, TypeOf<Scene>()).As<Scene>();
    if (!scene) return false;
    RequestSceneSwitch(scene);
    return true;
}

Ptr<SceneLoad> Scenes::LoadInBackground(std::string_view name) {
    auto request = Shared<Assets>().RequestOwnCopyOrNull(name, TypeOf<Scene>());
    if (!request) return nullptr;
    auto load = New<SceneLoad>();
    load->name_ = name;
    load->request_ = request;
    Request::Track(load);
    return load;
}

uint64_t Scenes::RequestSceneSwitch(Ptr<Scene> scene, Ptr<SceneLoad> load) {
    return Runtime::Current().SwitchScene(scene->Name(), [this, scene, load] {
        // Other loads that are ready see the new count and give up.
        ++enteredCount_;
        if (load.Stored()) load->entered_ = true;
        return scene->ReleaseRoots();
    });
}

}  // namespace engine
