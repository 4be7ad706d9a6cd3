// Handles what concerns the whole application: the back key, pause and resume, quitting, and the channel's or the
// server's order to leave the game. CoreEntry adds it to the managers' object.
#pragma once

#include <chrono>

#include "core/EventMgr.h"

namespace QEND {

class NetMgr;

class ApplicationFunction : public engine::Component {
public:
    static void Describe(engine::Type<ApplicationFunction>& type);

    engine::Ref<NetMgr> netMgr;
    // After more seconds than these in the background, the game connects to the server again. -1 = after every pause.
    float reconnectedTimeForPause = -1;

    // The phone's back key. It closes the front-most dialog or notice, or else leaves the present panel. From the main
    // screen and from the choice of a role it leads to the login, and there it asks whether to quit. While a map loads
    // it does nothing; during a cutscene it only closes dialogs.
    void OnBackkeyEvent();
    // Asks the player whether to quit.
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
    void ExitGame();
    void CloseExitTip();

    std::chrono::system_clock::time_point beginDateTime;
};

}  // namespace QEND
