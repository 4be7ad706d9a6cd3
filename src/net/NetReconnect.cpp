/*
 * Runs a small state machine that Update drives and the connection callbacks set going. A loss
 * reaches OnConnectionLost, which starts the attempts, waits for an open dialog or gives up,
 * depending on the stage and the map phase. Once Update finds the connection back, it sends the
 * resume request and waits for respReconnectMsg or the deadline. m_stage holds the step reached,
 * and the stored times decide when the next one is due. BindConnect and RegisterNetMsg have to run
 * first, or neither the error callback nor the server's answer arrives here.
 */
#include "net/NetReconnect.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/Send.h"

namespace QEND {
namespace {

constexpr auto WaitDialog = "UIWaitDialog", TipsDialog = "UICommonTk", CrossLoading = "UICrossLoading";

}  // namespace

NetReconnect::NetReconnect(NetMgr& netMgr) : m_netMgr(&netMgr) {}

void NetReconnect::Describe(engine::Type<NetReconnect>& type) {
    using Self = NetReconnect;
    type.Methods<&Self::BindConnect, &Self::RegisterNetMsg, &Self::IsStartReconnect, &Self::IsTipsDialogShow,
                 &Self::initReconnectData, &Self::reqReconnect, &Self::reqReconnectMsg, &Self::respReconnectMsg,
                 &Self::onConnectedError, &Self::onConnectedClose, &Self::Update, &Self::Clear, &Self::ClearData,
                 &Self::onBtnReconnect, &Self::onBtnGotoLogin>()
        .Method("RequestToLogin", &Self::onBtnGotoLogin);
    // Scripts tell when a map loads. The game knows that already, so these functions do nothing.
    for (const char* name : {"BeginLoadScene", "EndLoadScene", "SpecialCondition"})
        type.Static(
            name, +[] {});
}

void NetReconnect::BindConnect() {
    // The close handler is empty, so a close reported here starts no attempts. The error handler
    // starts them, and only for ConnectionLost.
    m_netMgr->bindConnectClose({this, &NetReconnect::onConnectedClose});
    m_netMgr->bindConnectError({this, &NetReconnect::onConnectedError});
    CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE_LOGIN, {this, &NetReconnect::OnLogin}, false);
}

void NetReconnect::RegisterNetMsg() {
    m_netMgr->bindMsgHandler(NetMsgDef::S_RECONNECT, {this, &NetReconnect::respReconnectMsg});
}

// --- A lost connection

void NetReconnect::onConnectedError(int32_t errorCode) {
    if (errorCode == NetClientThread::ConnectionLost) OnConnectionLost();
}

void NetReconnect::OnSendWithoutConnection() {
    if (!Game().IsShow(CrossLoading)) OnConnectionLost();
}

// May be called again while attempts run, since each failed send can lead here. The checks on the
// stage keep such a call from starting a new round with a new m_lostAt.
void NetReconnect::OnConnectionLost() {
    const CurrentMap::GamePhase phase = CurrentMap::Instance().CurrentPhase();
    if (phase == CurrentMap::Nowhere || phase == CurrentMap::AtLogin) return;
    if (IsStartReconnect()) {
        // From Asking with no attempts left, this makes the next Update ask again. In Trying it
        // changes nothing.
        if (!IsTipsDialogShow()) m_stage = Stage::Trying;  // the dialog may have been closed without an answer
    } else if (IsTipsDialogShow()) {
        m_stage = Stage::WaitingForDialog;
    } else if (phase == CurrentMap::InCrossMap) {
        GiveUpWithDialog("CS.NetClientThread.334.1", "");
    } else {
        initReconnectData();
    }
}

void NetReconnect::ForceReconnect() {
    // With the stage cleared and m_restoredAt at 0, the next loss counts as a new one and gets all
    // three attempts, even right after a restored connection.
    Clear();
    m_restoredAt = 0;
    m_netMgr->CloseAsLost("The game was away for too long");
}

