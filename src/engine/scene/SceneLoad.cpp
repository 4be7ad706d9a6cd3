/*
 * Carries a scene from its asset request to the switch that enters it. `Poll` takes over the
 * loaded scene and requests the switch once that is allowed. The switch sets `entered_` through
 * `Scenes`, and a later `Poll` then ends the request.
 */
#include "engine/scene/SceneLoad.h"

#include "engine/object/Runtime.h"
#include "engine/scene/Scenes.h"

namespace engine {

void SceneLoad::Describe(Type<SceneLoad>& type) {
    type.Property("done", &SceneLoad::Done)
        .Property("progress", &SceneLoad::Progress)
        .Property("error", &SceneLoad::Error)
        .Property("allowSceneActivation", &SceneLoad::ActivationAllowed, &SceneLoad::AllowActivation);
}

float SceneLoad::Progress() const {
    if (Done()) return entered_ ? 1 : 0;
    // An asset request that is half done counts as 0.45.
    return scene_.Stored() ? ReadyProgress : ReadyProgress * request_->Progress();
}

void SceneLoad::AllowActivation(bool allowed) {
    activationAllowed_ = allowed;
    // The number goes back to 0, so that a later permission can request a new switch.
    if (!allowed) Runtime::Current().CancelSceneSwitch(std::exchange(switchNumber_, 0));
    RequestSwitchIfReady();
}

void SceneLoad::RequestSwitchIfReady() {
    Scenes& scenes = Shared<Scenes>();
    if (!activationAllowed_ || switchNumber_ != 0 || !scene_ || scenes.enteredCount_ != enteredCountWhenReady_) return;
    switchNumber_ = scenes.RequestSceneSwitch(scene_, Ptr<SceneLoad>(this));
}

bool SceneLoad::Poll() {
    if (entered_) {
        scene_ = nullptr;
        return true;
    }
    const Scenes& scenes = Shared<Scenes>();
    if (!scene_.Stored()) {
        if (!request_->Done()) return false;
        error_ = request_->Error();
        scene_ = request_->Result().As<Scene>();
        if (!scene_) return true;
        enteredCountWhenReady_ = scenes.enteredCount_;
    } else if (scenes.enteredCount_ != enteredCountWhenReady_ ||
               (switchNumber_ != 0 && !Runtime::Current().IsSceneSwitchPending(switchNumber_))) {
        // Reached too when the requested switch is no longer pending but did not enter this scene.
        error_ = "another scene was entered first";
        scene_ = nullptr;
        return true;
    }
    RequestSwitchIfReady();
    return false;
}

}  // namespace engine
