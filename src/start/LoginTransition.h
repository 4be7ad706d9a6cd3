// The base of the two transitions to the login screen, from the start of the game and from a map: a loading window,
// whose bar fills while the next scenes are loaded. When the transition fails or makes no progress, the player can try
// again or quit.
#pragma once

#include "start/UIInitGame.h"

namespace QEND {

class LoginTransition : public engine::Component {
public:
    // After so many seconds without progress, in UnscaledTime, the transition counts as failed.
    static constexpr double ProgressTimeoutSeconds = 60;

    static void Describe(engine::Type<LoginTransition>& type);

    engine::Ref<UIInitGame> InitUI;

    // Runs the whole transition. It ends with the entry into the login scene, which destroys this object.
    virtual engine::Task InitProcess() = 0;

    void OnFrame() override;

protected:
    void CreateLoadingWindow();
    void StartTransition();
    void RestartProgressTimeout();

    // Loads a scene for later. Meanwhile the bar rises by `progressStep` in each frame, up to `maxProgress`.
    engine::Task PreloadScene(std::string scene, float maxProgress, float progressStep);
    engine::Task EnterLogin();

    float displayProgress = 0;

private:
    engine::Task m_process;
    double m_lastProgressTime = 0;
    bool m_hadEndedLastFrame = false;
};

}  // namespace QEND