void NetReconnect::initReconnectData() {
    log::Error("onConnectedError : InitReconnectData");
    Clear();
    m_hasDialog = false;
    m_stage = Stage::Trying;
    m_lostAt = UnscaledTime();
    // Keeps the remaining attempts and the time of the next one. For example, the first attempt
    // leaves 2 and succeeds at second 100; a loss at 105 goes on with 2, a loss at 110 or later
    // starts with 3 again.
    if (m_restoredAt > 0 && UnscaledTime() - m_restoredAt < StableAfterSeconds) return;
    AutoReconnectCount = MaxAutoReconnectTime;
    m_nextAttemptTime = UnscaledTime();
}

void NetReconnect::Update() {
    if (m_stage == Stage::WaitingForDialog && !IsTipsDialogShow()) {
        // The connection may have come back while the other dialog was open. Then no attempts are
        // needed.
        m_stage = Stage::Connected;
        if (!m_netMgr->IsConnected()) OnConnectionLost();
    }
    // The member is emptied before the call, so the dialog is shown once and not in each later
    // pass.
    if (m_dialogAfterLoad && !Game().IsLoading()) ShowDialogWhenLoaded(std::exchange(m_dialogAfterLoad, nullptr));
    // GiveUpWithDialog leaves the stage Resuming, so this happens once for each request.
    if (m_stage == Stage::Resuming && UnscaledTime() > m_answerDeadline)
        GiveUpWithDialog("CS.NetReconnect.344.1", "CS.TipsDialog.95.0");
    if (!IsStartReconnect()) return;
    if (m_netMgr->IsConnected()) {
        // Clear has to come before reqReconnectMsg, which sets the stage to Resuming. In the other
        // order the answer would no longer be awaited.
        Clear();
        m_restoredAt = UnscaledTime();
        reqReconnectMsg();
    } else if (m_stage == Stage::Asking || UnscaledTime() < m_nextAttemptTime) {
        return;
    } else if (AutoReconnectCount > 0) {
        log::Error("auto reconnect time:{0}th", AutoReconnectCount--);
        // After a loss at second 0 the attempts start at about 0, 3 and 6. The last one gets its
        // three seconds too, so the player is asked at about 9.
        m_nextAttemptTime = UnscaledTime() + ReconnectTimeGap;
        reqReconnect();
    } else {
        // Set even if the dialog has to wait for a map to load, so that later passes stop above
        // and don't ask again.
        m_stage = Stage::Asking;
        ShowDialogWhenLoaded([this] {
            Game().ShowTipsDialog("CS.NetReconnect.138.0", "CS.NetReconnect.138.1",
                                  {"CS.NetReconnect.138.0", {this, &NetReconnect::onBtnReconnect}},
                                  {"CS.NetReconnect.138.3", {this, &NetReconnect::onBtnGotoLogin}});
        });
    }
}

void NetReconnect::reqReconnect() {
    if (IsReconnectTimeOver()) return onBtnGotoLogin();
    Game().ShowDialog(WaitDialog);
    Game().connectGame(m_netMgr->getSettedHost(), m_netMgr->getSettedPort());
}

// Starts a new round of three attempts, the first in the next Update. m_lostAt stays as it is, so
// all rounds after one loss share the same 290 seconds.
void NetReconnect::onBtnReconnect() {
    if (IsReconnectTimeOver()) return onBtnGotoLogin();
    Game().HideDialog(TipsDialog);
    m_hasDialog = false;
    m_stage = Stage::Trying;
    AutoReconnectCount = MaxAutoReconnectTime;
    m_nextAttemptTime = UnscaledTime();
}

// --- The connection is back

void NetReconnect::reqReconnectMsg() {
    const CurrentMap::GamePhase phase = CurrentMap::Instance().CurrentPhase();
    // Relies on the order of the enum's values: the phases from AtRoleChoice to InCrossMap can be
    // resumed. In any other phase nothing is sent, and the stage stays Connected after Update's
    // Clear.
    if (phase < CurrentMap::AtRoleChoice || phase > CurrentMap::InCrossMap)
        return log::Error("filtered map state:{0}", int32_t{phase});
    // The server sends all objects of the map again.
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
    MsgData_cReconnect request;
    Game().FillIdentity(request);
    request.Status = static_cast<int8_t>(phase);
    Send(request);
    m_stage = Stage::Resuming;
    m_answerDeadline = UnscaledTime() + AnswerTimeoutSeconds;
}

