#include "net/NetReconnect.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/LogMgr.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {
namespace {

constexpr auto WaitDialog = "UIWaitDialog", TipsDialog = "UICommonTk", CrossLoading = "UICrossLoading";

double Now() { return engine::Runtime::Current().Time().unscaledTime; }

}  // namespace

void NetReconnect::Describe(engine::Type<NetReconnect>& type) {
    type.Method("BindConnect", &NetReconnect::BindConnect)
        .Method("RegisterNetMsg", &NetReconnect::RegisterNetMsg)
        .Method("IsStartReconnect", &NetReconnect::IsStartReconnect)
        .Method("onBtnReconnect", &NetReconnect::onBtnReconnect)
        .Method("onBtnGotoLogin", &NetReconnect::onBtnGotoLogin)
        .Method("RequestToLogin", &NetReconnect::onBtnGotoLogin);
}

void NetReconnect::BindConnect() {
    m_netMgr.bindConnectClose({this, &NetReconnect::onConnectedClose});
    m_netMgr.bindConnectError({this, &NetReconnect::onConnectedError});
}

void NetReconnect::RegisterNetMsg() {
    m_netMgr.bindMsgHandler(NetMsgDef::S_RECONNECT, {this, &NetReconnect::respReconnectMsg});
}

// --- A lost connection

void NetReconnect::onConnectedError(int32_t errorCode) {
    if (errorCode == NetClientThread::ConnectionLost) NoticeLoss();
}

void NetReconnect::OnSendWithoutConnection() {
    if (!Game().IsShow(CrossLoading)) NoticeLoss();
}

void NetReconnect::NoticeLoss() {
    int32_t map = Game().CurMapType();
    if (map == NetGame::Map_None || map == NetGame::Map_Login) return;
    if (IsTipsDialogShow()) {
        m_waitsForDialog = !bReconnect;
    } else if (bReconnect) {
        IsShowReconnectedDialog = false;  // somebody has closed it without an answer
    } else if (map == NetGame::Map_CrossServer) {
        ShowEnd("CS.NetClientThread.334.0", "CS.NetClientThread.334.1", "");
    } else {
        initReconnectData();
    }
}

void NetReconnect::initReconnectData() {
    LogMgr::ErrorSink("onConnectedError : InitReconnectData");
    Clear();
    bReconnect = true;
    AutoReconnectCount = MaxAutoReconnectTime;
    m_lostAt = m_nextAttempt = Now();
}

void NetReconnect::Update() {
    if (m_waitsForDialog && !IsTipsDialogShow()) {
        m_waitsForDialog = false;
        if (!m_netMgr.IsConnected()) NoticeLoss();
    }
    if (m_answerBy > 0 && Now() > m_answerBy) {
        m_answerBy = 0;
        ShowEnd("CS.NetClientThread.334.0", "CS.NetReconnect.344.1", "CS.TipsDialog.95.0");
    }
    if (!bReconnect) return;
    if (m_netMgr.IsConnected()) {
        Clear();
        reqReconnectMsg();
    } else if (Now() < m_nextAttempt) {
        return;
    } else if (AutoReconnectCount > 0) {
        LogMgr::ErrorSink(engine::Format("auto reconnect time:{0}th", AutoReconnectCount--));
        m_nextAttempt = Now() + ReconnectTimeGap;
        reqReconnect();
    } else if (!IsShowReconnectedDialog) {
        IsShowReconnectedDialog = true;
        Game().HideDialog(WaitDialog);
        Game().ShowTipsDialog("CS.NetReconnect.138.0", "CS.NetReconnect.138.1",
                              {"CS.NetReconnect.138.0", {this, &NetReconnect::onBtnReconnect}},
                              {"CS.NetReconnect.138.3", {this, &NetReconnect::onBtnGotoLogin}});
    }
}

void NetReconnect::reqReconnect() {
    if (IsLoginDue()) return onBtnGotoLogin();
    Game().ShowDialog(WaitDialog);
    Game().connectGame(m_netMgr.getSettedHost(), m_netMgr.getSettedPort());
}

void NetReconnect::onBtnReconnect() {
    if (IsLoginDue()) return onBtnGotoLogin();
    Game().HideDialog(TipsDialog);
    bReconnect = true;
    IsShowReconnectedDialog = false;
    AutoReconnectCount = MaxAutoReconnectTime;
    m_nextAttempt = Now();
}

// --- The connection is back

void NetReconnect::reqReconnectMsg() {
    int32_t map = Game().CurMapType();
    if (map < NetGame::Map_SelectRole || map > NetGame::Map_CrossServer)
        return LogMgr::ErrorSink(engine::Format("filtered map state:{0}", map));
    // The server shows again what is in the map.
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
    MsgData_cReconnect request;
    Game().Identify(request);
    request.Status = static_cast<int8_t>(map);
    m_netMgr.send(NetMsgDef::C_RECONNECT, &request);
    m_answerBy = Now() + AnswerTime;
}

void NetReconnect::respReconnectMsg(engine::Ptr<MsgData> msg) {
    auto answer = msg.As<MsgData_sReconnect>();
    if (!answer) return;
    if (answer->Result == 0) {
        m_answerBy = 0;
        Game().HideDialog(WaitDialog);
    } else if (answer->Result == 1 || answer->Result == 3) {
        m_answerBy = 0;
        ShowEnd("CS.NetClientThread.334.0", answer->Result == 1 ? "CS.NetReconnect.336.1" : "CS.NetReconnect.344.1",
                "CS.TipsDialog.95.0");
    }
}

// --- Back to the login

void NetReconnect::onBtnGotoLogin() {
    Game().HideAllPanels();
    Clear();
    Game().ClearData();
    m_netMgr.ResetLoginStaus();
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    Game().EnterLogin();
}

void NetReconnect::ShowEnd(const char* title, const char* text, const char* button) {
    Game().ShowTipSinginDlg(title, text, {button, {this, &NetReconnect::onBtnGotoLogin}});
}

void NetReconnect::Clear() {
    bReconnect = m_waitsForDialog = IsShowReconnectedDialog = false;
    m_answerBy = 0;
}

bool NetReconnect::IsTipsDialogShow() const { return Game().IsShow(TipsDialog); }
bool NetReconnect::IsLoginDue() const { return bReconnect && Now() - m_lostAt >= TimeCount; }
NetGame& NetReconnect::Game() const { return m_netMgr.Game(); }

}  // namespace QEND
