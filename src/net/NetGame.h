// What the network asks of the game that plays over it: where its player is, what to show him, and the way back to the
// login. The base is a game without maps and panels; the real one is given to NetMgr::SetGame.
#pragma once

#include <string>

#include "core/CurrentMap.h"
#include "engine/type/Callback.h"
#include "net/msg/Login.h"

namespace QEND {

class NetGame : public engine::Record {
public:
    // Between two maps. Dialogs do not outlast that.
    virtual bool IsLoading() const { return false; }
    // The server's Unix time, as the client estimates it.
    virtual int64_t GetNowTimeStamp() const;

    // Panels and dialogs by their names.
    virtual bool IsShow(const std::string&) const { return false; }
    virtual void ShowDialog(const std::string&) {}
    virtual void HideDialog(const std::string&) {}

    // The tips dialog with one or two buttons. All texts are localisation keys; an empty one means the usual label.
    struct Button {
        std::string text;
        engine::Callback<void()> action;
    };
    virtual void ShowTipsDialog(const std::string&, const std::string&, const Button&, const Button&) {}
    virtual void ShowTipSinginDlg(const std::string&, const std::string&, const Button&) {}

    // The server goes on with the game, and has missed where its player went meanwhile.
    virtual void TellPlace() {}
    // Opens the connection to the game server anew, with everything that belongs to it.
    virtual void connectGame(const std::string&, int32_t) {}
    // Who resumes the game: role, account and server.
    virtual void Identify(MsgData_cReconnect&) const {}

    // The way back to the login, in this order.
    virtual void HideAllPanels() {}
    virtual void ClearData() {}
    virtual void EnterLogin() {}
};

}  // namespace QEND
