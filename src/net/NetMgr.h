// Connects to the game server, sends requests, and registers handlers for messages. A component of the hub's root
// object, reached through CoreEntry::netMgr. It also sends the heartbeat of the connection.
#pragma once

#include <memory>

#include "core/PendingRequest.h"
#include "engine/object/Component.h"
#include "engine/script/ScriptTable.h"
#include "net/NetClientThread.h"
#include "net/NetGame.h"
#include "net/msg/Connection.h"

namespace QEND {

class NetMgr : public engine::Component {
public:
    enum Page : int32_t { login = 0, actor = 1, game = 2 };
    // How far connecting has come. GE_CONNECTINFO carries it.
    enum ConnectInfo : int32_t {
        connectlogin = 0,
        loginok = 1,
        loginfailed = 2,
        cannotlogin = 3,
        connectactor = 4,
        actorok = 5,
        connectgame = 6,
        gameok = 7,
        connectedlogin_Successfull = 8,
        connecttimeout = 9
    };
    static constexpr double HEAR_BEAT_GAP = 5;  // seconds of game time from an answer to the next heartbeat
    // Seconds until the next heartbeat is sent, when one isn't answered.
    static constexpr double HEAR_BEAT_TIME_OUT = 10;
    // After so many seconds without any message, a server that has answered heartbeats before, and hasn't answered the
    // last one, counts as lost.
    static constexpr double MaxSilenceSeconds = 60;

    static void Describe(engine::Type<NetMgr>& type);

    // Sets the game that uses this connection.
    void SetGame(engine::Ptr<NetGame> game) { m_game = std::move(game); }
    NetGame& Game() const { return *m_game; }

    // Starts to connect, and returns at once; the connect callbacks tell whether it has succeeded. The server is a host
    // name or an address.
    void connect(int32_t page, const std::string& serverip, int32_t port);
    // Ends the connection, and forgets handlers and callbacks, except those for errors. They have to be registered
    // again after the next connect.
    void disconnect();
    // Ends the connection, and keeps handlers and callbacks. Call it before you connect to another server.
    void forceClose();
    // Ends the connection as if it had been lost: the callbacks for errors and closing are called.
    void CloseAsLost(const char* reason);
    // Tells the server after a reconnect that the map is loaded, if the first message about that was lost.
    void ResendMapLoadedIfLost();
    bool IsConnected() const { return m_net && m_net->IsConnectted(); }
    // Returns the server's address; empty before the first connect.
    std::string getSettedHost() const { return m_net ? m_net->m_serverIP : ""; }
    int32_t getSettedPort() const { return m_net ? m_net->m_serverPort : 0; }

    // Sends a message for scripts; other code calls Send (Send.h). When `data` is null, the body is empty. Fails with
    // MsgError when the message doesn't fit a packet.
    void sendAs(int16_t cmd, const MsgData* data);
    // Sends a table of the scripts, which writes the body in its function "Pack".
    using ScriptMsg = engine::Ptr<engine::ScriptTable>;
    void sendAs(int16_t cmd, const ScriptMsg& data);

    // Registers the class of a message's record. Returns false when the message has one already, and before the first
    // connect.
    bool registerMsgType(int16_t cmd, const engine::TypeInfo* type);
    // Registers the handler of a message, which gets its record. The first one stays. Does nothing before the first
    // connect.
    void bindMsgHandler(int16_t cmd, MsgHandler handler);
    void unbindMsgHandler(int16_t cmd);
    // Registers a handler that reads the bytes itself. The first one stays. Does nothing before the first connect.
    void bindMsgExHandler(int16_t cmd, MsgExHandler handler);
    void unbindMsgExHandler(int16_t cmd);

    // The bind functions add a callback only once. The add functions don't check whether it is there already. All do
    // nothing before the first connect.
    void bindConnect(const delegateNetConnected& cb);
    void bindConnectClose(const delegateNetClose& cb);
    void bindConnectError(const delegateNetError& cb);
    void addConnectCB(const delegateNetConnected& cb);
    void addConnectCloseCB(const delegateNetClose& cb);
    void addConnectErrorCB(const delegateNetError& cb);
    void removeConnectCB(const delegateNetConnected& cb);
    void removeConnectCloseCB(const delegateNetClose& cb);
    void removeConnectErrorCB(const delegateNetError& cb);

