/*
 * Runs the connection as a state machine that update() moves on: a prepared connect becomes an
 * attempt, a successful attempt a connection, and a connection gets its sender and receiver
 * threads. The main thread shares the two message queues with these threads. QueuePacket fills
 * sendMsgs, and dispatchMsg empties recvMsgs and passes each message to a raw handler, a typed
 * handler or the scripts. ForceClose leads back to the start from each state.
 */
#include "net/NetClientThread.h"

#include <limits>

#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "net/FrameReader.h"
#include "net/MsgInfo.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/NetReconnect.h"
#include "net/msg/Connection.h"

namespace QEND {
namespace {

// Calls a copy of the list, which a callback may change. If one fails, the others are called all the same.
template <class C, class... A>
void CallAll(std::vector<C> callbacks, const char* context, const A&... arguments) {
    for (const C& callback : callbacks) engine::RunAndLogFailure(context, [&] { callback(arguments...); });
}

// A failure is logged and ends the handling of this message only.
template <class F>
void RunAndLogMessageFailure(int16_t cmd, F&& handle) {
    try {
        handle();
    } catch (...) {
        log::WriteCurrentException(MsgName(cmd));
    }
}

}  // namespace

NetClientThread::NetClientThread(NetMgr& netMgr) : m_netMgr(netMgr) {}

// The threads hold on to queues that are members here, so they must have ended before the members
// go.
NetClientThread::~NetClientThread() { ForceClose(); }

void NetClientThread::update() {
    // After 0.35 s there are 3 passes, which allow 6 messages. m_updatedUntil moves on by 0.3 s
    // only, and the remaining 0.05 s count towards the next pass.
    const auto passes = static_cast<size_t>((RealTime() - m_updatedUntil) / PassInterval);
    if (passes == 0) return;
    m_updatedUntil += static_cast<double>(passes) * PassInterval;

    if (m_reconnect) m_reconnect->Update();
    // The flag is cleared before the call, because a callback of ConnectFailed may ask for a new
    // connection and set it again.
    if (std::exchange(m_prepareConnect, false)) StartAttemptOrFail();
    if (m_connector) return SuperviseAttempt();
    if (m_isConnectted) SuperviseConnection();
    dispatchMsg(passes * MessagesPerPass);
}

// --- Connecting

void NetClientThread::SetServer(const std::string& host, int32_t port) {
    // connectOK replaces m_serverIP with the address it found, so the host is compared with the
    // requested name as well. Either one means the same server, and its waiting messages stay.
    if ((host != m_requestedHost && host != m_serverIP) || port != m_serverPort) m_earlyMessages.clear();
    m_requestedHost = m_serverIP = host;
    m_serverPort = port;
}

void NetClientThread::ConnectAsyncWithIp() {
    if (m_tcpClient && m_tcpClient->IsConnected()) Disconnect();
    ForceClose();
    // Must come after ForceClose, which clears this flag.
    m_prepareConnect = true;
    tryCount = 0;
    log::Info("ConnectAsyncWithIp m_prepareConnect = true ip:{0} port:{1}", m_serverIP, m_serverPort);
}

void NetClientThread::StartAttemptOrFail() {
    // A failed attempt sets m_prepareConnect and so leads back here in a later pass. Attempts get
    // the numbers 0 and 1; with tryCount at 2 the callbacks hear of the failure.
    if (tryCount == AttemptsPerConnect) return ConnectFailed();
    m_packetUtil = PacketUtil::FromSetting(ClientSetting::Instance().GetStringValue("PacketKey").value_or(""));
    // A key that can't be used fails at once, without a second attempt.
    if (!m_packetUtil) {
        log::Error("The client setting PacketKey is not 60 hexadecimal digits");
        return ConnectFailed();
    }
    log::Info("beginconnect");
    m_connector = engine::New<ConnectThread>(m_serverIP, m_serverPort, tryCount++, UnscaledTime());
    m_connector->Run();
}

void NetClientThread::SuperviseAttempt() {
    if (m_connector->CheckTimeOut(UnscaledTime())) {
        std::exchange(m_connector, nullptr)->Abort();
        m_prepareConnect = true;
    } else if (m_connector->IsError() || m_connector->IsConnected()) {
        // m_connector is emptied before the callbacks of connectOK run, so one that closes the
        // connection finds no attempt to abort. The local pointer keeps the attempt alive
        // meanwhile.
        auto attempt = std::exchange(m_connector, nullptr);
        attempt->WaitTermination();  // the thread has done its work and ends at once
        if (attempt->IsConnected()) return connectOK(*attempt);
        log::Error("Connect error:" + attempt->ErrorMsg());
        m_prepareConnect = true;
    }
}

void NetClientThread::connectOK(const ConnectThread& attempt) {
    m_tcpClient = attempt.ConnectedSocket();
    m_serverIP = attempt.Address();
    m_isConnectted = true;
    // Packet numbers start again with each connection, and must do so before the waiting messages
    // are queued below.
    m_PackHeaderIndex = 1;
    m_handledSinceConnect.clear();
    for (const EarlyMessage& message : std::exchange(m_earlyMessages, {}))
        RunAndLogMessageFailure(message.cmd, [&] { QueuePacket(message.cmd, message.body); });
    // Called after the waiting messages are queued, so whatever a callback sends goes out behind
    // them.
    CallAll(onConnect, "connected", true, NetEndPoint{m_serverIP, m_serverPort});
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_CrossConnect, EventParameter::Get());
}

