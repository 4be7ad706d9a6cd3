// Restores a lost game connection: makes three attempts by itself, then asks the player. When the server answers again,
// it asks the server to go on with the game. Reached through NetMgr::Reconnect.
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
    // The times are in seconds of UnscaledTime, which runs on while the game stands still.
    static constexpr int32_t MaxAutoReconnectTime = 3;  // attempts
    static constexpr double ReconnectTimeGap = 3;
    // After so much time only the login is left: the server ends the role's session a little later.
    static constexpr double TimeCount = 290;
    static constexpr double AnswerTimeoutSeconds = 10;  // how long the server may take to say whether the game goes on
    // If the connection is lost again within this time, it counts as not restored: the attempts aren't counted anew.
    static constexpr double StableAfterSeconds = 10;

    static void Describe(engine::Type<NetReconnect>& type);

    explicit NetReconnect(NetMgr& netMgr);

    // Watches the connection from now on.
    void BindConnect();
    void RegisterNetMsg();

    // Does the next step. NetClientThread calls it in each of its passes.
    void Update();
    // Returns whether the connection is lost and attempts are made, or the player is asked.
    bool IsStartReconnect() const { return m_stage == Stage::Trying || m_stage == Stage::Asking; }
    // Returns whether the connection is lost and may come back, or the server hasn't yet said that the game goes on.
    // The player may see an old state until then.
    bool IsInterrupted() const { return m_stage != Stage::Connected; }
    // Called when a message can't be sent for lack of a connection.
    void OnSendWithoutConnection();
    // Ends a connection that may be dead without a sign, as after a long pause, and connects again with all attempts.
    void ForceReconnect();

    // The player has chosen to try again.
    void onBtnReconnect();
    // Leads the player back to the login.
    void onBtnGotoLogin();

private:
    void onConnectedError(int32_t errorCode);
    void onConnectedClose() {}  // does nothing; scripts may call it
    void respReconnectMsg(engine::Ptr<MsgData> msg);
    void OnLogin(GameEvent ge, EventParameter* parameter);

    void OnConnectionLost();
    void initReconnectData();
    void reqReconnect();
    void reqReconnectMsg();
    void Clear();
    void ClearData();
    // Shows a dialog, at once or after the map has loaded.
    void ShowDialogWhenLoaded(std::function<void()> dialog);
    // Shows a dialog with one button, which leads to the login.
    void GiveUpWithDialog(const char* textKey, const char* buttonKey);
    void HideOwnDialogs();

    bool IsTipsDialogShow() const;
    bool IsReconnectTimeOver() const;
    NetGame& Game() const;

    // WaitingForDialog: another dialog is open, and the attempts begin when the player has closed it. Asking: the
    // player is asked whether to try again. Resuming: the connection is restored, and the server has to say whether the
    // game goes on.
    enum class Stage { Connected, WaitingForDialog, Trying, Asking, Resuming };

    engine::Ref<NetMgr> m_netMgr;      // scripts may keep this record longer than the manager lives
    Stage m_stage = Stage::Connected;  // also when the connection is lost for good
    int32_t AutoReconnectCount = 0;
    std::function<void()> m_dialogAfterLoad;
    bool m_hasDialog = false;  // a dialog of this class is open
    double m_restoredAt = 0;   // when the last attempt succeeded, in UnscaledTime; 0 = never
    double m_lostAt = 0;
    double m_nextAttemptTime = 0;
    double m_answerDeadline = 0;
};

}  // namespace QEND
