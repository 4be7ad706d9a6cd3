/*
 * Keeps whom each player knows and how: as a friend, on his black list, as an enemy or from a
 * recent meeting, together with open applications and rewards to collect. All of it lives in a
 * `Friends` in the role's `featureData`. Each player holds his own side, so a friendship is
 * entered and ended on both. Requests change these lists and tell the games concerned, while
 * `UpdateFriends` looks for new levels and maps in each step. The functions at the end note
 * meetings and defeats.
 */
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

// Holds for relations and for applicants, each by itself. Signed, because `count_if` and `ssize`
// give signed numbers.
constexpr std::ptrdiff_t maxRelations = 200;
constexpr size_t maxRecommended = 6;
constexpr double goldPerReward = 50;          // gold, for each level of a friend
constexpr double guestFriendAnswerDelay = 2;  // seconds that a guest takes

// How one player stands to another, seen from his own side. Several types can hold at once, each
// as a bit of `flag`; 0 means that all have ended.
struct Relation {
    int8_t flag = 0;
    // When that one last beat him, and when the two last came onto each other's recent lists, both
    // in Unix time.
    int64_t killTime = 0, recentTime = 0;
    int32_t defeats = 0;  // how often that one has beaten him
};

// Made for a role by the first `GetOrAdd`; until then `Find` gives null.
struct Friends {
    // A relation that has ended stays here without a flag as long as he plays: his game may have missed the end.
    std::map<int64_t, Relation> relations;
    // A set, so that asking twice counts once. They are saved, and so wait for his answer even
    // after he has left.
    std::set<int64_t> applicants;  // ids of players who want to be his friends
    // May hold the same id several times: each step in which a friend's level has risen adds one
    // entry.
    std::vector<int64_t> rewards;  // friends who have reached a new level
    // The player's level and map at the last step, to notice changes.
    double level = 0;
    int32_t map = 0;  // 0 while he is away
};

// Types count from 1: type 1 gives 1, type 2 gives 2 and type 3 gives 4. A type of 0 would shift
// by -1, which is undefined.
int8_t RelationBit(int32_t type) { return static_cast<int8_t>(1 << (type - 1)); }

// Uses `Find`, so that a role without a `Friends` gets none just by being asked about.
bool Has(const Role& role, int64_t other, int32_t type) {
    const auto* own = role.featureData.Find<Friends>();
    const Relation* relation = own ? engine::Find(own->relations, other) : nullptr;
    return relation && FriendData::CheckRelation(relation->flag, type);
}

// `role` must have a `Friends` with an entry for each player in `others`: nothing is added here,
// and `at` throws for a missing one. An ended relation is sent like the others, with flag 0, so
// that his game learns of the end.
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
        // 0 stands for online. Somebody who is away gets at least 1, so that a `lastLogin` of 0
        // doesn't make him look online.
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

// An entry that exists needs no new room, even if it has ended. Example: with 200 relations a
// stranger is refused, but a friend can still become an enemy as well.
bool HasRoomForRelation(Role& role, int64_t other) {
    const auto& relations = role.featureData.GetOrAdd<Friends>().relations;
    // Ended relations are kept for a while, but take no room.
    const auto hasNotEnded = [](const auto& entry) { return entry.second.flag != 0; };
    return relations.contains(other) || std::ranges::count_if(relations, hasNotEnded) < maxRelations;
}

// Returns false when he knows too many people already.
bool AddRelation(World& world, Role& role, int64_t other, int32_t type) {
    if (!HasRoomForRelation(role, other)) return false;
    // Sets one bit and keeps the others. A missing entry is created first, with flag 0.
    role.featureData.GetOrAdd<Friends>().relations[other].flag |= RelationBit(type);
    SendRelationsWith(world, role, {other});
    return true;
}

void EndRelationOfType(Role& role, int64_t other, int32_t type) {
    // Also keeps `relations[other]` below from creating an entry.
    if (!Has(role, other, type)) return;
    auto& relations = role.featureData.GetOrAdd<Friends>().relations;
    // Takes away this one type. The entry stays even when no type is left, until
    // `ForgetEndedRelations` removes it.
    relations[other].flag = FriendData::RemoveRelation(relations[other].flag, type);
    if (!role.client) return;
    QEND::MsgData_sRemoveRelation removed;
    removed.RemoveCount = 1;
    removed.RemoveList = {engine::New<QEND::MsgData_sRemoveRelationVO>()};
    removed.RemoveList[0]->RoleID = other;
    removed.RemoveList[0]->RelationType = static_cast<int8_t>(type);
    role.client->Send(NetMsgDef::S_FRIEND_REMOVE_RELATION, removed);
}

