#include "start/ApplicationFunction.h"

#include <ranges>

#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/io/Preferences.h"
#include "engine/ui/Button.h"
#include "net/NetMgr.h"
#include "net/NetReconnect.h"
#include "platform/SDKMgr.h"
#include "scene/CutSceneManager.h"
#include "scene/MapMgr.h"
#include "session/Account.h"
#include "ui/MainPanelMgr.h"
#include "ui/UITips.h"
#include "update/HttpDownloadManager.h"

namespace QEND {
namespace {

engine::Callback<void()> FindScriptFunction(const PanelBase& panel, const char* name) {
    auto script = panel.GetEnvTable();
    return script ? script->Get<engine::Callback<void()>>(name) : nullptr;
}

// Returns the panel that gets the keys: the front-most one, or null while the player types into a field. Like touches,
// keys reach no panel behind the dialog that asks to wait.
const PanelBase* FindPanelForKeys() {
    auto panels = CoreEntry::gMainPanelMgr();
    const PanelBase* top = engine::Shared<engine::Input>().TextFieldTakesKeys() ? nullptr : panels->GetTopUI(false);
    const PanelBase* waitDialog = panels->IsShow("UIWaitDialog") ? panels->GetLoadedPanel("UIWaitDialog") : nullptr;
    return top && waitDialog && top->SortOrder() < waitDialog->SortOrder() ? nullptr : top;
}

void SubmitPanel() {
    const PanelBase* panel = FindPanelForKeys();
    if (auto submit = panel ? FindScriptFunction(*panel, "OnSubmit") : nullptr) submit();
}

// Closes a panel by its script's function "OnCancel" or, without one, like a touch beside the panel. Returns false when
// neither closes it.
bool CancelPanel(const PanelBase& panel) {
    if (auto cancel = FindScriptFunction(panel, "OnCancel")) {
        cancel();
        return true;
    }
    const engine::Transform* shade = panel.GetTransform().FindChild("Shade");
    auto* button = shade ? shade->GetComponent<engine::Button>() : nullptr;
    if (button) button->onClick->Invoke();
    return button;
}

// Closes the newest dialog whose script has a function "OnCancel", such as an invitation at the edge of the screen.
// Returns false when there is none.
bool CancelNotice(const MainPanelMgr& panels) {
    for (const auto& dialog : panels.DialogsIncludingHidden() | std::views::reverse) {
        if (dialog && panels.IsShow(dialog->PanelName()) && FindScriptFunction(*dialog, "OnCancel"))
            return CancelPanel(*dialog);
    }
    return false;
}

}  // namespace

void ApplicationFunction::Describe(engine::Type<ApplicationFunction>& type) {
    using Self = ApplicationFunction;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::netMgr, &Self::reconnectedTimeForPause>()
        .Methods<&Self::OnBackkeyEvent, &Self::ShowExitGameTip, &Self::OnBeginPause, &Self::OnEndPause,
                 &Self::ConfirmLogout, &Self::KeepPreferences>();
}

void ApplicationFunction::OnFirstFrame() {
    reconnectedTimeForPause = ClientSetting::Instance().GetFloatValue("reconnectedTimeForPause");
    RegisterHandler<&ApplicationFunction::ConfirmLogout>(GE_THIRDPARTY_LOGOUT, *this);
    RegisterHandler<&ApplicationFunction::GE_THIRDPARTY_EXIT>(QEND::GE_THIRDPARTY_EXIT, *this);
    RegisterHandler<&ApplicationFunction::OnLeaveGame>(GE_SC_LEAVE_GAME, *this);
    Schedule<&ApplicationFunction::KeepPreferences>(5, 5);
}

// Called every five seconds and before a pause, since a game may end without a regular exit.
void ApplicationFunction::KeepPreferences() { engine::Shared<engine::Preferences>().Save(); }

// --- Leaving panels and the game

void ApplicationFunction::OnFrame() {
    const auto& input = engine::Shared<engine::Input>();
    if (input.WentDown(engine::Key::Return) || input.WentDown(engine::Key::KeypadEnter)) SubmitPanel();
    if (!input.WentDown(engine::Key::Escape)) return;
    if (engine::Shared<engine::Device>().platform == engine::Platform::Android) return OnBackkeyEvent();
    if (const PanelBase* panel = FindPanelForKeys()) CancelPanel(*panel);
}

void ApplicationFunction::OnBackkeyEvent() {
    auto& maps = MapMgr::Instance();
    const std::string& scene = engine::Runtime::Current().ActiveScene();
    // A player on his way to a map has left the last one, though he still sees it.
    if (maps.IsChangingMap() || scene == "loadingscene" || scene == "LoginOut") return;
    auto panels = CoreEntry::gMainPanelMgr();
    if (panels->IsShow("UIWaitDialog")) return;  // this dialog closes by itself
    const PanelBase* top = panels->GetTopUI(false);
    if (top && top->mCfg->type == MainPanelUICfg::Dialog) {
        CancelPanel(*top);  // a dialog that can't be cancelled stays
        return;
    }
    if (CutSceneManager::Instance().CurID() != 0) return;  // a cutscene has its own button to skip it
    switch (maps.CurMapType()) {
        case MapMgr::Map_None:
            return;
        case MapMgr::Map_Login:
            return ShowExitGameTip();
        case MapMgr::Map_SelectRole:
            maps.EnterLoginScene();
            panels->DestroyPanel("UIRoleSelect");
            return CoreEntry::gEventMgr()->TriggerEvent(GE_LEAVEROLESCENE_TO_LOGIN);
        default:
            if (CancelNotice(*panels)) return;
            if (panels->IsShow("UIMain")) return Logout();
            if (top && CancelPanel(*top)) return;
            if (!panels->ReturnPrePanel(true)) panels->ShowPanel("UIMain", true, nullptr);
    }
}

void ApplicationFunction::Logout() {
    // With a channel, this event comes from the channel, once the player is logged out there.
    if (SDKMgr::Instance().GetSdkType() != SDK_TYPE::NONE)
        SDKMgr::Instance().Logout();
    else
        CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_LOGOUT);
    MapMgr::LogOutAndDisconnect();
}

