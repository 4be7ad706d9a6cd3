// The way to the game server for everybody else: connecting, sending requests, and handlers for what comes back. A
// component of the hub's root object, reached through CoreEntry::netMgr. It also keeps the heartbeat of the connection.
#pragma once

#include <memory>

#include "core/OpenRequest.h"
#include "engine/object/Component.h"
#include "engine/script/ScriptTable.h"
#include "net/NetClientThread.h"
#include "net/NetGame.h"
#include "net/msg/Connection.h"

namespace QEND {

class NetMgr : public engine::Component {
public:
    enum Page : int32_t { login = 0, actor = 1, game = 2 };
    // How far the connecting has come: GE_CONNECTINFO carries it.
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
    static constexpr double HEAR_BEAT_GAP = 5;        // seconds of game time from an answer to the next heartbeat
    static constexpr double HEAR_BEAT_TIME_OUT = 10;  // seconds until an unanswered one is sent again
    // Seconds without any message until a server that has answered before, and owes an answer now, counts as lost.
    static constexpr double LongestSilence = 60;

    static void Describe(engine::Type<NetMgr>& type);

    // The game that plays over this connection.
    void SetGame(engine::Ptr<NetGame> game) { m_game = std::move(game); }
    NetGame& Game() const { return *m_game; }

    // Returns at once; the connect callbacks tell how it went. The server is a host name or an address.
    void connect(int32_t page, const std::string& serverip, int32_t port);
    // Ends the connection and forgets handlers and callbacks; the next connect begins anew.
    void disconnect();
    // Ends the connection only: before a connect to another server.
    void forceClose();
    // The same, and tells it to all who wait for that.
    void Lose(const char* why);
    void ReportMapAgain();
    bool IsConnected() const { return m_net && m_net->IsConnectted(); }
    std::string getSettedHost() const { return m_net ? m_net->m_serverIP : ""; }
    int32_t getSettedPort() const { return m_net ? m_net->m_serverPort : 0; }

    // Sends a message for scripts; other code calls Send (Send.h). Null sends an empty body. Fails with MsgError when
    // the message does not fit a packet.
    void sendAs(int16_t cmd, const MsgData* data);
    // A table of the scripts, which writes itself with its function "Pack".
    using ScriptMsg = engine::Ptr<engine::ScriptTable>;
    void sendAs(int16_t cmd, const ScriptMsg& data);

    // Before the first connect this gives false, and the four below do nothing.
    bool registerMsgType(int16_t cmd, const engine::TypeInfo* type);
    void bindMsgHandler(int16_t cmd, MsgHandler handler);
    void unbindMsgHandler(int16_t cmd);
    void bindMsgExHandler(int16_t cmd, MsgExHandler handler);
    void unbindMsgExHandler(int16_t cmd);

    // Binding adds a callback once; adding does not look whether it is there.
    void bindConnect(const delegateNetConnected& cb);
    void bindConnectClose(const delegateNetClose& cb);
    void bindConnectError(const delegateNetError& cb);
    void addConnectCB(const delegateNetConnected& cb);
    void addConnectCloseCB(const delegateNetClose& cb);
    void addConnectErrorCB(const delegateNetError& cb);
    void removeConnectCB(const delegateNetConnected& cb);
    void removeConnectCloseCB(const delegateNetClose& cb);
    void removeConnectErrorCB(const delegateNetError& cb);

    bool IsLogin() const { return m_page == game; }  // he has logged in
    void ResetLoginStaus() { m_page = login; }
    const engine::Ptr<NetReconnect>& Reconnect() const { return m_reconnect; }

    // The last round trips in milliseconds, at most 5, the oldest first.
    const std::vector<int32_t>& HearBeatDelay() const { return m_HearBeatDelay; }
    void AddHearBeatDelay(int32_t delay);
    void OnReceiveHearBeat(int64_t tick, const MsgData_sHeartBeat& info);

    // How many messages have left by now that ask for something: walking and turning only tell.
    int64_t Sent() const { return m_net ? m_net->Sent() : 0; }
    // Calls when the answers to all that was sent so far are there, and everybody has shown them. The server answers in
    // order, so what a heartbeat brings back that leaves now comes behind them. Nobody waits for a lost line, nor for
    // longer than for a heartbeat.
    void WhenAnswered(engine::Callback<void()> call);

    // Runs in the next frame. Before the first connect it waits for that.
    void AddToMainThreadFun(engine::Callback<void()> fun) { MainThreadFun.push_back(std::move(fun)); }

    // Numbers that the scripts keep here.
    int32_t getActorId() const { return m_actorId; }
    void setActorId(int32_t id) { m_actorId = id; }
    int32_t getAccountId() const { return m_accountId; }
    void setAccountId(int32_t id) { m_accountId = id; }

    // Scripts still use these switches; nothing is recorded.
    void StartRecordingNet() {}
    void StopRecordingNet() {}
    void SaveNetFlow(int32_t, int32_t) {}

    // A message without a record and a handler.
    void DispatchToScripts(int16_t cmd, NetReadBuffer& reader);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // A function of the scripts' table "Net", with the table before the arguments. False when there is none.
    template <class... A>
    bool CallScripts(const char* function, const A&... arguments);
    void Heartbeat();
    void TellAnswered();
    void onConnected(bool isSuccessfull, const NetEndPoint& remote);

    engine::Ptr<NetGame> m_game = engine::New<NetGame>();
    std::unique_ptr<NetClientThread> m_net;  // from the first connect on
    engine::Ptr<NetReconnect> m_reconnect;
    int32_t m_page = login;
    int32_t m_actorId = 0;
    int32_t m_accountId = 0;
    std::vector<engine::Callback<void()>> MainThreadFun;

    int64_t m_heartbeats = 0, m_answered = 0;  // how many have left, and the last one that is not awaited any more
    bool m_answersHearBeat = false;            // this server does
    bool m_isMute = false;                     // some never do, after a lost line either
    double m_awaitsSince = 0;                  // unscaled time
    double m_HearBeatGapCount = 0;             // until the next one is sent
    double m_HearBeatSendTimeStamp = 0;
    int64_t m_HearBeatSendTimeTicks = 0;
    int64_t m_HearBeatLastTime = 0;
    std::vector<int32_t> m_HearBeatDelay;

    // Who waits for the answers to all that had left before a heartbeat.
    struct Waiting {
        int64_t heartbeat;
        OpenRequest open;
        engine::Callback<void()> call;
    };
    std::vector<Waiting> m_waiting;
};

}  // namespace QEND
