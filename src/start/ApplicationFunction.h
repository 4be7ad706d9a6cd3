// The application's own life in the game: the back key, pause and resume, quitting, and the ways out that the channel
// and the server ask for. The hub puts it on its root.
#pragma once

#include <chrono>

#include "core/EventMgr.h"

namespace QEND {

class NetMgr;

class ApplicationFunction : public engine::Component {
public:
    static void Describe(engine::Type<ApplicationFunction>& type);

    engine::Ref<NetMgr> netMgr;
    // Seconds that the game may be away before it takes up its connection anew.
    float reconnectedTimeForPause = -1;

    // Back to the login, or to whatever was on the screen before.
    void OnBackkeyEvent();
    void ShowExitGameTip();

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnPause(bool away) override;
    void OnQuit() override;

private:
    void ConfirmLogout(GameEvent ge, EventParameter* parameter);
    void GE_THIRDPARTY_EXIT(GameEvent ge, EventParameter* parameter);
    void OnLeaveGame(GameEvent ge, EventParameter* parameter);
    void KeepPreferences();
    void OnBeginPause();
    void OnEndPause();
    void Logout();
    void LeaveServer();
    void ExitGame();
    void CloseExitTip();

    std::chrono::system_clock::time_point beginDateTime;
};

}  // namespace QEND
