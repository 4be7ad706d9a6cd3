/*
 * Keeps the main player's relations, the requests of those who want to be his friends, and the
 * players found, recommended or offering a reward. The server's messages fill these members and
 * then raise an event, on which listeners read them again. m_RelationInfo has one record for each
 * player, whose flags may hold several relations at once; the lists by type are filtered from it
 * at each call. RegisterNetMsg connects the handlers and has to run before the messages come.
 */
#include "data/FriendData.h"

#include <algorithm>

#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/TypedText.h"
#include "engine/base/Find.h"
#include "engine/script/ScriptTable.h"
#include "net/NetMsgDef.h"

namespace QEND {
namespace {

// Type 1 gives 1, type 3 gives 4 and type 8 gives 128. Any other type gives 0, so that
// CheckRelation finds nothing, RemoveRelation changes nothing, and the shift stays within the
// byte.
uint8_t BitOf(int32_t type) { return type >= 1 && type <= 8 ? static_cast<uint8_t>(1 << (type - 1)) : 0; }

constexpr int64_t online = 0;  // OnlineStatus of a player who is there; for others it is the time of their last login

// Takes over any message that tells of a player in short.
template <class T>
void CopyRoleInfo(FriendData::RoleSimpleInfo& role, const T& msg) {
    role.ID = msg.RoleID;
    role.Name = PlayerData::GetPlayerName(msg.RoleName, role.Server);
    role.Level = msg.Level;
}

}  // namespace

void FriendData::Describe(engine::Type<FriendData>& type) {
    using Self = FriendData;
    type.StaticProperties<&Self::Instance>()
        .Methods<&Self::GetRelation, &Self::IsOnline, &Self::IsFriend, &Self::IsEnemy, &Self::IsInBlackList>()
        .Statics<&Self::CheckRelation, &Self::RemoveRelation>()
        .Methods<&Self::GetRelationList>()
        .Properties<&Self::FriendList, &Self::EnemyList, &Self::BlackList, &Self::RecentList>()
        .Statics<&Self::CompareFirend, &Self::GetOnlineNumber>()
        .ScriptOnlyFields<&Self::RecommendList>()
        .Methods<&Self::CheckRecommendList>()
        .ScriptOnlyFields<&Self::FindRole>()
        .Methods<&Self::GetAddApplyInfo, &Self::GetFirstAddApplyInfo, &Self::RemoveFirstAddApplyInfo>()
        .ScriptOnlyFields<&Self::HaveReward, &Self::FriendRewards>()
        .Methods<&Self::SendFindRequest, &Self::SendApproveRequest, &Self::SendApproveRequestForLua,
                 &Self::SendApproveOnRequest, &Self::SendAddBlackRequest, &Self::SendRemoveRelationRequest,
                 &Self::SendAddFriendRequest, &Self::SendAddRecommendRequest>()
        .Method("SendAddRecommendRequestForLua", &Self::SendAddRecommendRequest)
        .Methods<&Self::SendAskRecommendListRequest, &Self::SendFriendInfoRequest, &Self::SendGetRewardRequest,
                 &Self::RegisterNetMsg>();
}

void FriendData::RoleSimpleInfo::Describe(engine::Type<RoleSimpleInfo>& type) {
    type.Constructor()
        .ScriptOnlyFields<&RoleSimpleInfo::ID, &RoleSimpleInfo::Server, &RoleSimpleInfo::Name,
                          &RoleSimpleInfo::Level>();
}

void FriendData::RegisterNetMsg() {
    RegisterHandler<&FriendData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&FriendData::AddOrUpdateRelations>(NetMsgDef::S_FRIEND_RELATION_LIST);
    RegisterHandler<&FriendData::OnRecommendList>(NetMsgDef::S_FRIEND_RECOMMEND_LIST);
    RegisterHandler<&FriendData::OnFind>(NetMsgDef::S_FRIEND_FIND);
    RegisterHandler<&FriendData::OnOnlineStatus>(NetMsgDef::S_FRIEND_ONLINE_STATUS);
    RegisterHandler<&FriendData::OnHaveReward>(NetMsgDef::S_FRIEND_HAVE_REWARD);
    RegisterHandler<&FriendData::OnGetReward>(NetMsgDef::S_FRIEND_GET_REWARD);
    RegisterHandler<&FriendData::OnRemoveRelation>(NetMsgDef::S_FRIEND_REMOVE_RELATION);
    RegisterHandler<&FriendData::OnAddApply>(NetMsgDef::S_FRIEND_ADD_APPLY);
}

// --- Relations

FriendData::Relation FriendData::GetRelation(int64_t id) const { return engine::Find(m_RelationInfo, id); }

// Looks at the status alone, whatever the relation is. A player without a record counts as
// offline.
bool FriendData::IsOnline(int64_t id) const {
    Relation relation = GetRelation(id);
    return relation && relation->OnlineStatus == online;
}

bool FriendData::HasRelation(int64_t id, int32_t type) const {
    Relation relation = GetRelation(id);
    return relation && CheckRelation(relation->RelationFlag, type);
}

// Flags of 5 hold types 1 and 3, friend and black: type 3 gives 5 & 4, which is true, and type 2
// gives 5 & 2, which is false.
bool FriendData::CheckRelation(int8_t flags, int32_t type) { return (static_cast<uint8_t>(flags) & BitOf(type)) != 0; }

// Returns the new flags, which the caller has to store. Taking type 3 from 5 leaves 1; taking away
// a type that is not set leaves the flags as they were.
int8_t FriendData::RemoveRelation(int8_t flags, int32_t type) {
    return static_cast<int8_t>(static_cast<uint8_t>(flags) & ~BitOf(type));
}

// The list is new, but its records are those of m_RelationInfo, so a later change of status shows
// in it, too.
FriendData::Relations FriendData::GetRelationList(int32_t type) const {
    Relations list;
    for (const auto& [id, relation] : m_RelationInfo) {
        if (CheckRelation(relation->RelationFlag, type)) list.push_back(relation);
    }
    return list;
}

// Returns -1 if a comes first, 1 if b does, and 0 if they are equal. A friend online at level 10
// comes before one offline at level 90; between two who are both offline, level 50 comes before
// level 30. The time of the last login does not count.
int32_t FriendData::CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b) {
    if ((a.OnlineStatus == online) != (b.OnlineStatus == online)) return a.OnlineStatus == online ? -1 : 1;
    return a.Level > b.Level ? -1 : a.Level < b.Level;
}