void NetReconnect::respReconnectMsg(engine::Ptr<MsgData> msg) {
    auto answer = msg.As<MsgData_sReconnect>();
    if (!answer) return;
    // A result that is none of the three handled here leaves the stage Resuming, and the deadline
    // in Update then ends the wait.
    if (answer->Result == RESUME_OK) {
        m_stage = Stage::Connected;
        HideOwnDialogs();
        if (CurrentMap::Instance().CurrentPhase() == CurrentMap::AtRoleChoice) return;
        m_netMgr->ResendMapLoadedIfLost();
        Game().SendPosition();
    } else if (answer->Result == RESUME_GONE || answer->Result == RESUME_FAILED) {
        GiveUpWithDialog(answer->Result == RESUME_GONE ? "CS.NetReconnect.336.1" : "CS.NetReconnect.344.1",
                         "CS.TipsDialog.95.0");
    }
}

// --- Back to the login

void NetReconnect::onBtnGotoLogin() {
    m_netMgr->forceClose();  // late messages would be taken for those of the next role
    Game().HideAllPanels();
    Clear();
    m_hasDialog = false;
    m_restoredAt = 0;
    ClearData();
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    Game().EnterLogin();
}

void NetReconnect::ClearData() {
    Game().ClearData();
    m_netMgr->ResetLoginStaus();
}

// Ends the connection whichever way has led to the login: a late answer would take the player back into the world.
void NetReconnect::OnLogin(GameEvent, EventParameter*) {
    m_netMgr->forceClose();
    HideOwnDialogs();
    Clear();
    m_restoredAt = 0;
}

// Keeps at most one waiting dialog: a later one replaces it. Update shows it once loading is over,
// unless Clear or HideOwnDialogs drops it before.
void NetReconnect::ShowDialogWhenLoaded(std::function<void()> dialog) {
    if (Game().IsLoading()) {
        m_dialogAfterLoad = std::move(dialog);
        return;
    }
    m_hasDialog = true;
    Game().HideDialog(WaitDialog);
    dialog();
}

void NetReconnect::GiveUpWithDialog(const char* textKey, const char* buttonKey) {
    // Connected here means that no further attempts are made, not that there is a connection.
    m_stage = Stage::Connected;
    // The lambda copies the pointers, not the texts, and may run much later. Callers must pass
    // texts that live on, such as literals.
    ShowDialogWhenLoaded([=, this] {
        Game().ShowTipSinginDlg("CS.NetClientThread.334.0", textKey,
                                {buttonKey, {this, &NetReconnect::onBtnGotoLogin}});
    });
}

void NetReconnect::HideOwnDialogs() {
    Game().HideDialog(WaitDialog);
    // Other code opens the same tips dialog, so it is closed only if this class has shown it.
    if (std::exchange(m_hasDialog, false)) Game().HideDialog(TipsDialog);
    m_dialogAfterLoad = nullptr;
}

// Leaves open dialogs, the attempt count and the times alone. Callers that need those reset do it
// themselves.
void NetReconnect::Clear() {
    m_stage = Stage::Connected;
    m_dialogAfterLoad = nullptr;
}

bool NetReconnect::IsTipsDialogShow() const { return Game().IsShow(TipsDialog); }
// False outside Trying and Asking, where m_lostAt may belong to an earlier loss. After a loss at
// second 100 the time is over from 390 on.
bool NetReconnect::IsReconnectTimeOver() const { return IsStartReconnect() && UnscaledTime() - m_lostAt >= TimeCount; }
NetGame& NetReconnect::Game() const { return m_netMgr->Game(); }

}  // namespace QEND
