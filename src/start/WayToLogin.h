// The base of what leads to the login screen, at the game's start and back from a map: a loading window whose bar fills
// while the next scenes are made ready. When the way fails or stands still, the player can try again or quit.
#pragma once

#include "start/UIInitGame.h"

namespace QEND {

class WayToLogin : public engine::Component {
public:
    // Seconds of the unscaled clock without any progress until the way counts as failed.
    static constexpr double Patience = 60;

    static void Describe(engine::Type<WayToLogin>& type);

    engine::Ref<UIInitGame> InitUI;

    // The whole way: it ends with the entry into the login scene, which takes this object along.
    virtual engine::Task InitProcess() = 0;

    void OnFrame() override;

protected:
    void ShowWindow();
    void Begin();
    void NoteProgress();

    // Has a scene ready for later. Meanwhile the bar rises by `step` a frame, up to `upTo`.
    engine::Task Preload(std::string scene, float upTo, float step);
    engine::Task EnterLogin();

    float displayProgress = 0;

private:
    engine::Task m_process;
    double m_lastProgress = 0;
    bool m_processEnded = false;
};

}  // namespace QEND
