/*
 * Opens and changes the connection to the game server and binds the handlers for what comes in. A
 * successful connect leads to onConnectedGame, which binds the relays and lets the other managers
 * register their messages; a lost or failed one ends in HandleConnectionClosed. A relay is a table
 * row that joins a message to its handling. Describe also gives each row a script method, so a
 * script can hand in a record as if the server had sent it.
 */
#include "session/NetLogicGame.h"

#include "combat/ArenaMgr.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/OtherPlayerData.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "motion/MoveDispatcher.h"
#include "net/MsgInfo.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/NetReconnect.h"
#include "session/Account.h"
#include "session/Relay.h"
#include "session/SessionGame.h"

namespace QEND {

NetLogicGame& NetLogicGame::Instance() { return engine::Shared<NetLogicGame>(); }

// The network manager must exist before Instance is first called, since the session is handed to
// it here.
NetLogicGame::NetLogicGame() { CoreEntry::netMgr()->SetGame(engine::New<SessionGame>()); }

void NetLogicGame::Describe(engine::Type<NetLogicGame>& type) {
    using Self = NetLogicGame;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::IsCrossLinking>()
        .Methods<&Self::connectGame, &Self::ConnectCross, &Self::ConnectBackByCrossEnd, &Self::AddConnectCB,
                 &Self::RemoveConnectCB, &Self::GetNowConnectHost, &Self::GetNowConnectPort, &Self::onConnectedGame,
                 &Self::onConnectedCloseGame, &Self::onConnectedError, &Self::OnObjEnterScene>();
    // All these methods lead to one function and differ only in the row kept as a default
    // argument. The rows must therefore live as long as the type. The third table gets script
    // methods only; onConnectedGame binds just the first two.
    for (auto relays : {WorldRelays(), FeatureRelays(), RelaysWithoutMessage()}) {
        for (const Relay& relay : relays)
            type.Method(relay.scriptMethod, &Self::HandleMessageFromScript).Defaults(RowOf<Relay>{&relay});
    }
    DescribeRequests(type);
}

// --- Connection

void NetLogicGame::connectGame(const std::string& host, int32_t port) {
    // Raised before the attempt, so listeners hear of the start before they can hear of a result.
    RaiseConnectStage(NetMgr::connectgame);
    log::Info("connectGame...");
    Connect(host, port);
    auto net = CoreEntry::netMgr();
    net->bindConnect({this, &NetLogicGame::onConnectedGame});
    // Registered before the two callbacks below, so that it handles a lost connection first.
    net->Reconnect()->BindConnect();
    net->bindConnectClose({this, &NetLogicGame::onConnectedCloseGame});
    net->bindConnectError({this, &NetLogicGame::onConnectedError});
}

void NetLogicGame::ConnectCross(const std::string& host, int32_t port) {
    log::Info("//跨服连接...");
    IsCrossLinking = true;
    // Comes before forceClose, so that the end of the old connection isn't reported to this
    // object, which would raise GE_CONNECT_CLOSE during a planned change.
    RemoveConnectCB();
    CoreEntry::netMgr()->forceClose();
    Connect(host, port);
}

void NetLogicGame::ConnectBackByCrossEnd(const std::string& host, int32_t port) {
    log::Info("//跨服战结束后, 本服重新连接");
    // Neither the callbacks nor IsCrossLinking is touched here; both are left to scripts.
    CoreEntry::netMgr()->forceClose();
    Connect(host, port);
}

void NetLogicGame::Connect(const std::string& host, int32_t port) {
    MoveDispatcher::Instance().SetTeleporting(false);  // the answer to a teleport won't come any more
    // The mask turns a negative port into its unsigned 16-bit value: -25536 becomes 40000. Ports
    // from 0 to 65535 pass unchanged.
    CoreEntry::netMgr()->connect(NetMgr::game, host, port & 0xFFFF);
}

void NetLogicGame::AddConnectCB() {
    auto net = CoreEntry::netMgr();
    net->addConnectCB({this, &NetLogicGame::onConnectedGame});
    net->addConnectCloseCB({this, &NetLogicGame::onConnectedCloseGame});
    net->addConnectErrorCB({this, &NetLogicGame::onConnectedError});
}

void NetLogicGame::RemoveConnectCB() {
    // A callback is identified by its object and method, so these pairs must be the same as those
    // that were bound or added.
    auto net = CoreEntry::netMgr();
    net->removeConnectCB({this, &NetLogicGame::onConnectedGame});
    net->removeConnectCloseCB({this, &NetLogicGame::onConnectedCloseGame});
    net->removeConnectErrorCB({this, &NetLogicGame::onConnectedError});
}

std::string NetLogicGame::GetNowConnectHost() const { return CoreEntry::netMgr()->getSettedHost(); }
int32_t NetLogicGame::GetNowConnectPort() const { return CoreEntry::netMgr()->getSettedPort(); }

void NetLogicGame::onConnectedGame(bool isSuccessfull, const NetEndPoint&) {
    if (!isSuccessfull) return log::Error("connect game server failed!");
    auto net = CoreEntry::netMgr();
    // The first handler of a message stays, so this changes nothing after a reconnect. Scripts take part in some of
    // these calls; when one fails, the others are made all the same.
    BindRelays(WorldRelays());
    net->bindMsgExHandler(NetMsgDef::S_OBJENTERSCENE, {this, &NetLogicGame::OnObjEnterScene});
    Account::Instance().RegisterNetMsg();
    net->Reconnect()->RegisterNetMsg();
    engine::RunAndLogFailure("binding the player's data", [] { PlayerData::Instance().RegisterNetMsg(); });
    OtherPlayerData::Instance().RegisterNetMsg();
    ArenaMgr::Instance().ResigtNetMsg();
    // At this point the world's messages and the managers are bound, but the features aren't.
    // Since the first handler stays, a listener that binds a feature's message during this event
    // goes before its relay.
    RaiseConnectStage(NetMgr::connectedlogin_Successfull);
    BindRelays(FeatureRelays());
}

void NetLogicGame::RaiseConnectStage(int32_t stage) {
    // A listener that fails is logged, and the caller goes on: in onConnectedGame the remaining
    // relays still get bound.
    engine::RunAndLogFailure("GE_CONNECTINFO", [&] { RaiseEvent(GE_CONNECTINFO, stage); });
}

void NetLogicGame::BindRelays(std::span<const Relay> relays) {
    // The handler keeps a reference to the table's row, not to a copy, so the tables must outlive
    // the connection.
    for (const Relay& relay : relays)
        CoreEntry::netMgr()->bindMsgHandler(
            relay.cmd, [&relay](engine::Ptr<MsgData> msg) { HandleRelayMessage(relay, std::move(msg)); });
}

void NetLogicGame::onConnectedCloseGame() {
    log::Warning("connection close! please reconnect!");
    HandleConnectionClosed();
}

void NetLogicGame::onConnectedError(int32_t) { HandleConnectionClosed(); }

void NetLogicGame::HandleConnectionClosed() {
    // The answer to a pending teleport can't come any more, and the flag is down before the
    // listeners of the event run.
    MoveDispatcher::Instance().SetTeleporting(false);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CONNECT_CLOSE);
}

// --- Messages

void NetLogicGame::OnObjEnterScene(NetReadBuffer* buffer) {
    CoreEntry::gSceneObjMgr();  // creates the manager, which has to listen before the first object comes
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(buffer);
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_ENTER_SCENE, parameter);
}

void NetLogicGame::HandleMessageFromScript(engine::Ptr<MsgData> msg, RowOf<Relay> relayRow) {
    // The row is missing when a script passes a second argument, which takes the place of the
    // default.
    if (!relayRow.row) throw engine::TypeMismatch("a message handler takes one argument");
    const MsgInfo* info = FindMsgInfo(relayRow.row->cmd);
    // The types must be identical, so a derived record is refused too. For a message without a
    // MsgInfo only null is refused, as there is no type to compare with.
    if (!msg || (info && &msg->GetType() != &info->type()))
        throw engine::TypeMismatch(std::string(relayRow.row->scriptMethod) + " takes the record of its message");
    HandleRelayMessage(*relayRow.row, std::move(msg));
}

}  // namespace QEND
