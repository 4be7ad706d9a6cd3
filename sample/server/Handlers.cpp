/*
 * Brings a client's message to the function that answers it. `Handle` asks the script handlers of
 * the features first, which read the body themselves. For other messages it looks up the
 * description, unpacks and checks the body, and then searches the features' tables and the common
 * one. A malformed message ends in a `MsgError`, while a well-formed one that comes at the wrong
 * time is only logged.
 */
#include "server/Handlers.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/base/Find.h"
#include "engine/base/Log.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"
#include "net/MsgInfo.h"
#include "net/NetMsgDef.h"
#include "net/NetReadBuffer.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Delivery.h"
#include "server/Feature.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Learning.h"
#include "server/Login.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Fits a function that takes no request to the form of a handler. It ignores its last argument,
// which may be null.
void HandleStatueRequest(World& world, Client& client, const QEND::MsgData*) { SendStrongestRoleStatue(world, client); }

// A handler that needs `Nothing` may be called without an account or a role, so it can't take
// `client.role` for granted. `Handle` checks the other needs before the call.
constexpr Handler handlers[] = {
    {NetMsgDef::C_LOGIN, Needs::Nothing, Call<LogIn>},
    {NetMsgDef::C_CREATEROLE, Needs::Login, Call<CreateRole>},
    {NetMsgDef::C_ENTERGAME, Needs::Nothing, Call<EnterGame>},
    {NetMsgDef::C_RECONNECT, Needs::Nothing, Call<Resume>},
    {NetMsgDef::C_LEAVE_GAME, Needs::Role, Call<LeaveGame>},
    {NetMsgDef::C_LOGOUT, Needs::Login, Call<LogOut>},
    {NetMsgDef::C_HEART_BEAT, Needs::Nothing, Call<EchoHeartBeat>},

    {NetMsgDef::C_MAINPLAYERENTERSCEN, Needs::Role, Call<HandleMapLoaded>},
    {NetMsgDef::C_MOVETO, Needs::Role, Call<MoveTo>},
    {NetMsgDef::C_MOVESTOP, Needs::Role, Call<StopMoving>},
    {NetMsgDef::C_CHANGEDIR, Needs::Role, Call<Turn>},
    {NetMsgDef::C_TELEPORT, Needs::Role, Call<Teleport>},
    {NetMsgDef::C_STRUCT_DEF, Needs::Role, Call<UseThing>},

    {NetMsgDef::C_CASTSKILL, Needs::Role, Call<CastSkill>},
    {NetMsgDef::C_BREAKSKILL, Needs::Role, Call<BreakSkill>},
    {NetMsgDef::C_SKILL_LEARN, Needs::Role, Call<LearnSkill>},
    {NetMsgDef::C_SKILL_LEVEL_UP, Needs::Role, Call<RaiseSkill>},
    {NetMsgDef::C_SKILL_FAST_LEVEL_UP, Needs::Role, Call<RaiseSkillRepeatedly>},
    {NetMsgDef::C_REVIVE, Needs::Role, Call<Revive>},
    {NetMsgDef::C_QueryMonsterByPosition, Needs::Role, Call<SendEnemyCount>},

    {NetMsgDef::C_QUERY_ITEM, Needs::Role, Call<QueryBag>},
    {NetMsgDef::C_DISCARD_ITEM, Needs::Role, Call<Discard>},
    {NetMsgDef::C_SWAP_ITEM, Needs::Role, Call<MoveOrSwapItem>},
    {NetMsgDef::C_USE_ITEM, Needs::Role, Call<UseItem>},
    {NetMsgDef::C_SELL_ITEM, Needs::Role, Call<Sell>},
    {NetMsgDef::C_PACK_ITEM, Needs::Role, Call<SortBag>},
    {NetMsgDef::C_EXPAND_BAG, Needs::Role, Call<Expand>},
    {NetMsgDef::C_SPLIT_ITEM, Needs::Role, Call<Split>},
    {NetMsgDef::C_PICKUPITEM, Needs::Role, Call<PickUp>},

    {NetMsgDef::C_SET_PK_RULE, Needs::Role, Call<SetPkRule>},
    {NetMsgDef::C_StatueInfo, Needs::Role, HandleStatueRequest},
};

