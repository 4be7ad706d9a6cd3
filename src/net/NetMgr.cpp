/*
 * Owns the client's one connection and drives it from OnFrame: waiting callbacks first, then the
 * network, then functions queued for the main thread, and at last the heartbeat on the game page.
 * The first connect creates m_net, which later connects reuse; without it, sending and binding do
 * nothing. Heartbeats are numbered, and comparing the last sent number with the last answered one
 * tells whether the server owes an answer. WhenAnswered relies on the same numbers to find out
 * when earlier requests are done.
 */
#include "net/NetMgr.h"

#include <algorithm>
#include <ctime>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"
#include "net/MsgInfo.h"
#include "net/NetReconnect.h"
#include "net/NetWriteBuffer.h"
#include "net/Send.h"

namespace QEND {

int64_t NetGame::GetNowTimeStamp() const { return std::time(nullptr); }

void NetMgr::OnCreated() {
    log::Info("===== NetMgr start !!! ");
    m_reconnect = engine::New<NetReconnect>(*this);
}

// Without m_net, OnFrame, sending and binding do nothing again, as before the first connect.
void NetMgr::OnDestroyed() { m_net = nullptr; }

void NetMgr::OnFrame() {
    if (!m_net) return;
    RunAnsweredOrExpiredCallbacks();
    m_net->update();
    // Taking the whole list first lets a function queue another one: that goes into the emptied
    // member and runs in the next frame, and this loop's list doesn't change under it.
    for (const auto& fun : std::exchange(MainThreadFun, {}))
        engine::RunAndLogFailure("AddToMainThreadFun", [&] { fun(); });
    if (m_page == game) Heartbeat();
}

void NetMgr::Describe(engine::Type<NetMgr>& type) {
    type.Base<engine::Component>()
        .Constant("HEAR_BEAT_GAP", HEAR_BEAT_GAP)
        .Constant("HEAR_BEAT_TIME_OUT", HEAR_BEAT_TIME_OUT)
        .Methods<&NetMgr::connect, &NetMgr::disconnect, &NetMgr::forceClose, &NetMgr::getSettedHost,
                 &NetMgr::getSettedPort>()
        .Method("send", static_cast<void (NetMgr::*)(int16_t, const MsgData*)>(&NetMgr::sendAs))
        .Method("send", static_cast<void (NetMgr::*)(int16_t, const ScriptMsg&)>(&NetMgr::sendAs))
        .Methods<
            &NetMgr::registerMsgType, &NetMgr::bindMsgHandler, &NetMgr::unbindMsgHandler, &NetMgr::bindMsgExHandler,
            &NetMgr::unbindMsgExHandler, &NetMgr::bindConnect, &NetMgr::bindConnectClose, &NetMgr::bindConnectError,
            &NetMgr::addConnectCB, &NetMgr::addConnectCloseCB, &NetMgr::addConnectErrorCB, &NetMgr::removeConnectCB,
            &NetMgr::removeConnectCloseCB, &NetMgr::removeConnectErrorCB, &NetMgr::IsLogin, &NetMgr::ResetLoginStaus>()
        .Properties<&NetMgr::Reconnect, &NetMgr::HearBeatDelay, &NetMgr::Sent>()
        .Methods<&NetMgr::AddHearBeatDelay, &NetMgr::OnReceiveHearBeat, &NetMgr::WhenAnswered>()
        .Static(
            "Heartbeat", +[] {})  // heartbeats are sent without a call
        .Methods<&NetMgr::AddToMainThreadFun, &NetMgr::StartRecordingNet, &NetMgr::StopRecordingNet,
                 &NetMgr::SaveNetFlow, &NetMgr::getActorId, &NetMgr::setActorId, &NetMgr::getAccountId,
                 &NetMgr::setAccountId>();
}

void NetEndPoint::Describe(engine::Type<NetEndPoint>& type) {
    type.Fields<&NetEndPoint::Address, &NetEndPoint::Port>();
}

// --- Connection

void NetMgr::connect(int32_t page, const std::string& serverip, int32_t port) {
    if (!m_net) m_net = std::make_unique<NetClientThread>(*this);
    m_page = page;
    m_net->SetServer(serverip, port);
    m_net->ConnectAsyncWithIp();
    // A connection to the login page gets no reconnect object; the other pages share the one made
    // in OnCreated.
    m_net->m_reconnect = page == login ? nullptr : m_reconnect;
    bindConnect({this, &NetMgr::onConnected});
    if (page != game) return;
    m_HearBeatDelay.clear();
    // The flag survives only while a reconnect is under way. Otherwise the server has to answer a
    // heartbeat again before its silence can count as a loss.
    m_serverAnswersHeartbeats &= m_reconnect->IsStartReconnect();  // another login may lead to another server
    // The scripts come second: a message keeps the first type registered for it, so they can add
    // types only for messages that have none.
    m_net->msgTypes.RegisterServerMsgs();
    engine::RunAndLogFailure("Net.OnRegisterMsgType", [&] { CallNetScript("OnRegisterMsgType"); });
}

void NetMgr::onConnected(bool isSuccessfull, const NetEndPoint& remote) {
    std::string text = engine::Format("{0} address:{1}:{2}", m_page, remote.Address, remote.Port);
    if (!isSuccessfull) return log::Error("===== connect server failed !!! " + text);
    log::Info("===== connect server success !!! " + text);
    // Equal numbers mean that no answer is owed. If 7 was sent and 6 answered, 7 now counts as
    // done, and callbacks waiting for it run. The gap of 0 makes the next heartbeat due at once.
    m_lastAnsweredHeartbeat = m_lastSentHeartbeat;  // answers to earlier heartbeats won't come any more
    m_HearBeatGapCount = 0;
}

void NetMgr::disconnect() {
    if (m_net) m_net->Disconnect();
}

void NetMgr::ResendMapLoadedIfLost() {
    if (m_net) m_net->ResendMapLoadedIfLost();
}

void NetMgr::forceClose() {
    if (m_net) m_net->ForceClose();
}

void NetMgr::CloseAsLost(const char* reason) {
    if (m_net) m_net->CloseAsLost(reason);
}

void NetMgr::bindConnect(const delegateNetConnected& cb) {
    // Removes all equal copies, also those from addConnectCB, so one remains. A callback that was
    // there already moves to the end of the list.
    removeConnectCB(cb);
    addConnectCB(cb);
}
void NetMgr::bindConnectClose(const delegateNetClose& cb) {
    removeConnectCloseCB(cb);
    addConnectCloseCB(cb);
}
void NetMgr::bindConnectError(const delegateNetError& cb) {
    removeConnectErrorCB(cb);
    addConnectErrorCB(cb);
}

void NetMgr::addConnectCB(const delegateNetConnected& cb) {
    if (m_net) m_net->onConnect.push_back(cb);
}
void NetMgr::addConnectCloseCB(const delegateNetClose& cb) {
    if (m_net) m_net->onClose.push_back(cb);
}
void NetMgr::addConnectErrorCB(const delegateNetError& cb) {
    if (m_net) m_net->onError.push_back(cb);
}
void NetMgr::removeConnectCB(const delegateNetConnected& cb) {
    if (m_net) std::erase(m_net->onConnect, cb);
}
void NetMgr::removeConnectCloseCB(const delegateNetClose& cb) {
    if (m_net) std::erase(m_net->onClose, cb);
}
void NetMgr::removeConnectErrorCB(const delegateNetError& cb) {
    if (m_net) std::erase(m_net->onError, cb);
}

// --- Messages

void detail::Send(int16_t id, const MsgData* request) { CoreEntry::netMgr()->sendAs(id, request); }

void NetMgr::sendAs(int16_t cmd, const MsgData* data) {
    if (!m_net) return;
    NetWriteBuffer& writer = NetWriteBuffer::CacheBuff();
    if (data) data->pack(writer);
    m_net->send(cmd, writer.Written());
}

void NetMgr::sendAs(int16_t cmd, const ScriptMsg& data) {
    if (!m_net) return;
    // The table is passed to its own function as the first argument, so a script can write Pack as
    // a method. The function is looked up before the writer is fetched, so a table without it
    // fails before anything is written.
    auto pack = data->Get<engine::Callback<void(const ScriptMsg&, NetWriteBuffer*)>>("Pack");
    if (!pack) throw engine::TypeMismatch("a message without the function Pack");
    NetWriteBuffer& writer = NetWriteBuffer::CacheBuff();
    pack(data, &writer);
    m_net->send(cmd, writer.Written());
}

bool NetMgr::registerMsgType(int16_t cmd, const engine::TypeInfo* type) {
    return m_net && m_net->msgTypes.registerMsgType(cmd, type);
}
void NetMgr::bindMsgHandler(int16_t cmd, MsgHandler handler) {
    if (m_net) m_net->bindMsgHandler(cmd, std::move(handler));
}
void NetMgr::unbindMsgHandler(int16_t cmd) {
    if (m_net) m_net->unbindMsgHandler(cmd);
}
void NetMgr::bindMsgExHandler(int16_t cmd, MsgExHandler handler) {
    if (m_net) m_net->bindMsgExHandler(cmd, std::move(handler));
}
void NetMgr::unbindMsgExHandler(int16_t cmd) {
    if (m_net) m_net->unbindMsgExHandler(cmd);
}

void NetMgr::DispatchToScripts(int16_t cmd, NetReadBuffer& reader) {
    // The warning appears only when the table or its function is absent. A script that ignores the
    // message isn't noticed here.
    if (!CallNetScript("OnDispatchMsg", cmd, &reader)) log::Warning("no script handles the message {0}", MsgName(cmd));
}

template <class... A>
bool NetMgr::CallNetScript(const char* function, const A&... arguments) {
    // Looked up anew in each call, so a table or function that scripts replace takes effect with
    // the next message.
    auto net = CoreEntry::gLuaMgr()->Globals()->Get<ScriptMsg>("Net");
    if (!net) return false;
    auto call = net->Get<engine::Callback<void(const ScriptMsg&, const A&...)>>(function);
    if (!call) return false;
    call(net, arguments...);
    return true;
}

// --- Heartbeat

void NetMgr::Heartbeat() {
    if (IsConnected() && m_reconnect->IsStartReconnect()) return;  // C_RECONNECT has to be the first message
    if (m_lastAnsweredHeartbeat < m_lastSentHeartbeat) {
        // The later of the two times counts, so any message restarts the wait, and quiet before
        // the heartbeat isn't held against the server. With the heartbeat sent at 100 and a
        // message at 130, the connection is lost after 190.
        const double silentSince = std::max(m_unansweredSince, m_net->LastMessageUnscaledTime());
        if (m_serverAnswersHeartbeats && IsConnected() && UnscaledTime() - silentSince > MaxSilenceSeconds)
            return m_net->CloseAsLost("The game server is silent");
        if (UnscaledTime() - m_HearBeatSendTimeStamp <= HEAR_BEAT_TIME_OUT) return;
        m_serverIgnoresHeartbeats |= IsConnected() && !m_serverAnswersHeartbeats;
        // A heartbeat sent early for WhenAnswered can leave part of the gap; clearing it makes the
        // next one go out now.
        m_HearBeatGapCount = 0;
    }
    m_HearBeatGapCount -= FrameTime();
    // The numbers in the list never decrease, so the last entry has the highest. If it waits for
    // heartbeat 8 and 7 was the last sent, 8 goes out without waiting for the gap.
    const bool isAwaited = !m_waitingCallbacks.empty() && m_waitingCallbacks.back().heartbeat > m_lastSentHeartbeat;
    if (m_HearBeatGapCount > 0 && !isAwaited) return;
    // Compares the number before the increase. With 7 sent and 7 answered, the wait starts now;
    // with 8 sent and 7 answered, the earlier start stays, so repeated heartbeats don't hide a
    // long silence.
    if (m_lastAnsweredHeartbeat == m_lastSentHeartbeat++) m_unansweredSince = UnscaledTime();
    m_HearBeatSendTimeStamp = UnscaledTime();
    m_HearBeatSendTimeTicks = RecvBuffer::MonotonicIn100Nanoseconds();
    m_HearBeatLastTime = m_game->GetNowTimeStamp();
    Send<MsgData_cHeartBeat>(m_HearBeatLastTime);
}

void NetMgr::OnReceiveHearBeat(int64_t tick, const MsgData_sHeartBeat& info) {
    if (info.Time < m_HearBeatLastTime) return;  // the answer to an older heartbeat
    m_serverAnswersHeartbeats = true;
    m_serverIgnoresHeartbeats = false;
    m_HearBeatGapCount = HEAR_BEAT_GAP;
    // One answer settles all earlier heartbeats too: with 9 sent and 6 answered, 7 to 9 are done.
    m_lastAnsweredHeartbeat = m_lastSentHeartbeat;
    // `tick` has to come from the same clock as the sending time. Both count 100 ns, so 350,000
    // ticks are 35 ms.
    AddHearBeatDelay(static_cast<int32_t>((tick - m_HearBeatSendTimeTicks) / 10'000));
}

void NetMgr::WhenAnswered(engine::Callback<void()> callback) {
    // The last heartbeat may have been sent before the caller's request, so its answer proves
    // nothing. Only the next one surely follows the request.
    m_waitingCallbacks.push_back({m_lastSentHeartbeat + 1, PendingRequest(HEAR_BEAT_TIME_OUT), std::move(callback)});
}

void NetMgr::RunAnsweredOrExpiredCallbacks() {
    // When no answer can be expected, all callbacks run in this frame instead of waiting for their
    // time limit.
    const bool expectsAnswers = m_page == game && IsConnected() && !m_serverIgnoresHeartbeats;
    // A callback may call WhenAnswered again; its entry goes into the emptied member, not into the
    // list being walked. Entries that still wait are put back in their order.
    for (WaitingCallback& waiting : std::exchange(m_waitingCallbacks, {})) {
        if (expectsAnswers && waiting.heartbeat > m_lastAnsweredHeartbeat && waiting.pending)
            m_waitingCallbacks.push_back(std::move(waiting));
        else
            engine::RunAndLogFailure("WhenAnswered", [&] { waiting.callback(); });
    }
}

void NetMgr::AddHearBeatDelay(int32_t delay) {
    // Entries are added only here, one at a time, so dropping one at 5 is enough to keep the
    // limit.
    if (m_HearBeatDelay.size() == 5) m_HearBeatDelay.erase(m_HearBeatDelay.begin());
    m_HearBeatDelay.push_back(delay);
}

}  // namespace QEND
