// The connection to the game server: connects, watches its threads, and gives received messages to their handlers.
// NetMgr owns it and calls update() in every frame. Everything runs on the main thread and never waits for the network,
// except that closing the connection gives the last packets up to 50 milliseconds to leave.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "net/ConnectThread.h"
#include "net/MsgRegistry.h"
#include "net/NetCallbacks.h"
#include "net/NetEncrypt.h"
#include "net/ReceiverThread.h"
#include "net/SendBuffer.h"
#include "net/SenderThread.h"

namespace QEND {

class NetMgr;
class NetReconnect;

class NetClientThread {
public:
    static constexpr int32_t ConnectionLost = 10051;  // the code that the error callbacks get
    static constexpr double PassInterval = 0.1;       // seconds between two passes of update()
    static constexpr size_t MessagesPerPass = 2;
    static constexpr int AttemptsPerConnect = 2;

    explicit NetClientThread(NetMgr& netMgr);
    ~NetClientThread();

    // Sets the server for the next connections. Messages that still wait for a connection to another server are
    // dropped.
    void SetServer(const std::string& host, int32_t port);
    // Starts to connect to m_serverIP, in up to two attempts.
    void ConnectAsyncWithIp();
    bool IsConnectted() const { return m_isConnectted; }

    // Call it in every frame. It works every 0.1 s. When more time has passed, as after a long frame, it takes in as
    // many more messages, so that it doesn't fall behind the server.
    void update();

    // Sends a message. Fails with MsgError when the body is too long. Without a connection the message is dropped,
    // except on the login page: there it waits for the connection, and opens one.
    void send(int16_t cmd, std::span<const uint8_t> body);
    // How many messages have been sent so far, but for those about walking, stopping and turning: nobody answers these.
    int64_t SentCountWithoutMoves() const { return m_sentRequestCount; }
    // Tells the server after a reconnect that the map is loaded, if the first message about that was lost.
    void ResendMapLoadedIfLost();

    // Registers the handler of a message. Returns false when it has one already, which stays.
    bool bindMsgHandler(int16_t cmd, MsgHandler handler);
    bool bindMsgExHandler(int16_t cmd, MsgExHandler handler);
    void unbindMsgHandler(int16_t cmd);
    void unbindMsgExHandler(int16_t cmd);

    // Ends the connection, and forgets records, handlers, waiting messages and all callbacks except onError.
    void Disconnect();
    // Ends the connection, and keeps handlers and callbacks.
    void ForceClose();
    // Ends the connection as if it had been lost: calls onError and onClose.
    void CloseAsLost(const char* reason);
    // Returns when the last message was handled, in UnscaledTime.
    double LastMessageUnscaledTime() const { return m_lastMessageTime; }

    // A host name or an address. Once connected, it is the address that was found.
    std::string m_serverIP;
    int32_t m_serverPort = 0;

    // Meant for servers that exchange salts with their games: no packet goes through it.
    NetEncrypt m_netEncrypt;

    MsgRegistry msgTypes;
    std::vector<delegateNetConnected> onConnect;
    std::vector<delegateNetClose> onClose;
    std::vector<delegateNetError> onError;
    engine::Ptr<NetReconnect> m_reconnect;  // null on the login page

private:
    void StartAttemptOrFail();
    void SuperviseAttempt();
    void connectOK(const ConnectThread& attempt);
    void ConnectFailed();
    void SuperviseConnection();
    void StartThreads();
    void QueuePacket(int16_t cmd, std::span<const uint8_t> body);

    void dispatchMsg(size_t maxCount);
    void UnpackFrameMessages(std::span<const uint8_t> frame);
    void SendMessage(int16_t cmd, std::span<const uint8_t> body);
    void NoteHandlerAndLogDuplicate(int16_t cmd);

    NetMgr& m_netMgr;
    double m_updatedUntil = 0;  // in RealTime
    double m_lastMessageTime = 0;

    std::optional<PacketUtil> m_packetUtil;
    bool m_prepareConnect = false;  // true: the next pass starts an attempt
    int32_t tryCount = 0;           // attempts started since ConnectAsyncWithIp
    engine::Ptr<ConnectThread> m_connector;

    std::shared_ptr<engine::TcpSocket> m_tcpClient;
    bool m_isConnectted = false;
    int32_t checkCounter = 0;  // how many checks have found the connection broken since it was last in order
    engine::Ptr<ReceiverThread> m_receiver;
    engine::Ptr<SenderThread> m_sender;
    RecvQueue recvMsgs;
    SendQueue sendMsgs;
    SendBuffer m_packet;
    int16_t m_PackHeaderIndex = 1;
    int64_t m_sentRequestCount = 0;

    struct EarlyMessage {
        int16_t cmd;
        std::vector<uint8_t> body;
    };
    std::vector<EarlyMessage> m_earlyMessages;  // sent on the login page before there was a connection
    std::string m_requestedHost;                // the host as the caller named it

    // The last C_MAINPLAYERENTERSCEN, until the server has answered it. `lost`: it was not sent, or the connection
    // ended first.
    struct MapLoadedMessage {
        std::vector<uint8_t> body;
        bool lost;
    };
    std::optional<MapLoadedMessage> m_mapLoadedMessage;

    std::unordered_map<int16_t, MsgHandler> msgHandlers;
    std::unordered_map<int16_t, MsgExHandler> msgExHandlers;
    // Messages that got a handler since the connection was made: all handlers are registered anew then.
    std::unordered_set<int16_t> m_handledSinceConnect;
};

}  // namespace QEND