FriendData::Relations FriendData::FriendList() const {
    Relations list = GetRelationList(RELATION_TYPE_FRIEND);
    // The stable sort keeps friends of equal rank in the order of GetRelationList, so that they do
    // not change places from call to call.
    std::ranges::stable_sort(list, [](const Relation& a, const Relation& b) { return CompareFirend(*a, *b) < 0; });
    return list;
}

FriendData::Relations FriendData::EnemyList() const {
    Relations list = GetRelationList(RELATION_TYPE_ENEMY);
    // Sorts by KillTime from high to low; enemies with the same time keep their order.
    std::ranges::stable_sort(list, std::greater(), [](const Relation& enemy) { return enemy->KillTime; });
    return list;
}

// Skips null entries, since scripts can call this with a list of their own.
int32_t FriendData::GetOnlineNumber(const Relations& list) {
    return static_cast<int32_t>(std::ranges::count_if(
        list, [](const Relation& relation) { return relation && relation->OnlineStatus == online; }));
}

void FriendData::AddOrUpdateRelations(MsgData_sRelationList& msg) {
    // A known player's record is replaced as a whole, flags included, not merged. Lists fetched
    // earlier keep the old record and miss later changes, so listeners should fetch them again at
    // the event.
    for (const auto& relation : msg.RelationList) m_RelationInfo[relation->RoleID] = relation;
    RaiseEvent(GE_FRIEND_INFO);
}

void FriendData::OnOnlineStatus(MsgData_sRelationOnLineStatus& msg) {
    Relation relation = GetRelation(msg.RoleID);
    // A player without a record is passed over, and no event is raised.
    if (!relation) return;
    // Here, too, 0 means that the player is online, which is what IsOnline compares with.
    relation->OnlineStatus = msg.LastLoginTime;
    RaiseEvent(GE_FRIEND_ONLINE_STATUS);
}

void FriendData::OnRemoveRelation(MsgData_sRemoveRelation& msg) {
    for (const auto& removed : msg.RemoveList) {
        // Clears one relation and keeps the others. The record stays in the map even when no flag
        // is left; the lists then leave it out, as CheckRelation finds no bit.
        if (Relation relation = GetRelation(removed->RoleID))
            relation->RelationFlag = RemoveRelation(relation->RelationFlag, removed->RelationType);
    }
    RaiseEvent(GE_FRIEND_REMOVE_RELATION);
}

// --- Players who may become friends

void FriendData::CheckRecommendList() {
    // Null entries stay in the list. OnRecommendList does not filter, so this has to be called
    // again after a new list has come.
    std::erase_if(RecommendList, [this](const auto& role) { return role && IsFriend(role->RoleID); });
}

void FriendData::OnRecommendList(MsgData_sFriendRecommendList& msg) {
    RecommendList = msg.RoleList;
    RaiseEvent(GE_FRIEND_RECOMMEND_LIST);
}

