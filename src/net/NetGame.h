// The functions of the game that the network needs: where the player is, dialogs, and the way back to the login. This
// base class is a game without maps and panels; the real one is given to NetMgr::SetGame.
#pragma once

#include <string>

#include "core/CurrentMap.h"
#include "engine/type/Callback.h"
#include "net/msg/Login.h"

namespace QEND {

class NetGame : public engine::Record {
public:
    // Returns whether the player is between two maps. Dialogs don't stay open over that.
    virtual bool IsLoading() const { return false; }
    // Returns the server's time in Unix seconds, as the client estimates it.
    virtual int64_t GetNowTimeStamp() const;

    // These show and hide panels and dialogs by their names.
    virtual bool IsShow(const std::string& /*name*/) const { return false; }
    virtual void ShowDialog(const std::string& /*name*/) {}
    virtual void HideDialog(const std::string& /*name*/) {}

    // Show the tips dialog with two buttons or with one. All texts are localisation keys; an empty one stands for the
    // usual label.
    struct Button {
        std::string text;
        engine::Callback<void()> action;
    };
    virtual void ShowTipsDialog(const std::string& /*title*/, const std::string& /*text*/, const Button& /*first*/,
                                const Button& /*second*/) {}
    virtual void ShowTipSinginDlg(const std::string& /*title*/, const std::string& /*text*/, const Button& /*button*/) {
    }

    // Called when the server goes on with the game: tells it the player's place, since he may have walked meanwhile.
    virtual void SendPosition() {}
    // Opens the connection to the game server again, with all handlers and callbacks that belong to it.
    virtual void connectGame(const std::string& /*host*/, int32_t /*port*/) {}
    // Fills in role, account and server, for the request to go on with the game.
    virtual void FillIdentity(MsgData_cReconnect& /*request*/) const {}

    // The three steps back to the login, called in this order.
    virtual void HideAllPanels() {}
    virtual void ClearData() {}
    virtual void EnterLogin() {}
};

}  // namespace QEND
