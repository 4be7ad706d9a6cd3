/*
 * Answers the network's questions and requests by passing them to the game's managers, and keeps
 * no state of its own. Managers and account data are looked up anew on each call. The two tips
 * dialogs translate their texts and fall back to a button's action when nothing can be shown.
 * Leaving for the login is split into hiding panels, clearing data and starting the exit task.
 */
#include "session/SessionGame.h"

#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "scene/GameLogicMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "session/Account.h"
#include "session/NetLogicGame.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

// An empty key comes back unchanged without a lookup, so a dialog part without text stays empty.
std::string Translate(const std::string& key) { return key.empty() ? key : MyLoc::Get(key); }

}  // namespace

bool SessionGame::IsLoading() const {
    // Either of the two is enough to count as loading.
    return CurrentMap::Instance().IsChangingMap() || LoadingWindowImpl::IsLoadingMap();
}

int64_t SessionGame::GetNowTimeStamp() const { return UiUtil::GetNowTimeStamp(); }

bool SessionGame::IsShow(const std::string& name) const { return CoreEntry::gMainPanelMgr()->IsShow(name); }
void SessionGame::ShowDialog(const std::string& name) { CoreEntry::gMainPanelMgr()->ShowDialog(name, true, 0); }
void SessionGame::HideDialog(const std::string& name) { CoreEntry::gMainPanelMgr()->HideDialog(name, true); }

// When the dialog can't be shown, the action of its last button is carried out, which always leads on.
void SessionGame::ShowTipsDialog(const std::string& title, const std::string& text, const Button& first,
                                 const Button& second) {
    if (!UITips::ShowTipsDialog(Translate(title), Translate(text), Translate(first.text), first.action,
                                Translate(second.text), second.action))
        second.action();
}

// Only the button's action is handed on; its text isn't used here.
void SessionGame::ShowTipSinginDlg(const std::string& title, const std::string& text, const Button& button) {
    if (!UITips::ShowTipSinginDlg(Translate(title), Translate(text), button.action)) button.action();
}

void SessionGame::SendPosition() {
    // Without a main player nothing is sent.
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) player->SendPositionIfMainPlayer();
}

void SessionGame::connectGame(const std::string& host, int32_t port) {
    NetLogicGame::Instance().connectGame(host, port);
}

void SessionGame::FillIdentity(MsgData_cReconnect& request) const {
    const Account& account = Account::Instance();
    request.RoleID = account.RoleId();
    request.Account = account.AccountIDBytes();
    request.Cookie = account.Cookie();
    request.ServerID = account.ServerId;
}

// Failures in HideAllPanels and ClearData are only logged, so that the player gets to the login in any case.
void SessionGame::HideAllPanels() {
    engine::RunAndLogFailure("leaving for the login", [] {
        auto panels = CoreEntry::gMainPanelMgr();
        // Both calls share one guarded block: if the first fails, the panels aren't hidden.
        panels->DestroyPanel("UIVip");
        panels->HideAllPanel(false);
    });
}

void SessionGame::ClearData() {
    engine::RunAndLogFailure("leaving for the login", [] {
        // The panels are released before the pools; a failure here skips the pools, too.
        CoreEntry::gMainPanelMgr()->Release(true);
        if (auto pools = CoreEntry::gObjPoolMgr()) pools->ReleaseObjectPool();
    });
}

// The task is found by its name, so this string has to match it.
void SessionGame::EnterLogin() { CoreEntry::gGameMgr()->StartTask("DelayExit"); }

}  // namespace QEND
