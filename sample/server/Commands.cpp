// Commands that testers can give the server in their panel:
//
//     /createitem/ITEM/COUNT    into his bag
//     /monster/ID/COUNT         beside him
//     /teleport/MAP             to where everybody starts there
//     /experience/POINTS        with the levels that it brings
//
// Only accounts that `--testers` names are heard.
#include "engine/base/Log.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "net/NetMsgDef.h"
#include "net/msg/Connection.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Growth.h"
#include "server/Letters.h"
#include "server/Maps.h"
#include "server/Things.h"

namespace sample {
namespace {

bool RunCommand(World& world, Role& role, std::string_view command) {
    constexpr int32_t maxCount = 1000;
    const auto words = engine::Split(command, '/');
    const auto number = [&](size_t at) { return words.size() > at ? engine::ParseOr<int32_t>(words[at], 0) : 1; };
    if (words.size() < 3 || !words[0].empty()) return false;
    const int32_t id = number(2), count = std::clamp(number(3), 0, maxCount);
    if (words[1] == "createitem") return world.data.items.contains(id) && Give(world, role, id, count);
    if (words[1] == "monster") return SpawnMonsters(world, role, id, std::min(count, 60));
    if (words[1] == "experience" && id > 0) {
        GainExperience(world, role, id);
        return true;
    }
    Map* map = words[1] == "teleport" ? world.FindMap(id) : nullptr;
    if (map) EnterMap(world, role, map->data->start);
    return map != nullptr;
}

void HandleCommand(World& world, Client& client, const QEND::MsgData_GMCommand& request) {
    if (!request.command.starts_with('/'))
        return SendPlayerLetter(world, client, request);  // anybody may write a letter
    const bool isAllowed = IsTester(world, *client.account);
    const bool isDone = isAllowed && RunCommand(world, *client.role, request.command);
    const char* outcome = isDone      ? "is done"
                          : isAllowed ? "can't be done: its word or its id is unknown, or the bag is full"
                                      : "is refused: --testers does not name this account";
    engine::log::Info(std::string("server: a command ") + outcome);
}

constexpr Handler commandHandlers[] = {{QEND::NetMsgDef::C_GMCOMMAND, Needs::Role, Call<HandleCommand>}};

}  // namespace

extern const Feature commands;
const Feature commands{.name = "commands", .handlers = commandHandlers};

}  // namespace sample