void ApplicationFunction::ConfirmLogout(GameEvent, EventParameter*) { MapMgr::Instance().DisconnectAndReturnToLogin(); }

void ApplicationFunction::OnLeaveGame(GameEvent, EventParameter*) {
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    MapMgr::Instance().EnterRoleSelectScene();
}

void ApplicationFunction::GE_THIRDPARTY_EXIT(GameEvent, EventParameter* parameter) {
    // 0 = the game has to ask, 1 = the player has agreed already
    int32_t confirmed = parameter ? parameter->intParameter : 0;
    if (confirmed == 1) ExitGame();
    if (confirmed == 0) ShowExitGameTip();
}

void ApplicationFunction::ShowExitGameTip() {
    UITips::ShowTipsDialog("提示", "确认退出游戏？", "确定", {this, &ApplicationFunction::ExitGame}, "取消",
                           {this, &ApplicationFunction::CloseExitTip});
}

void ApplicationFunction::ExitGame() {
    SDKMgr::Instance().Exit();
    engine::Runtime::Current().Quit();
}

void ApplicationFunction::CloseExitTip() { CoreEntry::gMainPanelMgr()->HideDialog("UICommonTk", true); }

void ApplicationFunction::OnQuit() {
    CoreEntry::gHttpDownloadMgr()->SetExit();
    CoreEntry::gHttpDownloadMgr()->SetABProcessorExit();
}

// --- Pause

void ApplicationFunction::OnPause(bool away) {
    RaiseEvent(GE_GAME_PAUSE, away ? 1 : 0);
    if (away)
        OnBeginPause();
    else
        OnEndPause();
}

// Saves the preferences, since a phone may end a game in the background without notice.
void ApplicationFunction::OnBeginPause() {
    beginDateTime = std::chrono::system_clock::now();
    KeepPreferences();
}

// After a long pause, the server may have given up the connection although it looks alive here.
void ApplicationFunction::OnEndPause() {
    std::chrono::duration<double> pauseDuration = std::chrono::system_clock::now() - beginDateTime;
    if (pauseDuration.count() <= reconnectedTimeForPause || !netMgr || !netMgr->Reconnect()) return;
    // A channel shows pages of its own for payments and for its login, and the game is in the background meanwhile.
    const bool atLogin = MapMgr::Instance().CurMapType() == MapMgr::Map_Login;
    if (Account::Instance().isRecharging || (atLogin && SDKMgr::Instance().GetSdkType() != SDK_TYPE::NONE)) return;
    netMgr->Reconnect()->ForceReconnect();
}

}  // namespace QEND
