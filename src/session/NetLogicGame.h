// The client's session with the game server: opens the connection, changes to a cross server and back, turns the
// server's messages into events, and sends the requests of scripts. Scripts have a method for each relayed message
// (Relay.cpp) and for each request; most requests are rows of Requests.def. C++ code sends requests by Send (Send.h).
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "net/FixedText.h"
#include "net/NetCallbacks.h"
#include "net/NetMsgDef.h"

namespace QEND {

struct Relay;

class NetLogicGame : public engine::Record {
public:
    static void Describe(engine::Type<NetLogicGame>& type);

    static NetLogicGame& Instance();
    NetLogicGame();

    // --- Connection

    // Connects to the game server. Scripts may give ports above 32767 as negative numbers: -1 is 65535.
    void connectGame(const std::string& host, int32_t port);
    // Connects to a cross server. The callbacks onConnected... of this object aren't called for this connection until a
    // script calls AddConnectCB. The handlers of messages stay.
    void ConnectCross(const std::string& host, int32_t port);
    // Connects back to the game server.
    void ConnectBackByCrossEnd(const std::string& host, int32_t port);
    bool IsCrossLinking = false;  // set by ConnectCross, and cleared by scripts

    void AddConnectCB();
    void RemoveConnectCB();
    std::string GetNowConnectHost() const;
    int32_t GetNowConnectPort() const;

    void onConnectedGame(bool isSuccessfull, const NetEndPoint& remote);
    void onConnectedCloseGame();
    void onConnectedError(int32_t errorCode);

    // --- Messages

    // Raises GE_OBJ_ENTER_SCENE. The listeners read the object out of the buffer during the event.
    void OnObjEnterScene(NetReadBuffer* buffer);

    // --- Requests

    // Writes a text into a field of fixed width. A text that is too long is refused with a line in the log, and the
    // field stays as it was: a part of a name would be another name.
    template <size_t N>
    static void str2Bytes(const std::string& strInput, FixedText<N>& output) {
        if (FitsOrLogsError(strInput, N)) output = strInput;
    }
    static void str2Bytes(const std::string& strInput, std::vector<uint8_t>& output);

    void SendReqcLogin(const std::string& accountID, const std::string& platform, const std::string& game_name,
                       uint32_t i4server_id, uint32_t i4time, uint32_t i4is_adult, const std::string& exts,
                       const std::string& sign, const std::string& mac, const std::string& version,
                       const std::string& pf);
    void SendReqLogout();
    // Orders a payment. Nothing is sent when a text is too long.
    void SendReqGetRechargeorder(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                 const std::string& serverName);
    // Orders a payment from the channel VORKEL (SDK_TYPE), which has a message of its own.
    void SendReqGetRechargeorder_VORKEL(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                        const std::string& serverName);

    // Asks the server for a teleport to a place in client units. Refuses it with a tip during a fight with players, and
    // when the place is near.
    void SendTeleportRequest(int32_t type, int32_t map, int32_t x, int32_t y);
    // Asks for a teleport without the checks of SendTeleportRequest, and stops the player.
    void DoTeleport(int32_t type, int32_t map, int32_t x, int32_t y);
    // Uses a portal or another thing of the map.
    void SendReqStaticTrigger(int64_t serverID);
    // Positions are client x and z, the direction is in radians. Only the first 127 targets are sent.
    void SendReqCastSkill(int32_t nSkillID, int64_t nTargetID, double PosX, double PosY, float selfPosX, float selfPosY,
                          float selfDir, const std::vector<int64_t>& targets);

    void SendTrainMagicKey(int64_t guid, int64_t TrainDanguid);
    void SendSecretTeamStart(int32_t id);
    void SendUpdateTeamLimit(int32_t power, int32_t gloryLevel);
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);
    // Sends the token for push messages. Refuses one that is longer than the field.
    void SendDeviceTokenInfo(const std::string& token);

private:
    // A row of Requests.def: a method that only scripts have, such as SendReqOpenMail(id). The rows are here, since
    // docs/script-reference.md is made from headers.
    struct Request {
        std::string_view name;
        int16_t cmd;
        std::string_view fields;
        std::string_view logTemplate;
    };
    static constexpr Request requests[] = {
#define REQUEST(name, message, fields, log) {#name, NetMsgDef::message, fields, log},
#include "session/Requests.def"
#undef REQUEST
    };

    // Scripts call HandleMessageFromScript and SendFromScript under many names, one for each row of the tables. Each
    // name has its row as the default of the last argument, which scripts can't pass themselves.
    template <class T>
    struct RowOf {
        const T* row = nullptr;
    };
    static void DescribeRequests(engine::Type<NetLogicGame>& type);
    void HandleMessageFromScript(engine::Ptr<MsgData> msg, RowOf<Relay> relayRow);
    void SendFromScript(const engine::Value& a, const engine::Value& b, const engine::Value& c, const engine::Value& d,
                        RowOf<Request> requestRow);

    void Connect(const std::string& host, int32_t port);
    void HandleConnectionClosed();
    static void RaiseConnectStage(int32_t stage);
    static void BindRelays(std::span<const Relay> relays);
    void SendCallBackStaticTrigger(int64_t serverID);
    static bool FitsOrLogsError(const std::string& text, size_t maxBytes);
};

}  // namespace QEND
