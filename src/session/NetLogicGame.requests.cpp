/*
 * Builds the requests to the game server and sends them. Most script methods are rows of a table:
 * DescribeRequests registers each row's name for SendFromScript, which fills the fields of the
 * message by name from the arguments and sends it. The requests written out by hand need more than
 * copying, such as limits on texts, the player's state or a question to the player. A teleport
 * passes the checks of SendTeleportRequest, in some cases waits for the player's consent in
 * UISwitchScene, and ends in DoTeleport, which also stops the player.
 */
#include "session/NetLogicGame.h"
#include "actor/ActorCasts.h"
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "data/SecretDuplDataMgr.h"
#include "data/TeamData.h"
#include "engine/script/LastReadTextField.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/MoveDispatcher.h"
#include "net/MsgInfo.h"
#include "net/NetMgr.h"
#include "net/Send.h"
#include "net/msg/Arena.h"
#include "net/msg/Login.h"
#include "net/msg/MagicKey.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "net/msg/Skill.h"
#include "net/msg/Team.h"
#include "session/Account.h"
#include "session/RecordLog.h"
#include "ui/MyLoc.h"
#include "ui/UISwitchScene.h"
#include "ui/UITips.h"
#include "update/CVersionManager.h"

namespace QEND {
namespace {

// Shared by both ways of writing a text into a field, so scripts and C++ code leave the same line
// in the log.
constexpr const char* tooLongMessage = "协议参数超过长度";

}  // namespace

// --- The table

namespace {

// Returns an id: that of an item of the bag, or a number as it is.
engine::Value GetId(const engine::Value& item) {
    using Kind = engine::Value::Kind;
    // Scripts may pass the id itself, which goes through unchanged.
    if (item.IsNumber()) return item;
    const engine::TypeInfo* type = nullptr;
    if (item.GetKind() == Kind::Record && !item.IsNone()) type = item.RecordPtr()->RuntimeType();
    // The field is looked up by name, so a record of any type will do if it has a UID. None, texts
    // and records without that field end in the error below.
    const engine::Member* id = type ? type->Find("UID") : nullptr;
    if (!id) throw engine::TypeMismatch("expected an item or an id, got " + item.KindName());
    return id->Read(engine::TypeInfo::SelfAddress(item, *type));
}

const engine::Member& GetField(const engine::TypeInfo& type, std::string_view name) {
    const engine::Member* field = type.Find(name);
    // This is a logic_error, not a TypeMismatch, because the name comes from a row of the table or
    // from GetId's caller, not from the script's value.
    if (!field) throw std::logic_error(type.Name() + " has no field " + std::string(name));
    return *field;
}

void WriteField(engine::Record* record, const engine::TypeInfo& type, std::string_view field,
                const engine::Value& value) {
    GetField(type, field).Write(record, value);
}

// `field` is "count:items" or "count:items.id".
void WriteList(MsgData& record, std::string_view field, const engine::Value& list) {
    // An argument that a script leaves out arrives as none, so a forgotten list is reported here
    // and not sent as an empty one.
    if (list.IsNone()) throw engine::TypeMismatch("expected a list, got none");
    size_t colon = field.find(':');
    // For "count:items.id" the path is "items" and "id", and the part before the colon names the
    // field for the number. Without a dot the path has one part, and the items are stored as they
    // are.
    auto path = engine::Split(field.substr(colon + 1), '.');
    const engine::Member& items = GetField(record.GetType(), path[0]);
    void* listAddress = items.Address(static_cast<engine::Record*>(&record));
    int64_t count = 0;
    engine::detail::ForEachItem(list, [&](const engine::Value& item) {
        engine::Value entry = item;
        // The message wants records, while the script gives items or plain ids. Each gets a new
        // record in which only the id is filled in.
        if (path.size() > 1) {
            const engine::ValueType& element = items.type->element();
            entry = element.make();
            WriteField(entry.RecordPtr().Get(), element.type(), path[1], GetId(item));
        }
        items.type->put(listAddress, count++, entry);
    });
    // Written last, when the number is known: three items give 3 and an empty list gives 0.
    // Scripts never pass the number themselves.
    WriteField(&record, record.GetType(), field.substr(0, colon), count);
}

}  // namespace

void NetLogicGame::SendFromScript(const engine::Value& a, const engine::Value& b, const engine::Value& c,
                                  const engine::Value& d, RowOf<Request> requestRow) {
    // Scripts see four arguments. A fifth would take the place of the row, which then is null.
    if (!requestRow.row) throw engine::TypeMismatch("a request takes at most four arguments");
    const Request& request = *requestRow.row;
    const std::initializer_list<engine::Value> arguments = {a, b, c, d};
    const MsgInfo& info = *FindMsgInfo(request.cmd);
    // A message without content has no record. Its row may then hold no field that is written.
    auto record = info.type ? NewMsg(info.type()) : nullptr;
    const engine::Value* argument = arguments.begin();
    // Fields are handled from left to right, and the arguments are used up in that order. With the
    // fields "Type=2 - ID" and the arguments 9 and 40, Type becomes 2 without using an argument, 9
    // is dropped by "-", and ID becomes 40.
    for (std::string_view field : engine::Split(request.fields, ' ')) {
        // A request without fields, or two spaces in a row, gives an empty part.
        if (field.empty()) continue;
        if (size_t equals = field.find('='); equals != field.npos) {
            WriteField(record.Get(), record->GetType(), field.substr(0, equals),
                       engine::Parse<int64_t>(field.substr(equals + 1)));
            continue;
        }
        // Only a row that asks for more than four arguments gets here. One that the script left
        // out is none and is passed on as such.
        if (argument == arguments.end()) throw engine::TypeMismatch(std::string(request.name) + " has more arguments");
        // Moves on before the test for "-", since a skipped argument is used up as well.
        const engine::Value& value = *argument++;
        if (field == "-") continue;
        if (field.find(':') != field.npos)
            WriteList(*record, field, value);
        else
            WriteField(record.Get(), record->GetType(), field, value);
    }
    for (; argument != arguments.end(); ++argument) {
        // Unused arguments must still be none, their default. If a script passes three values to a
        // row that takes two, this throws before anything is sent.
        if (!argument->IsNone()) throw engine::TypeMismatch(std::string(request.name) + " has fewer arguments");
    }
    LogRecord(request.logTemplate, record.Get());
    // The command is given separately, because the record may be null and then can't tell which
    // message it is.
    CoreEntry::netMgr()->sendAs(request.cmd, record.Get());
}

void NetLogicGame::DescribeRequests(engine::Type<NetLogicGame>& type) {
    using engine::Value;
    for (const Request& request : requests) {
        // The four empty defaults let scripts leave out arguments at the end. The address of the
        // row stays valid, as the table is static.
        type.Method(request.name, &NetLogicGame::SendFromScript)
            .Defaults(Value(), Value(), Value(), Value(), RowOf<Request>{&request});
    }
    // The cast picks the overload for byte lists; the second registration under the same name
    // serves the text fields of records.
    type.Static("str2Bytes", static_cast<void (*)(const std::string&, std::vector<uint8_t>&)>(&NetLogicGame::str2Bytes))
        // str2Bytes(name, record.Name) fills the field, and returns the field's text.
        .Static(
            "str2Bytes",
            +[](const std::string& strInput, std::string& field) {
                // A script that reads record.Name gets a string, not the field, so the last field
                // read is remembered. If it holds this text, the record is written too, provided
                // that the new text fits; if it doesn't fit, both stay as they were. Any other
                // string has no width and is simply assigned.
                auto& lastField = engine::LastReadTextField::Current();
                if (!lastField.Holds(field) || lastField.WriteIfFits(strInput))
                    field = strInput;
                else
                    log::Error(tooLongMessage);
            })
        .Methods<&NetLogicGame::SendReqcLogin, &NetLogicGame::SendReqLogout, &NetLogicGame::SendReqGetRechargeorder,
                 &NetLogicGame::SendReqGetRechargeorder_VORKEL, &NetLogicGame::SendTeleportRequest,
                 &NetLogicGame::DoTeleport, &NetLogicGame::SendReqStaticTrigger>()
        .Methods<&NetLogicGame::SendReqCastSkill>()
        .Defaults(Value())
        .Methods<&NetLogicGame::SendTrainMagicKey, &NetLogicGame::SendSecretTeamStart,
                 &NetLogicGame::SendUpdateTeamLimit, &NetLogicGame::SendEnterTeamDungeonRequest,
                 &NetLogicGame::SendDeviceTokenInfo>();
}

// --- Texts of fixed width

bool NetLogicGame::FitsOrLogsError(const std::string& text, size_t maxBytes) {
    // Counts bytes, not characters: ten Chinese characters in UTF-8 need 30. A text that fills the
    // field exactly is accepted, as no closing zero is needed.
    if (text.size() <= maxBytes) return true;
    log::Error(tooLongMessage);
    return false;
}

void NetLogicGame::str2Bytes(const std::string& strInput, std::vector<uint8_t>& output) {
    // The list must have its size beforehand, for that is the limit. Bytes behind a shorter text
    // keep their values: "ab" in four zero bytes gives a, b, 0, 0.
    if (FitsOrLogsError(strInput, output.size())) std::ranges::copy(strInput, output.begin());
}

// --- Login and payments

void NetLogicGame::SendReqcLogin(const std::string& accountID, const std::string& platform,
                                 const std::string& game_name, uint32_t i4server_id, uint32_t i4time,
                                 uint32_t i4is_adult, const std::string& exts, const std::string& sign,
                                 const std::string& mac, const std::string& version, const std::string& pf) {
    MsgData_cLogin request;
    // A text that is too long leaves its field as it was, and the login is still sent. SendOrder
    // differs: it sends nothing in that case.
    str2Bytes(accountID, request.Account);
    str2Bytes(platform, request.Platform);
    str2Bytes(game_name, request.GameName);
    request.ServerID = i4server_id;
    request.ClientTime = i4time;
    request.IsAdult = i4is_adult;
    str2Bytes(exts, request.Exts);
    str2Bytes(sign, request.Sign);
    str2Bytes(mac, request.Mac);
    str2Bytes(version, request.Version);
    str2Bytes(pf, request.Channel);
    Send(request);
}

// The id comes from the last accepted login, and is 0 before the first one.
void NetLogicGame::SendReqLogout() { Send<MsgData_cLogout>(Account::Instance().AccountGuid()); }

namespace {

// The two order messages have the same fields under different types, so one template fills both.
template <class T>
void SendOrder(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
               const std::string& serverName) {
    constexpr size_t maxLength = 127;  // the message gives the length of each text in a signed byte
    log::Info("ItemID:{0} ItemNum:{1} serverID:{2} pid:{3}  serverName: {4}", ItemID, ItemNum, serverID, pid,
              serverName);
    // Tested before the casts below, which depend on it: 127 is the largest signed byte, and 128
    // would become -128.
    if (pid.size() > maxLength || serverName.size() > maxLength)
        return log::Error("the order is not sent: its product id or the server's name is too long");
    T order;
    order.ItemID = ItemID;
    order.ItemNum = ItemNum;
    order.ServerID = serverID;
    order.PidSize = static_cast<int8_t>(pid.size());
    order.ServerNameSize = static_cast<int8_t>(serverName.size());
    order.Pid = pid;
    order.ServerName = serverName;
    Send(order);
}

}  // namespace

void NetLogicGame::SendReqGetRechargeorder(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                           const std::string& serverName) {
    SendOrder<MsgData_cGetRechargeorder>(ItemID, ItemNum, serverID, pid, serverName);
}

void NetLogicGame::SendReqGetRechargeorder_VORKEL(int32_t ItemID, int32_t ItemNum, int32_t serverID,
                                                  const std::string& pid, const std::string& serverName) {
    SendOrder<MsgData_cGetRechargeorder_VORKEL>(ItemID, ItemNum, serverID, pid, serverName);
}

// --- World

namespace {

// Adds `self` to those who are told when the player agrees. Listed twice, it would send its request twice.
template <class T, class Method>
void AddReceiver(std::vector<T>& receivers, NetLogicGame* self, Method method) {
    T receiver(self, method);
    std::erase(receivers, receiver);
    receivers.push_back(receiver);
}

bool IsNearPlayer(int32_t x, int32_t y) {
    constexpr float minDistance = 4;
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    // Without a player there is no distance to test, and the request isn't held back.
    if (!player) return false;
    engine::Vec3 position = player->GetTransform().Position();
    // The y of the request is the client's z; height plays no part. The squares are compared,
    // which spares a root: 2 and 3 apart gives 13, less than 16, and is near, while 0 and 4 apart
    // gives 16 and isn't.
    float dx = position.x - static_cast<float>(x), dz = position.z - static_cast<float>(y);
    return dx * dx + dz * dz < minDistance * minDistance;
}

}  // namespace

void NetLogicGame::SendTeleportRequest(int32_t type, int32_t map, int32_t x, int32_t y) {
    if (PlayerData::Instance().BaseAttr->GetUnitBit(UNIT_BIT_IN_PK))
        return UITips::ShowTips(MyLoc::Get("CS.NetLogicGame.311.0"));
    // The distance means something only on the same map, so a place on another map is never too
    // near.
    if (map == CurrentMap::Instance().EnterMapId && IsNearPlayer(x, y))
        return UITips::ShowTips(MyLoc::Get("CS.NetLogicGame.320.0"));
    if (!CVersionManager::IsReview()) return DoTeleport(type, map, x, y);
    auto& question = UISwitchScene::Instance();
    // DoTeleport runs later, when the player agrees, and doesn't repeat the two checks above.
    AddReceiver(question.TeleportRequest, this, &NetLogicGame::DoTeleport);
    question.InitUITip(0, 0, type, map, x, y);
}

void NetLogicGame::DoTeleport(int32_t type, int32_t map, int32_t x, int32_t y) {
    // Ends whatever moves the player by itself before the request goes out: the automatic fight,
    // the run to a target and the present move.
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    if (auto player = CoreEntry::gActorMgr()->MainPlayer) {
        player->Casts().RunsToAttack = false;  // else the player would run back to his target
        player->StopMove(false);
    }
    // Without a connection no answer comes, which would end the teleport.
    MoveDispatcher::Instance().SetTeleporting(CoreEntry::netMgr()->IsConnected());
    // Sent after the flag is set, so that an answer can't be handled before the teleport is marked
    // as begun.
    Send<MsgData_cTeleport>(type, map, x, y);
}

void NetLogicGame::SendReqStaticTrigger(int64_t serverID) {
    if (!CVersionManager::IsReview()) return SendCallBackStaticTrigger(serverID);
    auto& question = UISwitchScene::Instance();
    // The same course as for a teleport, with a list of receivers of its own. The request goes out
    // only after the player agrees.
    AddReceiver(question.Alarm, this, &NetLogicGame::SendCallBackStaticTrigger);
    question.InitUITip(1, serverID, 0, 0, 0, 0);
}

void NetLogicGame::SendCallBackStaticTrigger(int64_t serverID) { Send<MsgData_cStructDef>(serverID); }

void NetLogicGame::SendReqCastSkill(int32_t nSkillID, int64_t nTargetID, double PosX, double PosY, float selfPosX,
                                    float selfPosY, float selfDir, const std::vector<int64_t>& targets) {
    Send<MsgData_cCastMagic>(nSkillID, nTargetID, PosX, PosY, selfPosX, selfPosY, selfDir, targets);
}

// --- Features

void NetLogicGame::SendTrainMagicKey(int64_t guid, int64_t TrainDanguid) {
    // The message takes a list of items, but this request always holds one entry with the number
    // 1.
    auto item = engine::New<MsgData_cTrainMagicKeyItem>();
    item->TrainDanguid = TrainDanguid;
    item->TrainDanNum = 1;
    Send<MsgData_cTrainMagicKey>(guid, std::vector{item});
}

void NetLogicGame::SendSecretTeamStart(int32_t id) {
    log::Info("SendSecretTeamStart id:{0}", id);
    // Stored before sending, so that the id is there when the answer is handled. It stays even if
    // the server refuses.
    SecretDuplDataMgr::Instance().EnterTeamID = id;
    Send<MsgData_cSecretTeamStart>(id);
}

void NetLogicGame::SendUpdateTeamLimit(int32_t power, int32_t gloryLevel) {
    log::Info("SendUpdateTeamLimit");
    // The target isn't an argument: the team's present one is sent along with the new limits.
    Send<MsgData_cUpdateTeamLimit>(TeamData::Instance().TargetID(), power, gloryLevel);
}

void NetLogicGame::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    TeamData::Instance().SendEnterTeamDungeonRequest(prepare, type);
}

void NetLogicGame::SendDeviceTokenInfo(const std::string& token) {
    MsgData_cDeviceTokenInfo request;
    constexpr size_t width = decltype(request.m_szToken)::Width;
    // Logs the length and not the token itself.
    log::Info("SendDeviceTokenInfo{0}", token.size());
    // Part of a token would be a different token, so one that is too long isn't sent at all.
    if (token.size() > width) return log::Error("the push token is too long to be sent");
    log::Info("SendDeviceTokenInfo{0}", width);
    request.m_szToken = token;
    Send(request);
}

}  // namespace QEND