// Both lists are checked before either is changed, so that no friendship is entered on one side
// alone.
void Befriend(World& world, Role& first, Role& second) {
    for (const auto& [role, other] : {std::pair(&first, &second), std::pair(&second, &first)}) {
        if (HasRoomForRelation(*role, other->id)) continue;
        // The one whose list is full learns the reason, the other one just that he is refused.
        Inform(*role, NOTICE_LIST_FULL);
        return Inform(*other, NOTICE_REFUSES, NameForNotice(*role));
    }
    AddRelation(world, first, second.id, QEND::RELATION_TYPE_FRIEND);
    AddRelation(world, second, first.id, QEND::RELATION_TYPE_FRIEND);
    Inform(first, NOTICE_FRIENDS, NameForNotice(second));
    Inform(second, NOTICE_FRIENDS, NameForNotice(first));
}

void EndFriendship(Role& role, Role& other) {
    // Friendships are entered on both sides, so his own side speaks for both.
    if (!Has(role, other.id, QEND::RELATION_TYPE_FRIEND)) return;
    EndRelationOfType(role, other.id, QEND::RELATION_TYPE_FRIEND);
    EndRelationOfType(other, role.id, QEND::RELATION_TYPE_FRIEND);
    // The other one gets a notice, as it wasn't he who ended it.
    Inform(other, NOTICE_FRIENDSHIP_ENDED, NameForNotice(role));
}

// `to` must have a client, and `M` has to be a message with the fields `RoleID`, `RoleName` and
// `Level`.
template <class M>
void SendRoleSummary(const Role& to, QEND::MsgId<M> message, const Role& described) {
    M record;
    record.RoleID = described.id;
    record.RoleName = described.name;
    record.Level = described.GetInt(QEND::eaLevel);
    to.client->Send(message, record);
}

// --- Requests

void FindPlayer(World& world, Client& client, const QEND::MsgData_cFindFriend& request) {
    // An exact match wins over a name that differs in case alone. Example for "bear": "Bear" is
    // taken if it comes first, but replaced when "bear" follows. Once something is found, further
    // names that are merely alike don't count.
    const Role* found = nullptr;
    const std::string_view name = request.RoleName.View();
    world.ForEachRole([&](const Role& role) {
        const bool isAlike = !found && engine::EqualIgnoringCase(role.name, name);
        if (isAlike || role.name == name) found = &role;
    });
    if (!found) return InformAndRestoreTypedText(*client.role, NOTICE_NOBODY);
    SendRoleSummary(*client.role, NetMsgDef::S_FRIEND_FIND, *found);
}

void AnswerRequest(World& world, Role& role, int64_t id, bool agrees) {
    Role* other = world.FindRole(id);
    // `erase` checks and removes in one step: an answer to somebody who hasn't asked does nothing,
    // nor does a second answer to the same request.
    if (role.featureData.GetOrAdd<Friends>().applicants.erase(id) == 0 || !other) return;
    if (!agrees) return Inform(*other, NOTICE_REFUSES, NameForNotice(role));
    // The other one has changed his mind.
    if (Ignores(*other, role)) return Inform(role, NOTICE_REFUSES, NameForNotice(*other));
    Befriend(world, role, *other);
}

void AskToBeFriends(World& world, Client& client, const QEND::MsgData_cAddFriendRecommend& request) {
    Role& role = *client.role;
    std::set<int64_t> ids;  // each once
    for (const auto& asked : request.AddFriendList) ids.insert(asked->RoleID);
    for (const int64_t id : ids) {
        Role* other = world.FindRole(id);
        // Unknown ids, he himself and those who are his friends already are passed over without a
        // notice.
        if (!other || other == &role || Has(role, other->id, QEND::RELATION_TYPE_FRIEND)) continue;
        // Asking somebody who has already asked him counts as a yes, so that the two don't wait
        // for each other.
        if (role.featureData.GetOrAdd<Friends>().applicants.contains(other->id)) {  // the other one has asked him, too
            AnswerRequest(world, role, other->id, true);
            continue;
        }
        Friends& othersFriends = other->featureData.GetOrAdd<Friends>();
        // The notice is the same whether the other one ignores him or has too many applicants.
        const bool isAsked = !Ignores(*other, role) && std::ssize(othersFriends.applicants) < maxRelations;
        Inform(role, isAsked ? NOTICE_ASKED : NOTICE_REFUSES, NameForNotice(*other));
        if (!isAsked) continue;
        // Noted also for a player who is away: `SendFriendsOnConnect` shows it to him later.
        othersFriends.applicants.insert(role.id);
        // A guest has no client and answers by himself, with a yes. The asker is kept by id and
        // looked up again then, while the guest is kept by pointer and so has to exist until that
        // time.
        if (other->client)
            SendRoleSummary(*other, NetMsgDef::S_FRIEND_ADD_APPLY, role);
        else if (other->isGuest)
            world.RunAfter(guestFriendAnswerDelay,
                           [&world, other, id = role.id] { AnswerRequest(world, *other, id, true); });
    }
}