void FriendData::OnFind(MsgData_sFindFriendTarget& msg) {
    // CopyRoleInfo needs a record to write to. An existing one is overwritten in place, so whoever
    // still holds it sees the new player.
    if (!FindRole) FindRole = engine::New<RoleSimpleInfo>();
    CopyRoleInfo(*FindRole, msg);
    RaiseEvent(GE_FRIEND_FIND);
}

FriendData::Role FriendData::GetAddApplyInfo(int64_t id) const {
    // Compares the ID of each waiting player with the given one, as this list is a plain vector
    // without keys.
    return engine::Find(m_addApplyList, id, &RoleSimpleInfo::ID);
}

void FriendData::RemoveFirstAddApplyInfo() {
    // OnAddApply appends at the end, so the first entry has waited longest. Erasing from an empty
    // vector would be undefined. No answer is sent from here.
    if (!m_addApplyList.empty()) m_addApplyList.erase(m_addApplyList.begin());
}

// Panels also listen to the event of a removed relation, so this event tells them of the request.
void FriendData::OnAddApply(MsgData_sAddFriendApply& msg) {
    // Requests from friends and from players on the black list are dropped without an event.
    if (IsFriend(msg.RoleID) || IsInBlackList(msg.RoleID)) return;
    // Whoever asks again keeps his place and the data of his first request, but the event is
    // raised all the same.
    if (!GetAddApplyInfo(msg.RoleID)) CopyRoleInfo(*m_addApplyList.emplace_back(engine::New<RoleSimpleInfo>()), msg);
    RaiseEvent(GE_FRIEND_REMOVE_RELATION);
}

void FriendData::OnHaveReward(MsgData_sFriendReward& msg) {
    CopyRoleInfo(*HaveReward.emplace_back(engine::New<RoleSimpleInfo>()), msg);
    RaiseEvent(GE_FRIEND_HAVE_REWARD);
}

void FriendData::OnGetReward(MsgData_sFriendRewardGet& msg) {
    // Only a Result of 0 empties the list, as the rewards are then collected. The event carries
    // the result in either case, so that listeners can tell a failure.
    if (msg.Result == 0) HaveReward.clear();
    RaiseEvent(GE_FRIEND_GET_REWARD, msg.Result);
}

// --- Requests

bool FriendData::SendFindRequest(const std::string& name) {
    MsgData_cFindFriend request;
    if (!FillOrShowTip(request.RoleName, name)) return false;
    Send(request);
    return true;
}

void FriendData::SendApproveRequest(const std::vector<engine::Ptr<MsgData_cFriendApproveVO>>& list) {
    Send<MsgData_cFriendApproveList>(list);
}

// Brings a script's mixed list into the form that SendApproveRequest takes, keeping the order of
// the answers.
void FriendData::SendApproveRequestForLua(const std::vector<engine::Value>& list) {
    std::vector<engine::Ptr<MsgData_cFriendApproveVO>> answers;
    for (const engine::Value& value : list) {
        // The kind is checked before the record is taken out; a value of another kind, or a record
        // that is no table, gives null.
        auto table =
            value.GetKind() == engine::Value::Kind::Record ? value.RecordPtr().As<engine::ScriptTable>() : nullptr;
        if (!table) {
            // What is no table has to be an answer record already, and FromValue converts it.
            answers.push_back(engine::FromValue<engine::Ptr<MsgData_cFriendApproveVO>>(value));
            continue;
        }
        // The reference holds only until the vector grows again, so the answer is filled before
        // the next turn of the loop.
        auto& answer = answers.emplace_back(engine::New<MsgData_cFriendApproveVO>());
        answer->Agree = table->Get<int32_t>("Agree");
        answer->RoleID = table->Get<int64_t>("RoleID");
    }
    SendApproveRequest(answers);
}

// Wraps one answer in a list, the form in which the message carries them. The player stays in
// m_addApplyList until RemoveFirstAddApplyInfo takes him out.
void FriendData::SendApproveOnRequest(int64_t role, int32_t agree) {
    auto answer = engine::New<MsgData_cFriendApproveVO>();
    answer->Agree = agree;
    answer->RoleID = role;
    SendApproveRequest({answer});
}

void FriendData::SendAddRecommendRequest(const std::vector<int64_t>& ids) {
    // Without ids there is nothing to ask for, so no message is sent. SendAddFriendRequest also
    // comes through here, with a list of one.
    if (ids.empty()) return;
    std::vector<engine::Ptr<MsgData_cAddFriendVO>> friends;
    for (int64_t id : ids) friends.emplace_back(engine::New<MsgData_cAddFriendVO>())->RoleID = id;
    Send<MsgData_cAddFriendRecommend>(friends);
}

void FriendData::SendAskRecommendListRequest() {
    // Emptied at once, so that the old recommendations are not shown while the answer is on its
    // way; OnRecommendList then fills the list.
    RecommendList.clear();
    Send<MsgData_cAskRecommendList>();
}

}  // namespace QEND