void NetClientThread::ConnectFailed() {
    CallAll(onConnect, "not connected", false, NetEndPoint{m_serverIP, m_serverPort});
}

// --- Watching over the connection

void NetClientThread::SuperviseConnection() {
    // This look at the socket is right only before the receive thread runs. That thread takes the bytes away, so
    // "nothing to read" no longer means that the connection has ended.
    const bool ended = !m_receiver && m_tcpClient->WaitUntilReadable({}) && m_tcpClient->AvailableBytes() == 0;
    // The first check that finds the connection in order starts the threads. Until then queued
    // packets wait in sendMsgs.
    if (m_tcpClient->IsConnected() && !ended) {
        checkCounter = 0;
        if (!m_receiver) StartThreads();
        return;
    }
    // Goes on at the third broken check in a row at the earliest, and not while the receiver still
    // runs, since it may yet add messages.
    if (++checkCounter < 3 || (m_receiver && m_receiver->IsRunning())) return;
    // Handles the messages that have arrived before it reports the lost connection. A handler may have reconnected by
    // then.
    const auto connection = m_tcpClient;
    // Without a limit, since closing the connection would clear what is left in the queue.
    dispatchMsg(std::numeric_limits<size_t>::max());
    if (m_tcpClient == connection) CloseAsLost("The game server has closed the connection");
}

void NetClientThread::StartThreads() {
    m_sender = engine::New<SenderThread>(m_tcpClient, sendMsgs);
    m_sender->Run();
    m_receiver = engine::New<ReceiverThread>(m_tcpClient, *m_packetUtil, recvMsgs);
    m_receiver->Run();
}

void NetClientThread::CloseAsLost(const char* reason) {
    log::Error(reason);
    // Closes before the callbacks run, so that a connection started by one of them isn't closed
    // again here.
    ForceClose();
    CallAll(onError, "connection lost", ConnectionLost);
    CallAll(onClose, "connection closed");
}

void NetClientThread::Disconnect() {
    ForceClose();
    onConnect.clear();
    onClose.clear();
    msgTypes.Clear();
    msgHandlers.clear();
    msgExHandlers.clear();
    m_earlyMessages.clear();
}

void NetClientThread::ForceClose() {
    if (m_connector) m_connector->Abort();
    m_connector = nullptr;
    m_prepareConnect = false;
    m_isConnectted = false;

    if (m_sender) m_sender->TryFlushAndStop();  // the last messages, such as a logout, are still sent
    const std::array<engine::Ptr<BasicThread>, 2> threads{std::exchange(m_sender, nullptr),
                                                          std::exchange(m_receiver, nullptr)};
    // Both threads get their flag before the socket closes, so it is already set when their
    // network calls end.
    for (const auto& thread : threads)
        if (thread) thread->SetTerminateFlag();
    if (m_tcpClient) m_tcpClient->Close();  // ends the threads' calls that wait for the network
    // The queues may be cleared only after both threads have ended, or a thread could still add a
    // message of the old connection.
    for (const auto& thread : threads)
        if (thread) thread->WaitTermination();
    m_tcpClient = nullptr;
    // Messages on their way belong to this connection: packets are numbered, and the server sends everything again.
    sendMsgs.Clear();
    recvMsgs.Clear();
    // Even a message that was queued counts as lost while the server's answer is missing.
    if (m_mapLoadedMessage) m_mapLoadedMessage->lost = true;
}

// --- Sending

void NetClientThread::send(int16_t cmd, std::span<const uint8_t> body) {
    // Kept before the checks below, which may return without sending. It counts as lost until
    // QueuePacket has queued it.
    if (cmd == NetMsgDef::C_MAINPLAYERENTERSCEN) m_mapLoadedMessage = {{body.begin(), body.end()}, true};
    if (m_reconnect && !m_isConnectted) return m_reconnect->OnSendWithoutConnection();
    if (m_reconnect && m_reconnect->IsStartReconnect()) return;  // the server waits for C_RECONNECT first
    if (m_isConnectted) return QueuePacket(cmd, body);
    // Stored before connecting: with no connection there, ConnectAsyncWithIp only calls
    // ForceClose, which keeps the waiting messages.
    m_earlyMessages.push_back({cmd, {body.begin(), body.end()}});
    if (!m_prepareConnect && !m_connector) ConnectAsyncWithIp();
}

