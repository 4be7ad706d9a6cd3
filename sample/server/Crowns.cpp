#include "server/Crowns.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Growth.h"
#include "server/Accounts.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/Training.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

enum CrownResult : int32_t { CROWN_WON = 0, CROWN_LOST = 1 };
constexpr double defeatSeconds = 4;  // seconds after his defeat

struct Crowns {
    std::map<int32_t, int32_t> gifts;  // by the crowns that he has won; 0 until he chooses one
    int32_t courtCrown = 0;            // the crown in whose court he is, also when he has won it; 0: none
};

// Leaves out crowns that the tables lack. A gift that no longer exists is told as 0, so that he can choose another one.
void SendCrowns(const World& world, const Role& role, const Crowns& own) {
    QEND::MsgData_sResCrownInfo info;
    for (auto [id, gift] : own.gifts) {
        const CrownData* crown = engine::Find(world.data.growth.crowns, id);
        if (!crown) continue;
        auto record = info.List.emplace_back(engine::New<QEND::MsgData_sCrownInfo>());
        record->ID = id;
        record->SkillID = crown->gifts.contains(gift) ? gift : 0;
    }
    info.Size = static_cast<decltype(info.Size)>(info.List.size());
    role.client->Send(NetMsgDef::S_CROWNINFO, info);
}

void SendCrownResult(const Role& role, CrownResult result) {
    QEND::MsgData_sResCrownFightResult message;
    message.Result = result;
    if (role.client) role.client->Send(NetMsgDef::S_CROWNRESULT, message);
}

void SendCrownsOnRequest(World& world, Client& client, const QEND::MsgData_cReqCrownInfo&) {
    SendCrowns(world, *client.role, client.role->featureData.GetOrAdd<Crowns>());
}

void SendFightStart(const Role& role, const CrownData& crown) {
    QEND::MsgData_sEnterDungeonResult entered;
    entered.id = crown.map;
    entered.bossId = crown.boss;
    role.client->Send(NetMsgDef::S_EnterDungeonResult, entered);
}

void EnterCrownFight(World& world, Client& client, const QEND::MsgData_cReqCrownFight& request) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<Crowns>();
    const CrownData* crown = engine::Find(world.data.growth.crowns, request.id);
    const bool isFighting = own.courtCrown && !own.gifts.contains(own.courtCrown);
    const bool isAllowed = crown && !own.gifts.contains(request.id) && !isFighting &&
                           (crown->requiredCrown == 0 || own.gifts.contains(crown->requiredCrown)) &&
                           CanStartVisit(role);
    if (!isAllowed) return Inform(role, NOTICE_NOT_POSSIBLE);
    own.courtCrown = request.id;
    Map& court = world.AddMapCopy(crown->map);
    Visit(role, court.data->start, court);
    SendFightStart(role, *crown);
}

// Returns whether he is still in the court of his fight: he may have left it by another way.
bool IsInCourt(const World& world, const Role& role, const Crowns& own) {
    return own.courtCrown && role.IsVisiting(world.data.growth.crowns.at(own.courtCrown).map);
}

void EndCrownFight(const Role& role, Crowns& own) {
    if (!own.gifts.contains(std::exchange(own.courtCrown, 0))) SendCrownResult(role, CROWN_LOST);
}

void LeaveCrownFight(World& world, Client& client, const QEND::MsgData_cReqCrownFightLeave&) {
    auto& own = client.role->featureData.GetOrAdd<Crowns>();
    if (!IsInCourt(world, *client.role, own)) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    EndCrownFight(*client.role, own);
    ReturnFromVisit(world, *client.role);
}

// Chooses one of a crown's gifts. He may change his mind at any time.
void ChooseCrownGift(World& world, Client& client, const QEND::MsgData_cReqCrownSkillUp& request) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<Crowns>();
    const CrownData* crown = engine::Find(world.data.growth.crowns, request.ID);
    QEND::MsgData_sResCrownSkillUp reply;
    reply.ID = request.ID;
    reply.SkillID = request.SkillID;
    reply.Result = !crown || !own.gifts.contains(request.ID) || !crown->gifts.contains(request.SkillID);
    if (reply.Result == 0) {
        own.gifts[request.ID] = request.SkillID;
        UpdateRealmCrownCompanionGains(world, role);
    }
    client.Send(NetMsgDef::S_CROWNSKILLUP, reply);
}

// Returns whether the boss is beaten. The court was opened for this player alone.
bool HasWon(const Role& role, const CrownData& crown) {
    return std::ranges::none_of(role.map->things,
                                [&](const Thing& thing) { return thing.configId == crown.boss && !thing.dead; });
}

void UpdateCrowns(World& world) {
    world.ForEachRole([&](Role& role) {
        auto& own = role.featureData.GetOrAdd<Crowns>();
        if (!own.courtCrown) return;
        if (!IsInCourt(world, role, own)) return EndCrownFight(role, own);
        if (!own.gifts.contains(own.courtCrown) && HasWon(role, world.data.growth.crowns.at(own.courtCrown))) {
            QEND::MsgData_sResCrownActive won;
            won.ID = own.courtCrown;
            own.gifts[won.ID] = 0;
            if (role.client) role.client->Send(NetMsgDef::S_CROWNACTIVE, won);
            SendCrownResult(role, CROWN_WON);
        }
        // A dead player lies there for a moment and then comes home. One whose game has gone does so at once: otherwise
        // a new login would let him get up there.
        if (!role.dead || (role.client && world.now <= role.foughtAt + defeatSeconds)) return;
        EndCrownFight(role, own);
        ReturnFromVisit(world, role);
    });
}

void SendCrownsOnConnect(World& world, Role& role) {
    const auto& own = role.featureData.GetOrAdd<Crowns>();
    SendCrowns(world, role, own);
    if (!IsInCourt(world, role, own)) return;
    if (own.gifts.contains(own.courtCrown))
        SendCrownResult(role, CROWN_WON);  // a player who has lost is no longer there
    else
        SendFightStart(role, world.data.growth.crowns.at(own.courtCrown));
}

void ForgetCourt(World&, Role& role) { role.featureData.GetOrAdd<Crowns>().courtCrown = 0; }

Json SaveCrowns(const Role& role) {
    const auto* own = role.featureData.Find<Crowns>();
    return own ? WriteCounts(own->gifts) : Json::Object();
}

void LoadCrowns(World&, Role& role, const Json& json) { role.featureData.GetOrAdd<Crowns>().gifts = ReadCounts(json); }

constexpr Handler crownHandlers[] = {{NetMsgDef::C_CROWNINFO, Needs::Role, Call<SendCrownsOnRequest>},
                                     {NetMsgDef::C_CROWNFIGHT, Needs::Role, Call<EnterCrownFight>},
                                     {NetMsgDef::C_CROWNFIGHTLEAVE, Needs::Role, Call<LeaveCrownFight>},
                                     {NetMsgDef::C_SKILLUP, Needs::Role, Call<ChooseCrownGift>}};

}  // namespace

const Feature crowns{.name = "crowns",
                     .handlers = crownHandlers,
                     .onConnected = SendCrownsOnConnect,
                     .onRoleLeft = ForgetCourt,
                     .onStep = UpdateCrowns,
                     .write = SaveCrowns,
                     .read = LoadCrowns};

Attributes GainsOfCrowns(const World& world, const Role& role) {
    Attributes sum;
    if (const auto* own = role.featureData.Find<Crowns>()) {
        for (auto [id, gift] : own->gifts)
            Add(sum, engine::Lookup(engine::Lookup(world.data.growth.crowns, id).gifts, gift));
    }
    return sum;
}

}  // namespace sample