// Larger than any place or direction, yet small enough that no calculation ends in infinity or NaN, which would spread
// and couldn't be saved.
constexpr double maxNumber = 1e12;

// Keeps numbers that would spoil later calculations away from the handlers, so that these needn't
// test for them.
void CheckNumbers(const QEND::MsgData& request) {
    // `Read` takes an untyped pointer. The cast goes by way of `Record` because a base class need
    // not start at the same address as the whole object.
    void* self = static_cast<engine::Record*>(const_cast<QEND::MsgData*>(&request));
    for (const auto& member : request.GetType().Members()) {
        if (member->kind != engine::Member::Kind::Field) continue;
        const engine::Value value = member->Read(self);
        // Written as a negation because of NaN: each comparison with it is false, so a plain `>
        // maxNumber` would let it pass. Exactly 1e12 is still allowed.
        if (value.GetKind() == engine::Value::Kind::Number && !(std::abs(value.Number()) <= maxNumber))
            throw QEND::MsgError(engine::Format("{0} is infinite, too large or not a number", member->name));
    }
}

// Bytes left over mean that the game and the server disagree about the layout, so the values read
// can't be relied on either.
void CheckFullyRead(int16_t cmd, const QEND::NetReadBuffer& reader) {
    if (reader.Left() > 0)
        throw QEND::MsgError(engine::Format("{0} has {1} bytes too many", QEND::MsgName(cmd), reader.Left()));
}

engine::Ptr<QEND::MsgData> UnpackRequest(const QEND::MsgInfo& info, std::span<const uint8_t> body) {
    auto request = QEND::NewMsg(info.type());
    QEND::NetReadBuffer reader(body);
    try {
        request->unpack(reader);
        CheckNumbers(*request);
    } catch (const QEND::MsgError& failure) {
        // Thrown again with the name of the message in front, since the failure itself need not
        // tell which message it was.
        throw QEND::MsgError(QEND::MsgName(info.cmd) + ": " + failure.what());
    }
    // Stands outside the `try` because its error names the message already.
    CheckFullyRead(info.cmd, reader);
    return request;
}

// Features are searched first, so one of them can take over a request of the table above.
const Handler* FindHandler(int16_t cmd) {
    // If several features list the same request, the first in the order of `Features()` gets it.
    for (const Feature* feature : Features()) {
        if (const Handler* handler = engine::Find(feature->handlers, cmd, &Handler::cmd)) return handler;
    }
    return engine::Find(handlers, cmd, &Handler::cmd);
}

// Returns the answer that tells the result of a request, found by its name: to C_SELL_ITEM that is S_SELL_ITEM,
// S_SELL_ITEM_RESULT or S_SELL_ITEMResult. Null when there is no such message with a result.
const QEND::MsgInfo* FindResultMessage(const QEND::MsgInfo& request) {
    // Cuts off the two characters of "C_", so C_SELL_ITEM becomes S_SELL_ITEM.
    const std::string name = "S_" + std::string(request.constant.substr(2));
    for (const QEND::MsgInfo& info : QEND::AllMsgInfos()) {
        const bool isResultName =
            info.constant == name || info.constant == name + "_RESULT" || info.constant == name + "Result";
        // The name alone isn't enough: an empty message of the type is made to see whether it
        // counts as a result. Messages without a type have no body that could hold one.
        if (isResultName && info.type && IsRequestResult(info.cmd, *QEND::NewMsg(info.type()))) return &info;
    }
    return nullptr;
}