void AnswerApplicants(World& world, Client& client, const QEND::MsgData_cFriendApproveList& request) {
    // Any answer but 1 is a no.
    for (const auto& answer : request.ApproveList)
        AnswerRequest(world, *client.role, answer->RoleID, answer->Agree == 1);
}

void AddToBlackList(World& world, Client& client, const QEND::MsgData_cAddBlackList& request) {
    Role& role = *client.role;
    Role* other = world.FindRole(request.RoleID);
    if (!other || other == &role) return;
    // Ends the friendship on both sides. The entry of a friend stays, so he finds room on the
    // black list even when it is full; `NOTICE_LIST_FULL` is for strangers.
    EndFriendship(role, *other);
    if (!AddRelation(world, role, other->id, QEND::RELATION_TYPE_BLACK)) Inform(role, NOTICE_LIST_FULL);
}

void EndRelation(World& world, Client& client, const QEND::MsgData_cRemoveRelation& request) {
    // A friendship concerns both sides. For other types, or when the other player isn't found, his
    // own side ends alone.
    Role* other = request.RelationType == QEND::RELATION_TYPE_FRIEND ? world.FindRole(request.RoleID) : nullptr;
    if (other)
        EndFriendship(*client.role, *other);
    else
        EndRelationOfType(*client.role, request.RoleID, request.RelationType);
}

