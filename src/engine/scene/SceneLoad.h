// A scene that is being loaded in the background. It is entered as soon as it is ready, unless that is held back:
//
//     Ptr<SceneLoad> load = Shared<Scenes>().LoadInBackground("meadow");
//     load->AllowActivation(false);
//     ...                              // progress goes up to 0.9 and stays there
//     load->AllowActivation(true);     // entered at the end of this frame
//
// The request is done when the scene was entered, when it could not be loaded, and when another scene came first: a
// change of scene drops every load that is ready but held back.
#pragma once

#include "engine/assets/AssetRequest.h"
#include "engine/scene/Scene.h"

namespace engine {

class SceneLoad : public Request {
public:
    static void Describe(Type<SceneLoad>& type);

    // The name with which the scene was requested.
    const std::string& Name() const { return name_; }
    static constexpr float ReadyProgress = 0.9f;
    float Progress() const override;
    bool ActivationAllowed() const { return activationAllowed_; }
    void AllowActivation(bool allowed);

protected:
    bool Poll() override;

private:
    friend class Scenes;

    void RequestSwitchIfReady();

    std::string name_;
    Ptr<AssetRequest> request_;
    Ptr<Scene> scene_;  // set while the scene is ready and not yet entered
    // Scenes entered until this one was ready; one more means that another came first.
    uint64_t enteredCountWhenReady_ = 0;
    uint64_t switchNumber_ = 0;  // number of the requested scene switch; 0 = none yet
    bool activationAllowed_ = true;
    bool entered_ = false;
};

}  // namespace engine