// Refuses a request. Returns false when there is no message that could tell it.
bool SendRefusal(Client& client, const QEND::MsgInfo& info, const QEND::MsgData* request) {
    const QEND::MsgInfo* answer = FindResultMessage(info);
    if (!answer) return false;
    auto refusal = QEND::NewMsg(answer->type());
    // Copies what both messages have in common, so that the game can tell which request is meant.
    // The result is written afterwards, or a request's own field of that name would replace it.
    if (request) refusal->CopyFieldsByName(*request);
    for (const char* result : {"Result", "result"}) {
        if (const engine::Member* member = answer->type().Find(result))
            member->Write(static_cast<engine::Record*>(refusal.Get()), 1);
    }
    // The type is known only at run time here, hence the id without one.
    client.Send(QEND::MsgId<void>{answer->cmd}, *refusal);
    return true;
}

// Kept in the world and not per client, so a request is logged once for all players together.
struct LoggedUnansweredRequests {
    std::set<int16_t> cmds;
};

// Searched apart from `FindHandler` and before it, so a script handler takes precedence over an
// ordinary one for the same request.
const ScriptHandler* FindScriptHandler(int16_t cmd) {
    for (const Feature* feature : Features()) {
        if (const ScriptHandler* handler = engine::Find(feature->scriptHandlers, cmd, &ScriptHandler::cmd))
            return handler;
    }
    return nullptr;
}

bool HasNeededState(const Client& client, Needs needs) {
    return needs == Needs::Nothing || (needs == Needs::Login ? client.account != nullptr : client.role != nullptr);
}

// Logs that a request came before its player had logged in or entered the game, or after he had left it.
void LogIgnored(int16_t cmd, Needs needs) {
    // `Needs::Nothing` never gets here, as it is always met.
    const char* reason = needs == Needs::Login ? "has not logged in" : "is not in the game";
    engine::log::Warning("server: " + QEND::MsgName(cmd) + " is ignored: its player " + reason);
}

}  // namespace

void Handle(World& world, Client& client, const QEND::RecvBuffer& message) {
    if (const ScriptHandler* scripted = FindScriptHandler(message.cmd)) {
        // Script handlers have no `Needs` of their own; all of them require a role.
        if (!client.role) return LogIgnored(message.cmd, Needs::Role);
        QEND::NetReadBuffer reader(message.body);
        scripted->call(world, client, reader);
        // The handler reads the body itself, so only after its call can it be known whether
        // anything is left over.
        return CheckFullyRead(message.cmd, reader);
    }
    const QEND::MsgInfo* info = QEND::FindMsgInfo(message.cmd);
    // The second test turns away messages that only the server sends.
    if (!info || !info->fromClient) throw QEND::MsgError("there is no request " + QEND::MsgName(message.cmd));

    // Stays null for a request that has no body type.
    engine::Ptr<QEND::MsgData> request = info->type ? UnpackRequest(*info, message.body) : nullptr;

    // Called before the handler is looked up, so it also sees requests that are then ignored or
    // refused. It doesn't see scripted ones or those that failed to unpack.
    if (world.onRequest) world.onRequest(message.cmd, request.Get());
    const Handler* handler = FindHandler(message.cmd);
    if (!handler) {
        // Logged once only: a game may ask again and again.
        if (world.featureData.GetOrAdd<LoggedUnansweredRequests>().cmds.insert(message.cmd).second)
            engine::log::Warning("server: " + QEND::MsgName(message.cmd) +
                                 " is ignored: this server has no answer to it");
    } else if (!HasNeededState(client, handler->needs)) {
        LogIgnored(message.cmd, handler->needs);
    } else if (!client.ShouldRefuseRandomly() || !SendRefusal(client, *info, request.Get())) {
        // Also reached when a refusal was due but no message could tell it: the request is then
        // served, since the game would otherwise wait without an answer.
        handler->call(world, client, request.Get());
    }
}

}  // namespace sample