    // Returns whether the last connection was begun to the game server. The player may not have logged in yet.
    bool IsLogin() const { return m_page == game; }
    void ResetLoginStaus() { m_page = login; }
    const engine::Ptr<NetReconnect>& Reconnect() const { return m_reconnect; }

    // Returns the last round trips in milliseconds, at most 5, the oldest first.
    const std::vector<int32_t>& HearBeatDelay() const { return m_HearBeatDelay; }
    void AddHearBeatDelay(int32_t delay);
    void OnReceiveHearBeat(int64_t tick, const MsgData_sHeartBeat& info);

    // How many messages have been sent so far, but for those about walking, stopping and turning: nobody answers these.
    int64_t Sent() const { return m_net ? m_net->SentCountWithoutMoves() : 0; }
    // Calls `callback` once all that was sent until now has been answered, and the answers have been handled. The
    // server answers in order, so the reply to the next heartbeat tells. Without a connection, or without that reply
    // after 10 s, `callback` is called all the same.
    void WhenAnswered(engine::Callback<void()> callback);

    // Calls `fun` in the next frame, or in the first one after the first connect.
    void AddToMainThreadFun(engine::Callback<void()> fun) { MainThreadFun.push_back(std::move(fun)); }

    // Numbers that scripts keep here. The game doesn't use them.
    int32_t getActorId() const { return m_actorId; }
    void setActorId(int32_t id) { m_actorId = id; }
    int32_t getAccountId() const { return m_accountId; }
    void setAccountId(int32_t id) { m_accountId = id; }

    void StartRecordingNet() {}            // does nothing; scripts still call it
    void StopRecordingNet() {}             // does nothing; scripts still call it
    void SaveNetFlow(int32_t, int32_t) {}  // does nothing; scripts still call it

    // Gives a message without a record and without a handler to the scripts.
    void DispatchToScripts(int16_t cmd, NetReadBuffer& reader);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // Calls a function of the scripts' table "Net", with the table as its first argument. Returns false when there is
    // none.
    template <class... A>
    bool CallNetScript(const char* function, const A&... arguments);
    void Heartbeat();
    void RunAnsweredOrExpiredCallbacks();
    void onConnected(bool isSuccessfull, const NetEndPoint& remote);

    engine::Ptr<NetGame> m_game = engine::New<NetGame>();
    std::unique_ptr<NetClientThread> m_net;  // null before the first connect
    engine::Ptr<NetReconnect> m_reconnect;
    int32_t m_page = login;
    int32_t m_actorId = 0;
    int32_t m_accountId = 0;
    std::vector<engine::Callback<void()>> MainThreadFun;

    // The numbers of the last heartbeat that was sent, and of the last one that was answered or lost.
    int64_t m_lastSentHeartbeat = 0, m_lastAnsweredHeartbeat = 0;
    bool m_serverAnswersHeartbeats = false;  // this server has answered a heartbeat
    // This server answers no heartbeats, as some never do; stays set over a lost connection.
    bool m_serverIgnoresHeartbeats = false;
    double m_unansweredSince = 0;   // when the oldest unanswered heartbeat was sent, in UnscaledTime
    double m_HearBeatGapCount = 0;  // seconds of game time until the next heartbeat
    double m_HearBeatSendTimeStamp = 0;
    int64_t m_HearBeatSendTimeTicks = 0;
    int64_t m_HearBeatLastTime = 0;
    std::vector<int32_t> m_HearBeatDelay;

    // A call of WhenAnswered: `heartbeat` is the number of the heartbeat whose answer it waits for.
    struct WaitingCallback {
        int64_t heartbeat;
        PendingRequest pending;
        engine::Callback<void()> callback;
    };
    std::vector<WaitingCallback> m_waitingCallbacks;
};

}  // namespace QEND
