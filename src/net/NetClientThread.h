// The connection to the game server: connects, watches over its threads, and hands received messages to whom they
// belong. Lives in NetMgr, which steps it in every frame. All of it runs on the main thread and never waits for the
// network, except that closing the connection gives the last packets up to 50 milliseconds to leave.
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
    static constexpr double PassInterval = 0.1;       // seconds
    static constexpr size_t MessagesPerPass = 2;
    static constexpr int AttemptsPerRequest = 2;

    explicit NetClientThread(NetMgr& netMgr);
    ~NetClientThread();

    // Whom the next connections go to. What still waits for a connection to another server is dropped.
    void SetServer(const std::string& host, int32_t port);
    // Begins a request: up to two attempts to connect to m_serverIP.
    void ConnectAsyncWithIp();
    bool IsConnectted() const { return m_isConnectted; }

    // Once a frame; works in passes. Those that came due during a long frame, or while the game was minimised, are one
    // with more messages: it doesn't fall behind the server.
    void update();

    // Fails with MsgError when the body is too long. On the login page, where nobody reconnects, a message waits for
    // the connection and asks for it; else it is dropped.
    void send(int16_t cmd, std::span<const uint8_t> body);
    // How many messages have left by now that ask for something: walking and turning only tell.
    int64_t Sent() const { return m_sent; }
    // After a resume: that the map is loaded, when the server has not heard of it.
    void ReportMapAgain();

    // The first handler of an id stays; false for a further one.
    bool bindMsgHandler(int16_t cmd, MsgHandler handler);
    bool bindMsgExHandler(int16_t cmd, MsgExHandler handler);
    void unbindMsgHandler(int16_t cmd);
    void unbindMsgExHandler(int16_t cmd);

    // Ends the connection and forgets records, handlers, waiting messages and all callbacks but those for errors.
    void Disconnect();
    // Ends the connection only.
    void ForceClose();
    // The same, and tells it to all who wait for that.
    void Lose(const char* why);
    // When the last message came, in unscaled time.
    double HeardAt() const { return m_heardAt; }

    // A host name or an address; the one that was found takes its place.
    std::string m_serverIP;
    int32_t m_serverPort = 0;

    // Meant for servers that exchange salts with their games: no packet goes through it.
    NetEncrypt m_netEncrypt;

    MsgRegistry msgTypes;
    std::vector<delegateNetConnected> onConnect;
    std::vector<delegateNetClose> onClose;
    std::vector<delegateNetError> onError;
    engine::Ptr<NetReconnect> m_reconnect;  // none on the login page

private:
    void StartAttempt();
    void SuperviseAttempt();
    void connectOK(const ConnectThread& attempt);
    void ConnectFailed();
    void CheckConnection();
    void StartThreads();
    void Queue(int16_t cmd, std::span<const uint8_t> body);

    void dispatchMsg(size_t most);
    void UnpackFrameMessages(std::span<const uint8_t> frame);
    void SendMessage(int16_t cmd, std::span<const uint8_t> body);
    void NoteListener(int16_t cmd);

    NetMgr& m_netMgr;
    double m_passedUntil = 0;  // by the device's clock
    double m_heardAt = 0;

    std::optional<PacketUtil> m_packetUtil;
    bool m_prepareConnect = false;  // the next pass makes an attempt
    int32_t tryCount = 0;           // attempts made for this request
    engine::Ptr<ConnectThread> m_connector;

    std::shared_ptr<engine::TcpSocket> m_tcpClient;
    bool m_isConnectted = false;
    int32_t checkCounter = 0;  // checks that failed since the last good one
    engine::Ptr<ReceiverThread> m_receiver;
    engine::Ptr<SenderThread> m_sender;
    RecvQueue recvMsgs;
    SendQueue sendMsgs;
    SendBuffer m_packet;
    int16_t m_PackHeaderIndex = 1;
    int64_t m_sent = 0;

    struct EarlyMessage {
        int16_t cmd;
        std::vector<uint8_t> body;
    };
    std::vector<EarlyMessage> m_early;  // sent on the login page before there was a connection
    std::string m_host;                 // as it was asked for

    // C_MAINPLAYERENTERSCEN until the server answers it.
    struct MapReport {
        std::vector<uint8_t> body;
        bool lost;
    };
    std::optional<MapReport> m_mapReport;

    std::unordered_map<int16_t, MsgHandler> msgHandlers;
    std::unordered_map<int16_t, MsgExHandler> msgExHandlers;
    std::unordered_set<int16_t> m_boundNow;  // since the connection came up: all bind theirs anew then
};

}  // namespace QEND
