// The client's session with the game server: opens the connection and leads it to a cross server and back, turns what
// the server sends into events, and sends the requests of scripts. Scripts find a handler for each message that it
// relays (Relay.cpp) and a function for each request; most requests are rows of Requests.def. Code sends by Send
// (Send.h).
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

    // Ports count up to 65535; scripts may pass the upper half as negative numbers.
    void connectGame(const std::string& host, int32_t port);
    // To the cross server and back. This object hears nothing of that connection until a script calls AddConnectCB; the
    // handlers of the messages stay.
    void ConnectCross(const std::string& szHost, int32_t port);
    void ConnectBackByCrossEnd(const std::string& szHost, int32_t port);
    bool IsCrossLinking = false;  // the scripts clear it

    void AddConnectCB();
    void RemoveConnectCB();
    std::string GetNowConnectHost() const;
    int32_t GetNowConnectPort() const;

    void onConnectedGame(bool isSuccessfull, const NetEndPoint& remote);
    void onConnectedCloseGame();
    void onConnectedError(int32_t errorCode);

    // --- Messages

    // The listeners read the object from the buffer during the event.
    void OnObjEnterScene(NetReadBuffer* buffer);

    // --- Requests

    // Text for a field of fixed width. One that is too long is refused with a line in the log, and the field stays as
    // it was: a part of a name would be another name.
    template <size_t N>
    static void str2Bytes(const std::string& strInput, FixedText<N>& output) {
        if (Fits(strInput, N)) output = strInput;
    }
    static void str2Bytes(const std::string& strInput, std::vector<uint8_t>& output);

    void SendReqcLogin(const std::string& accountID, const std::string& platform, const std::string& game_name,
                       uint32_t i4server_id, uint32_t i4time, uint32_t i4is_adult, const std::string& exts,
                       const std::string& sign, const std::string& mac, const std::string& version,
                       const std::string& pf);
    void SendReqLogout();
    // Orders of payments. One whose texts do not fit is not sent.
    void SendReqGetRechargeorder(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                 const std::string& serverName);
    void SendReqGetRechargeorder_VORKEL(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                        const std::string& serverName);

    // To a place in client units. Refused with a tip in a fight with players and when the place is near.
    void SendTeleportRequest(int32_t type, int32_t map, int32_t x, int32_t y);
    void DoTeleport(int32_t type, int32_t map, int32_t x, int32_t y);
    // Into a portal or another thing that does something.
    void SendReqStaticTrigger(int64_t serverID);
    // Positions are client x and z, the direction is in radians. Of the targets the first 127 are sent.
    void SendReqCastSkill(int32_t nSkillID, int64_t nTargetID, double PosX, double PosY, float selfPosX, float selfPosY,
                          float selfDir, const std::vector<int64_t>& targets);

    void SendTrainMagicKey(int64_t guid, int64_t TrainDanguid);
    void SendSecretTeamStart(int32_t id);
    void SendUpdateTeamLimit(int32_t power, int32_t gloryLevel);
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);
    // One longer than the field is refused.
    void SendDeviceTokenInfo(const std::string& token);

private:
    // A function that only scripts have, such as SendReqOpenMail(id).
    struct Request {
        std::string_view name;
        int16_t cmd;
        std::string_view fields;
        std::string_view log;
    };
    static constexpr Request requests[] = {
#define REQUEST(name, message, fields, log) {#name, NetMsgDef::message, fields, log},
#include "session/Requests.def"
#undef REQUEST
    };

    // Scripts know one function by many names. Each name brings its own row, as a last argument that calls leave out
    // and scripts cannot make.
    template <class T>
    struct RowOf {
        const T* row = nullptr;
    };
    static void DescribeRequests(engine::Type<NetLogicGame>& type);
    void OnMessage(engine::Ptr<MsgData> msg, RowOf<Relay> relay);
    void SendFromScript(const engine::Value& a, const engine::Value& b, const engine::Value& c, const engine::Value& d,
                        RowOf<Request> request);

    void Connect(const std::string& host, int32_t port);
    void NoticeClose();
    static void NoticeProgress(int32_t info);
    static void Bind(std::span<const Relay> relays);
    void SendCallBackStaticTrigger(int64_t serverID);
    static bool Fits(const std::string& text, size_t width);
};

}  // namespace QEND
