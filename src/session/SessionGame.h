// Gives the network what it needs of the game: who plays, where he is, and the dialogs about a lost connection.
#pragma once

#include "net/NetGame.h"

namespace QEND {

class SessionGame : public NetGame {
public:
    bool IsLoading() const override;
    int64_t GetNowTimeStamp() const override;

    bool IsShow(const std::string& name) const override;
    void ShowDialog(const std::string& name) override;
    void HideDialog(const std::string& name) override;
    void ShowTipsDialog(const std::string& title, const std::string& text, const Button& first,
                        const Button& second) override;
    void ShowTipSinginDlg(const std::string& title, const std::string& text, const Button& button) override;

    void SendPosition() override;
    void connectGame(const std::string& host, int32_t port) override;
    void FillIdentity(MsgData_cReconnect& request) const override;

    void HideAllPanels() override;
    void ClearData() override;
    void EnterLogin() override;
};

}  // namespace QEND
