// Brings a lost game connection back: three attempts by itself, then the player decides. When the server answers again,
// the game asks it to go on where it was. Reached through NetMgr::Reconnect.
#pragma once

#include <functional>

#include "core/GameEvent.h"
#include "net/NetCallbacks.h"
#include "net/NetGame.h"

namespace QEND {

class EventParameter;
class NetMgr;

class NetReconnect : public engine::Record {
public:
    // The times are seconds of the unscaled clock, which runs on while the game stands still.
    static constexpr int32_t MaxAutoReconnectTime = 3;  // attempts
    static constexpr double ReconnectTimeGap = 3;
    static constexpr double TimeCount = 290;  // the server gives the role up a little later
    static constexpr double AnswerTime = 10;  // for the server to say whether the game goes on
    // A connection that is lost again sooner did not come back: the attempts go on where they were.
    static constexpr double ProvenAfter = 10;

    static void Describe(engine::Type<NetReconnect>& type);

    explicit NetReconnect(NetMgr& netMgr);

    // Hears of lost connections from now on.
    void BindConnect();
    void RegisterNetMsg();

    // One step, at each pass of the client.
    void Update();
    bool IsStartReconnect() const { return m_stage == Stage::Trying || m_stage == Stage::Asking; }
    // From the loss of the connection until the server has said that the game goes on: what the player sees may be old.
    bool IsAway() const { return IsStartReconnect() || m_stage == Stage::Resuming; }
    // Something was to be sent, but there is no connection.
    void OnSendWithoutConnection();
    // Gives up a connection that may only look alive. That it ends says nothing against the server: the attempts are
    // counted from the first one again.
    void ConnectAnew();

    void onBtnReconnect();
    void onBtnGotoLogin();

private:
    void onConnectedError(int32_t errorCode);
    void onConnectedClose() {}  // for scripts
    void respReconnectMsg(engine::Ptr<MsgData> msg);
    void OnLogin(GameEvent ge, EventParameter* parameter);

    void NoticeLoss();
    void initReconnectData();
    void reqReconnect();
    void reqReconnectMsg();
    void Clear();
    void ClearData();
    // Shows a dialog, after the load that is under way.
    void Tell(std::function<void()> dialog);
    // One whose only way on is the login.
    void ShowEnd(const char* text, const char* button);
    void HideOwnDialogs();

    bool IsTipsDialogShow() const;
    bool IsLoginDue() const;
    NetGame& Game() const;

    // Covered: another dialog is open, and the attempts begin when the player has closed it. Asking: he is asked
    // whether to try again. Resuming: the connection is back, and the server has to say whether the game goes on.
    enum class Stage { Connected, Covered, Trying, Asking, Resuming };

    engine::Ref<NetMgr> m_netMgr;      // scripts may hold this record longer
    Stage m_stage = Stage::Connected;  // also when all is lost
    int32_t AutoReconnectCount = 0;
    std::function<void()> m_dialogAfterLoad;
    bool m_hasDialog = false;  // one of ours stands before the player
    double m_backAt = 0;       // when the last attempt succeeded; 0 = never
    double m_lostAt = 0;
    double m_nextAttempt = 0;
    double m_answerBy = 0;
};

}  // namespace QEND