void NetClientThread::QueuePacket(int16_t cmd, std::span<const uint8_t> body) {
    log::Info("request {0}", MsgName(cmd));
    m_packet.Init(*m_packetUtil, cmd, m_PackHeaderIndex, body);
    // Moves on only after Init has succeeded, so a message that fails there uses up no number.
    m_PackHeaderIndex = PacketHeader::NextIndex(m_PackHeaderIndex);
    sendMsgs.Add(m_packet.Packet());
    m_sentRequestCount += cmd != NetMsgDef::C_MOVETO && cmd != NetMsgDef::C_MOVESTOP && cmd != NetMsgDef::C_CHANGEDIR;
    if (cmd == NetMsgDef::C_MAINPLAYERENTERSCEN && m_mapLoadedMessage) m_mapLoadedMessage->lost = false;
}

void NetClientThread::ResendMapLoadedIfLost() {
    if (!m_mapLoadedMessage || !m_mapLoadedMessage->lost) return;
    // A copy is needed: send() replaces m_mapLoadedMessage, and a span of the old body would then
    // point to freed memory.
    const std::vector<uint8_t> body = m_mapLoadedMessage->body;
    send(NetMsgDef::C_MAINPLAYERENTERSCEN, body);
}

// --- Received messages

bool NetClientThread::bindMsgHandler(int16_t cmd, MsgHandler handler) {
    NoteHandlerAndLogDuplicate(cmd);
    // emplace leaves an existing handler in place and returns false in `second`.
    return msgHandlers.emplace(cmd, std::move(handler)).second;
}

bool NetClientThread::bindMsgExHandler(int16_t cmd, MsgExHandler handler) {
    NoteHandlerAndLogDuplicate(cmd);
    return msgExHandlers.emplace(cmd, std::move(handler)).second;
}

void NetClientThread::unbindMsgHandler(int16_t cmd) {
    msgHandlers.erase(cmd);
    m_handledSinceConnect.erase(cmd);
}

void NetClientThread::unbindMsgExHandler(int16_t cmd) {
    msgExHandlers.erase(cmd);
    m_handledSinceConnect.erase(cmd);
}

void NetClientThread::NoteHandlerAndLogDuplicate(int16_t cmd) {
    // Asks the set and not the handler maps: ForceClose keeps the handlers, and registering them
    // anew after a reconnect would otherwise be logged as a duplicate.
    if (!m_handledSinceConnect.insert(cmd).second)
        log::Info("{0} has a second listener, who hears nothing", MsgName(cmd));
}

void NetClientThread::dispatchMsg(size_t maxCount) {
    RecvQueue::Message message;
    // A frame counts as one message, however many it carries. A handler that closes the connection
    // clears the queue, which ends the loop.
    for (size_t i = 0; i < maxCount && recvMsgs.PopMessage(message); ++i) {
        RunAndLogMessageFailure(message.cmd, [&] {
            if (message.cmd == NetMsgDef::S_FRAME_MSG) {
                UnpackFrameMessages(message.body);
            } else if (message.cmd == NetMsgDef::S_HEART_BEAT) {
                NetReadBuffer reader(message.body);
                MsgData_sHeartBeat reply;
                reply.unpack(reader);
                m_netMgr.OnReceiveHearBeat(message.tick, reply);
            } else {
                SendMessage(message.cmd, message.body);
            }
        });
        m_lastMessageTime = UnscaledTime();
        NetReadBuffer::CacheBuff();  // empties the reader, since a script may have kept it
    }
}

void NetClientThread::UnpackFrameMessages(std::span<const uint8_t> frame) {
    // A handler's failure costs only its own message. If the frame itself is too short, the error
    // goes up to dispatchMsg, which logs it under S_FRAME_MSG, and the rest of the frame is
    // skipped.
    FrameReader messages(frame);
    // A handler may end the connection.
    while (m_isConnectted && messages.ReadNextMessage())
        RunAndLogMessageFailure(messages.cmd, [&] { SendMessage(messages.cmd, messages.body); });
}

void NetClientThread::SendMessage(int16_t cmd, std::span<const uint8_t> body) {
    // Done before the handlers run, since one of them may send the next C_MAINPLAYERENTERSCEN,
    // which must be kept.
    if (cmd == NetMsgDef::S_MAINPLAYERENTERSCENE || cmd == NetMsgDef::S_ENTERSCENE) m_mapLoadedMessage.reset();
    NetReadBuffer& reader = NetReadBuffer::CacheBuff();
    reader.Init(body);
    // A raw handler takes precedence: the record is then neither created nor unpacked.
    if (auto raw = msgExHandlers.find(cmd); raw != msgExHandlers.end()) {
        MsgExHandler handler = raw->second;  // a copy, since the handler may unregister itself
        handler(&reader);
    } else if (engine::Ptr<MsgData> record = msgTypes.Create(cmd)) {
        // If the body is too short, this throws, and the handler never sees a half-filled record.
        record->unpack(reader);
        auto typed = msgHandlers.find(cmd);
        if (typed == msgHandlers.end()) return log::Info("nothing handles the message {0}", MsgName(cmd));
        MsgHandler handler = typed->second;
        handler(std::move(record));
    } else {
        // Reached only by ids with neither a raw handler nor a registered record.
        m_netMgr.DispatchToScripts(cmd, reader);
    }
}

}  // namespace QEND
