#include "server/Friends.h"

#include <algorithm>
#include <set>

#include "data/ChatMessage.h"
#include "data/FriendData.h"
#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "net/NetMsgDef.h"
#include "server/Accounts.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Guilds.h"

namespace sample {
namespace {

using QEND::FriendData;
using QEND::NetMsgDef;

constexpr std::ptrdiff_t maxRelations = 200;
constexpr size_t maxRecommended = 6;
constexpr double reward = 50;                 // gold, for each level of a friend
constexpr double guestFriendAnswerDelay = 2;  // seconds that a guest takes

struct Relation {
    int8_t flag = 0;
    int64_t killTime = 0, recentTime = 0;
    int32_t defeats = 0;  // how often that one has beaten him
};

struct Friends {
    // A relation that has ended stays here without a flag as long as he plays: his game may have missed the end.
    std::map<int64_t, Relation> relations;
    std::set<int64_t> applicants;  // ids of players who want to be his friends
    std::vector<int64_t> rewards;  // friends who have reached a new level
    // The player's level and map at the last step, to notice changes.
    double level = 0;
    int32_t map = 0;  // 0 while he is away
};

int8_t Bit(int32_t type) { return static_cast<int8_t>(1 << (type - 1)); }

bool Has(const Role& role, int64_t other, int32_t type) {
    const auto* own = role.featureData.Find<Friends>();
    const Relation* relation = own ? engine::Find(own->relations, other) : nullptr;
    return relation && FriendData::CheckRelation(relation->flag, type);
}

void SendRelationsWith(World& world, const Role& role, const std::vector<int64_t>& others) {
    if (!role.client) return;
    const Friends& own = *role.featureData.Find<Friends>();
    QEND::MsgData_sRelationList list;
    for (int64_t id : others) {
        const Role* other = world.FindRole(id);
        if (!other) continue;
        const Relation& relation = own.relations.at(id);
        auto record = list.RelationList.emplace_back(engine::New<QEND::MsgData_sRelationVO>());
        record->RoleID = id;
        record->Prof = record->Icon = other->job;
        record->RelationFlag = relation.flag;
        record->RoleName = other->name;
        record->BeKillNum = relation.defeats;
        record->Level = other->GetInt(QEND::eaLevel);
        record->VIPLevel = other->GetInt(QEND::eaVipLevel);
        record->OnlineStatus = other->IsOnline() ? 0 : std::max<int64_t>(other->lastLogin, 1);
        record->TeamID = other->team;
        record->GuildID = GuildIdOf(world, *other);
        record->GuildName = GuildNameOf(world, *other);
        record->RecentTime = relation.recentTime;
        record->KillTime = relation.killTime;
        record->Power = other->GetInt<int64_t>(QEND::eaPower);
        record->MapID = other->place.map;
    }
    list.RelationCount = static_cast<uint32_t>(list.RelationList.size());
    role.client->Send(NetMsgDef::S_FRIEND_RELATION_LIST, list);
}

bool HasRoomFor(Role& role, int64_t other) {
    const auto& relations = role.featureData.GetOrAdd<Friends>().relations;
    const auto isOne = [](const auto& entry) { return entry.second.flag != 0; };
    return relations.contains(other) || std::ranges::count_if(relations, isOne) < maxRelations;
}

// Returns false when he knows too many people already.
bool AddRelation(World& world, Role& role, int64_t other, int32_t type) {
    if (!HasRoomFor(role, other)) return false;
    role.featureData.GetOrAdd<Friends>().relations[other].flag |= Bit(type);
    SendRelationsWith(world, role, {other});
    return true;
}

void EndRelationOfType(Role& role, int64_t other, int32_t type) {
    if (!Has(role, other, type)) return;
    auto& relations = role.featureData.GetOrAdd<Friends>().relations;
    relations[other].flag = FriendData::RemoveRelation(relations[other].flag, type);
    if (!role.client) return;
    QEND::MsgData_sRemoveRelation removed;
    removed.RemoveCount = 1;
    removed.RemoveList = {engine::New<QEND::MsgData_sRemoveRelationVO>()};
    removed.RemoveList[0]->RoleID = other;
    removed.RemoveList[0]->RelationType = static_cast<int8_t>(type);
    role.client->Send(NetMsgDef::S_FRIEND_REMOVE_RELATION, removed);
}

void Befriend(World& world, Role& one, Role& other) {
    for (const auto& [role, next] : {std::pair(&one, &other), std::pair(&other, &one)}) {
        if (HasRoomFor(*role, next->id)) continue;
        Inform(*role, NOTICE_LIST_FULL);
        return Inform(*next, NOTICE_REFUSES, NameParameter(*role));
    }
    AddRelation(world, one, other.id, QEND::RELATION_TYPE_FRIEND);
    AddRelation(world, other, one.id, QEND::RELATION_TYPE_FRIEND);
    Inform(one, NOTICE_FRIENDS, NameParameter(other));
    Inform(other, NOTICE_FRIENDS, NameParameter(one));
}

void EndFriendship(Role& role, Role& other) {
    if (!Has(role, other.id, QEND::RELATION_TYPE_FRIEND)) return;
    EndRelationOfType(role, other.id, QEND::RELATION_TYPE_FRIEND);
    EndRelationOfType(other, role.id, QEND::RELATION_TYPE_FRIEND);
    Inform(other, NOTICE_FRIENDSHIP_ENDED, NameParameter(role));
}

template <class M>
void Introduce(const Role& to, QEND::MsgId<M> message, const Role& who) {
    M record;
    record.RoleID = who.id;
    record.RoleName = who.name;
    record.Level = who.GetInt(QEND::eaLevel);
    to.client->Send(message, record);
}

// --- Requests

void Find(World& world, Client& client, const QEND::MsgData_cFindFriend& request) {
    const Role* found = nullptr;
    const std::string_view name = request.RoleName.View();
    world.ForEachRole([&](const Role& role) {
        const bool isAlike = !found && engine::EqualIgnoringCase(role.name, name);
        if (isAlike || role.name == name) found = &role;
    });
    if (!found) return InformAndReturnText(*client.role, NOTICE_NOBODY);
    Introduce(*client.role, NetMsgDef::S_FRIEND_FIND, *found);
}

void AnswerRequest(World& world, Role& role, int64_t id, bool agrees) {
    Role* other = world.FindRole(id);
    if (role.featureData.GetOrAdd<Friends>().applicants.erase(id) == 0 || !other) return;
    if (!agrees) return Inform(*other, NOTICE_REFUSES, NameParameter(role));
    // The other one has changed his mind.
    if (Ignores(*other, role)) return Inform(role, NOTICE_REFUSES, NameParameter(*other));
    Befriend(world, role, *other);
}

void AskToBeFriends(World& world, Client& client, const QEND::MsgData_cAddFriendRecommend& request) {
    Role& role = *client.role;
    std::set<int64_t> ids;  // each once
    for (const auto& asked : request.AddFriendList) ids.insert(asked->RoleID);
    for (const int64_t id : ids) {
        Role* other = world.FindRole(id);
        if (!other || other == &role || Has(role, other->id, QEND::RELATION_TYPE_FRIEND)) continue;
        if (role.featureData.GetOrAdd<Friends>().applicants.contains(other->id)) {  // the other one has asked him, too
            AnswerRequest(world, role, other->id, true);
            continue;
        }
        Friends& others = other->featureData.GetOrAdd<Friends>();
        const bool hears = !Ignores(*other, role) && std::ssize(others.applicants) < maxRelations;
        Inform(role, hears ? NOTICE_ASKED : NOTICE_REFUSES, NameParameter(*other));
        if (!hears) continue;
        others.applicants.insert(role.id);
        if (other->client)
            Introduce(*other, NetMsgDef::S_FRIEND_ADD_APPLY, role);
        else if (other->isGuest)
            world.After(guestFriendAnswerDelay,
                        [&world, other, id = role.id] { AnswerRequest(world, *other, id, true); });
    }
}

void AnswerApplicants(World& world, Client& client, const QEND::MsgData_cFriendApproveList& request) {
    for (const auto& answer : request.ApproveList)
        AnswerRequest(world, *client.role, answer->RoleID, answer->Agree == 1);
}

void AddToBlackList(World& world, Client& client, const QEND::MsgData_cAddBlackList& request) {
    Role& role = *client.role;
    Role* other = world.FindRole(request.RoleID);
    if (!other || other == &role) return;
    EndFriendship(role, *other);
    if (!AddRelation(world, role, other->id, QEND::RELATION_TYPE_BLACK)) Inform(role, NOTICE_LIST_FULL);
}

void EndRelation(World& world, Client& client, const QEND::MsgData_cRemoveRelation& request) {
    Role* other = request.RelationType == QEND::RELATION_TYPE_FRIEND ? world.FindRole(request.RoleID) : nullptr;
    if (other)
        EndFriendship(*client.role, *other);
    else
        EndRelationOfType(*client.role, request.RoleID, request.RelationType);
}

void Recommend(World& world, Client& client, const QEND::MsgData_cAskRecommendList&) {
    const Role& role = *client.role;
    QEND::MsgData_sFriendRecommendList list;
    world.ForEachRole([&](const Role& other) {
        if (list.RoleList.size() >= maxRecommended || &other == &role || !other.map) return;
        if (Has(role, other.id, QEND::RELATION_TYPE_FRIEND) || Has(role, other.id, QEND::RELATION_TYPE_BLACK)) return;
        auto record = list.RoleList.emplace_back(engine::New<QEND::MsgData_sFriendRecommendVO>());
        record->RoleID = other.id;
        record->RoleName = other.name;
        record->Icon = other.job;
        record->Level = other.GetInt(QEND::eaLevel);
        record->Power = other.GetInt<int64_t>(QEND::eaPower);
    });
    list.RoleCount = static_cast<uint32_t>(list.RoleList.size());
    client.Send(NetMsgDef::S_FRIEND_RECOMMEND_LIST, list);
}

void SendAll(World& world, const Role& role) {
    std::vector<int64_t> ids;
    for (const auto& [id, relation] : role.featureData.Find<Friends>()->relations) ids.push_back(id);
    SendRelationsWith(world, role, ids);
}

void SendRelations(World& world, Client& client, const QEND::MsgData_cRelationChangeList&) {
    SendAll(world, *client.role);
}

void TakeRewards(World&, Client& client, const QEND::MsgData_cFriendRewardGet&) {
    auto& rewards = client.role->featureData.GetOrAdd<Friends>().rewards;
    QEND::MsgData_sFriendRewardGet reply;
    reply.Result = rewards.empty();
    AddPrivateAttributes(*client.role, {{QEND::eaUnbindGold, reward * static_cast<double>(rewards.size())}});
    rewards.clear();
    client.Send(NetMsgDef::S_FRIEND_GET_REWARD, reply);
}

// --- What happens around them

template <class F>
void ForEachFriend(World& world, const Role& role, F&& each) {
    world.ForEachRole([&](Role& other) {
        if (Has(other, role.id, QEND::RELATION_TYPE_FRIEND)) each(other);
    });
}

void TellStatus(World& world, const Role& role, int64_t status) {
    QEND::MsgData_sRelationOnLineStatus told;
    told.RoleID = role.id;
    told.LastLoginTime = status;
    ForEachFriend(world, role, [&](const Role& other) {
        if (other.client) other.client->Send(NetMsgDef::S_FRIEND_ONLINE_STATUS, told);
    });
}

void TellOfFriends(World& world, Role& role) {
    const Friends& own = role.featureData.GetOrAdd<Friends>();
    SendAll(world, role);
    // Clears the rewards that the game still shows.
    role.client->Send(NetMsgDef::S_FRIEND_GET_REWARD, QEND::MsgData_sFriendRewardGet());
    for (int64_t id : own.rewards) {
        if (const Role* other = world.FindRole(id)) Introduce(role, NetMsgDef::S_FRIEND_HAVE_REWARD, *other);
    }
    for (int64_t id : own.applicants) {
        if (const Role* other = world.FindRole(id)) Introduce(role, NetMsgDef::S_FRIEND_ADD_APPLY, *other);
    }
}

void LeaveFriends(World&, Role& role) {
    std::erase_if(role.featureData.GetOrAdd<Friends>().relations,
                  [](const auto& entry) { return entry.second.flag == 0; });
}

// Tells his friends when his level or map has changed. They get a reward when his level has grown.
void TellFriendsOfChanges(World& world, Role& role) {
    Friends& own = role.featureData.GetOrAdd<Friends>();
    const double levelBefore = std::exchange(own.level, role.Get(QEND::eaLevel));
    const int32_t mapBefore = std::exchange(own.map, role.IsOnline() ? role.place.map : 0);
    if (own.level == levelBefore && own.map == mapBefore) return;
    const bool gains = levelBefore > 0 && own.level > levelBefore;
    ForEachFriend(world, role, [&](Role& other) {
        if (gains) other.featureData.GetOrAdd<Friends>().rewards.push_back(role.id);
        if (!other.client) return;
        SendRelationsWith(world, other, {role.id});
        if (gains) Introduce(other, NetMsgDef::S_FRIEND_HAVE_REWARD, role);
    });
    if ((own.map == 0) != (mapBefore == 0)) TellStatus(world, role, own.map ? 0 : World::ServerTime());
}

void StepFriends(World& world) {
    world.ForEachRole([&](Role& role) { TellFriendsOfChanges(world, role); });
}

engine::Json SaveFriends(const Role& role) {
    const auto* kept = role.featureData.Find<Friends>();
    const Friends own = kept ? *kept : Friends();
    engine::Json relations = engine::Json::Array();
    for (const auto& [id, relation] : own.relations) {
        if (relation.flag == 0) continue;
        relations.Add(engine::Json::Array(
            {id, int32_t{relation.flag}, relation.killTime, relation.recentTime, relation.defeats}));
    }
    return engine::Json::Object(
        {{"relations", relations}, {"applies", WriteNumbers(own.applicants)}, {"rewards", WriteNumbers(own.rewards)}});
}

void LoadFriends(World&, Role& role, const engine::Json& json) {
    Friends& own = role.featureData.GetOrAdd<Friends>();
    for (const engine::Json& entry : json.At("relations").Items()) {
        const auto& numbers = entry.Items();
        own.relations[numbers.at(0).Int()] = {ReadInt<int8_t>(numbers.at(1)), numbers.at(2).Int(), numbers.at(3).Int(),
                                              ReadInt(numbers.at(4))};
    }
    ReadNumbers(json.At("applies"), own.applicants);
    ReadNumbers(json.At("rewards"), own.rewards);
}

// Returns the name of a player or of a hero's likeness, as a parameter of a notice. Empty for all others.
std::string DuellistName(const Entity& being) {
    if (const Role* role = AsRole(being)) return NameParameter(*role);
    if (being.kind != QEND::EntType_VirtualPlayer) return "";
    return engine::Format("{0},{1}", int32_t{QEND::CHAT_PARAM_VALUE}, AsThing(being)->data->name);
}

// Tells players who has won a fight between two of them, or against a likeness: those who have fought, and in the
// duelling ring also those who watch. The arena shows its results by itself.
void TellOutcome(const World& world, const Entity& beaten, const Entity& winner) {
    const MapData& place = *beaten.map->data;
    if (place.start.map == world.data.arena.start.map) return;
    const std::string loser = DuellistName(beaten), victor = DuellistName(winner);
    if (loser.empty() || victor.empty()) return;
    if (const Role* role = AsRole(winner)) Inform(*role, NOTICE_WON, loser);
    if (const Role* role = AsRole(beaten)) Inform(*role, NOTICE_BEATEN, victor);
    const Thing* likeness = AsThing(beaten);
    for (const Role* role : beaten.map->roles) {
        if (role == &beaten || role == &winner) continue;
        if (likeness && likeness->attackers.contains(role->id))
            Inform(*role, NOTICE_WON, loser);
        else if (place.pkMode)
            Inform(*role, NOTICE_HAS_WON, victor + "#" + loser);
    }
}

constexpr Handler friendHandlers[] = {{NetMsgDef::C_FRIEND_FIND, Needs::Role, Call<Find>},
                                      {NetMsgDef::C_FRIEND_ADD_RECOMMEND, Needs::Role, Call<AskToBeFriends>},
                                      {NetMsgDef::C_FRIEND_APPROVE, Needs::Role, Call<AnswerApplicants>},
                                      {NetMsgDef::C_FRIEND_ADD_BLACK, Needs::Role, Call<AddToBlackList>},
                                      {NetMsgDef::C_FRIEND_REMOVE_RELATION, Needs::Role, Call<EndRelation>},
                                      {NetMsgDef::C_FRIEND_ASK_RECOMMEND_LIST, Needs::Role, Call<Recommend>},
                                      {NetMsgDef::C_FRIEND_RELATION_CHANGE_LIST, Needs::Role, Call<SendRelations>},
                                      {NetMsgDef::C_FRIEND_GET_REWARD, Needs::Role, Call<TakeRewards>}};

}  // namespace

const Feature friends{.name = "friends",
                      .handlers = friendHandlers,
                      .onConnected = TellOfFriends,
                      .leave = LeaveFriends,
                      .step = StepFriends,
                      .write = SaveFriends,
                      .read = LoadFriends};

bool Ignores(const Role& role, const Role& other) { return Has(role, other.id, QEND::RELATION_TYPE_BLACK); }

void NotePrivateChat(World& world, Role& one, Role& other) {
    for (auto [role, met] : {std::pair(&one, &other), std::pair(&other, &one)}) {
        if (!Has(*role, met->id, QEND::RELATION_TYPE_RECENT) &&
            !AddRelation(world, *role, met->id, QEND::RELATION_TYPE_RECENT))
            continue;
        role->featureData.GetOrAdd<Friends>().relations[met->id].recentTime = World::ServerTime();
    }
}

void RememberDefeat(World& world, Entity& beaten, const Entity& by) {
    const Role* master = by.owner ? world.FindRole(by.owner) : nullptr;
    const Entity& winner = master ? static_cast<const Entity&>(*master) : by;
    if (&winner == &beaten) return;
    TellOutcome(world, beaten, winner);
    Role* role = AsRole(beaten);
    if (!role || !AsRole(winner) || !HasRoomFor(*role, winner.id)) return;
    Relation& relation = role->featureData.GetOrAdd<Friends>().relations[winner.id];
    relation.killTime = World::ServerTime();
    ++relation.defeats;
    AddRelation(world, *role, winner.id, QEND::RELATION_TYPE_ENEMY);
}

}  // namespace sample