void SendRecommendations(World& world, Client& client, const QEND::MsgData_cAskRecommendList&) {
    const Role& role = *client.role;
    QEND::MsgData_sFriendRecommendList list;
    world.ForEachRole([&](const Role& other) {
        // `return` just passes on to the next role, so the first six that fit are taken, in the
        // order of `ForEachRole`. Roles that are in no map are left out.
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

// The role must have a `Friends` already. Ended relations are sent along.
void SendAllRelations(World& world, const Role& role) {
    std::vector<int64_t> ids;
    for (const auto& [id, relation] : role.featureData.Find<Friends>()->relations) ids.push_back(id);
    SendRelationsWith(world, role, ids);
}

void SendRelations(World& world, Client& client, const QEND::MsgData_cRelationChangeList&) {
    SendAllRelations(world, *client.role);
}

void GiveFriendRewards(World&, Client& client, const QEND::MsgData_cFriendRewardGet&) {
    auto& rewards = client.role->featureData.GetOrAdd<Friends>().rewards;
    QEND::MsgData_sFriendRewardGet reply;
    // 0 when there is something to collect, 1 when there is nothing.
    reply.Result = rewards.empty();
    // Three entries give 150. The list is cleared right after, so that a second request gives
    // nothing more.
    AddPrivateAttributes(*client.role, {{QEND::eaUnbindGold, goldPerReward * static_cast<double>(rewards.size())}});
    rewards.clear();
    client.Send(NetMsgDef::S_FRIEND_GET_REWARD, reply);
}

// --- News about friends, and the outcome of duels

template <class F>
void ForEachFriend(World& world, const Role& role, F&& each) {
    // Asks each role whether it has `role` as a friend, instead of going through his own list.
    // Both give the same, because friendships are entered on both sides.
    world.ForEachRole([&](Role& other) {
        if (Has(other, role.id, QEND::RELATION_TYPE_FRIEND)) each(other);
    });
}

// `status` is 0 for a player who has come, and otherwise the time at which he left.
void SendOnlineStatus(World& world, const Role& role, int64_t status) {
    QEND::MsgData_sRelationOnLineStatus message;
    message.RoleID = role.id;
    message.LastLoginTime = status;
    ForEachFriend(world, role, [&](const Role& other) {
        if (other.client) other.client->Send(NetMsgDef::S_FRIEND_ONLINE_STATUS, message);
    });
}

void SendFriendsOnConnect(World& world, Role& role) {
    // `GetOrAdd` has to come first, as `SendAllRelations` expects the `Friends` to exist.
    const Friends& own = role.featureData.GetOrAdd<Friends>();
    SendAllRelations(world, role);
    // Clears the rewards that the game still shows.
    role.client->Send(NetMsgDef::S_FRIEND_GET_REWARD, QEND::MsgData_sFriendRewardGet());
    // A friend who stands in the list several times is shown as often.
    for (int64_t id : own.rewards) {
        if (const Role* other = world.FindRole(id)) SendRoleSummary(role, NetMsgDef::S_FRIEND_HAVE_REWARD, *other);
    }
    // Among them are those who applied while he was away.
    for (int64_t id : own.applicants) {
        if (const Role* other = world.FindRole(id)) SendRoleSummary(role, NetMsgDef::S_FRIEND_ADD_APPLY, *other);
    }
}

void ForgetEndedRelations(World&, Role& role) {
    // He has left, so his game no longer has to hear of these ends. Times and defeats are lost
    // with the entry.
    std::erase_if(role.featureData.GetOrAdd<Friends>().relations,
                  [](const auto& entry) { return entry.second.flag == 0; });
}

// Tells his friends when his level or map has changed. They get a reward when his level has grown.
void UpdateFriendsAbout(World& world, Role& role) {
    Friends& own = role.featureData.GetOrAdd<Friends>();
    // `std::exchange` stores the new value and gives back the old one, so the next step compares
    // with this one.
    const double levelBefore = std::exchange(own.level, role.Get(QEND::eaLevel));
    const int32_t mapBefore = std::exchange(own.map, role.IsOnline() ? role.place.map : 0);
    if (own.level == levelBefore && own.map == mapBefore) return;
    // The level isn't saved, and so is 0 in the first step after loading. From 0 to 30 is
    // therefore no gain, from 30 to 31 is one.
    const bool gains = levelBefore > 0 && own.level > levelBefore;
    ForEachFriend(world, role, [&](Role& other) {
        // Friends who are away get the reward, too, and see it when they connect.
        if (gains) other.featureData.GetOrAdd<Friends>().rewards.push_back(role.id);
        if (!other.client) return;
        SendRelationsWith(world, other, {role.id});
        if (gains) SendRoleSummary(other, NetMsgDef::S_FRIEND_HAVE_REWARD, role);
    });
    // True when just one of the two is 0. From map 0 to 3 he has come, from 3 to 0 he has left;
    // from 3 to 4 his status stays the same.
    if ((own.map == 0) != (mapBefore == 0)) SendOnlineStatus(world, role, own.map ? 0 : World::UnixTime());
}

void UpdateFriends(World& world) {
    world.ForEachRole([&](Role& role) { UpdateFriendsAbout(world, role); });
}

engine::Json SaveFriends(const Role& role) {
    const auto* saved = role.featureData.Find<Friends>();
    // A role without a `Friends` is written with empty lists.
    const Friends own = saved ? *saved : Friends();
    engine::Json relations = engine::Json::Array();
    for (const auto& [id, relation] : own.relations) {
        // An ended relation isn't written, and so is gone after the next loading.
        if (relation.flag == 0) continue;
        // `LoadFriends` reads these five by their position, so a change of the order has to be
        // made in both.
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
std::string DuellistName(const Entity& entity) {
    if (const Role* role = AsRole(entity)) return NameForNotice(*role);
    if (entity.kind != QEND::EntType_VirtualPlayer) return "";
    // Roles have returned above, so this is a thing and `AsThing` doesn't give null.
    return engine::Format("{0},{1}", int32_t{QEND::CHAT_PARAM_VALUE}, AsThing(entity)->data->name);
}

// Tells players who has won a fight between two of them, or against a likeness: those who have fought, and in the
// duelling ring also those who watch. The arena shows its results by itself.
void SendDuelOutcome(const World& world, const Entity& beaten, const Entity& winner) {
    const MapData& place = *beaten.map->data;
    if (place.start.map == world.data.arena.start.map) return;
    const std::string loser = DuellistName(beaten), victor = DuellistName(winner);
    // A name is empty when a common monster took part: such a fight is no duel.
    if (loser.empty() || victor.empty()) return;
    if (const Role* role = AsRole(winner)) Inform(*role, NOTICE_WON, loser);
    if (const Role* role = AsRole(beaten)) Inform(*role, NOTICE_BEATEN, victor);
    // Null when a player was beaten. The others in the map then hear of it just where the map has
    // a PK mode of its own.
    const Thing* likeness = AsThing(beaten);
    for (const Role* role : beaten.map->roles) {
        if (role == &beaten || role == &winner) continue;
        // Whoever stands among the attackers of the likeness has won, not just the one who struck
        // last.
        if (likeness && likeness->attackers.contains(role->id))
            Inform(*role, NOTICE_WON, loser);
        else if (place.pkMode)
            Inform(*role, NOTICE_HAS_WON, victor + "#" + loser);
    }
}

// Each entry asks for a role, which is why the functions above use `client.role` without a check.
constexpr Handler friendHandlers[] = {{NetMsgDef::C_FRIEND_FIND, Needs::Role, Call<FindPlayer>},
                                      {NetMsgDef::C_FRIEND_ADD_RECOMMEND, Needs::Role, Call<AskToBeFriends>},
                                      {NetMsgDef::C_FRIEND_APPROVE, Needs::Role, Call<AnswerApplicants>},
                                      {NetMsgDef::C_FRIEND_ADD_BLACK, Needs::Role, Call<AddToBlackList>},
                                      {NetMsgDef::C_FRIEND_REMOVE_RELATION, Needs::Role, Call<EndRelation>},
                                      {NetMsgDef::C_FRIEND_ASK_RECOMMEND_LIST, Needs::Role, Call<SendRecommendations>},
                                      {NetMsgDef::C_FRIEND_RELATION_CHANGE_LIST, Needs::Role, Call<SendRelations>},
                                      {NetMsgDef::C_FRIEND_GET_REWARD, Needs::Role, Call<GiveFriendRewards>}};

}  // namespace

// `SendFriendsOnConnect` and `UpdateFriends` give a role its `Friends`, which `SendAllRelations`
// then takes for granted when a request comes.
const Feature friends{.name = "friends",
                      .handlers = friendHandlers,
                      .onConnected = SendFriendsOnConnect,
                      .onRoleLeft = ForgetEndedRelations,
                      .onStep = UpdateFriends,
                      .write = SaveFriends,
                      .read = LoadFriends};

// Holds one way: `role` has `other` on his black list, which says nothing about the reverse.
bool Ignores(const Role& role, const Role& other) { return Has(role, other.id, QEND::RELATION_TYPE_BLACK); }

void AddToRecentLists(World& world, Role& first, Role& second) {
    // Each side stands for itself: a full list on one side doesn't keep the other from noting the
    // meeting.
    for (auto [role, partner] : {std::pair(&first, &second), std::pair(&second, &first)}) {
        // Somebody who is on the list already isn't added and sent again, but just gets the new
        // time below.
        if (!Has(*role, partner->id, QEND::RELATION_TYPE_RECENT) &&
            !AddRelation(world, *role, partner->id, QEND::RELATION_TYPE_RECENT))
            continue;
        role->featureData.GetOrAdd<Friends>().relations[partner->id].recentTime = World::UnixTime();
    }
}

void SendOutcomeAndNoteEnemy(World& world, Entity& beaten, const Entity& attacker) {
    // What an entity with an owner does counts for the owner. If he isn't found, the attacker
    // stands for itself.
    const Role* owner = attacker.owner ? world.FindRole(attacker.owner) : nullptr;
    const Entity& winner = owner ? static_cast<const Entity&>(*owner) : attacker;
    // Nobody wins against himself, as when the blow came from something that he owns.
    if (&winner == &beaten) return;
    SendDuelOutcome(world, beaten, winner);
    Role* role = AsRole(beaten);
    // Room has to be checked before `relations[winner.id]` creates the entry, since
    // `HasRoomForRelation` accepts every entry that exists.
    if (!role || !AsRole(winner) || !HasRoomForRelation(*role, winner.id)) return;
    Relation& relation = role->featureData.GetOrAdd<Friends>().relations[winner.id];
    // Time and defeats are set before `AddRelation`, which sends the relation at once.
    relation.killTime = World::UnixTime();
    ++relation.defeats;
    AddRelation(world, *role, winner.id, QEND::RELATION_TYPE_ENEMY);
}

}  // namespace sample
