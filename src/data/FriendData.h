// The main player's relations: friends, enemies, and players of whom he does not want to hear.
#pragma once

#include <vector>

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Social.h"

namespace QEND {

// In MsgData_sRelationVO::RelationFlag type n is bit n - 1.
enum RelationType : int32_t {
    RELATION_TYPE_FRIEND = 1,
    RELATION_TYPE_ENEMY,
    RELATION_TYPE_BLACK,
    RELATION_TYPE_RECENT,
    RELATION_TYPE_MARRY,
    RELATION_TYPE_MENTOR
};

class FriendData : public DataMgr<FriendData> {
public:
    using Relation = engine::Ptr<MsgData_sRelationVO>;
    using Relations = std::vector<Relation>;

    // A player whom the server has found or recommends.
    struct RoleSimpleInfo : engine::Record {
        static void Describe(engine::Type<RoleSimpleInfo>& type);
        int64_t ID = 0;
        int32_t Server = 0;
        std::string Name;
        int32_t Level = 0;
    };
    using Role = engine::Ptr<RoleSimpleInfo>;

    static void Describe(engine::Type<FriendData>& type);

    void RegisterNetMsg();
    void ResetData() { DataMgr::ResetData<&FriendData::FindRole>(); }

    // --- Relations. The lists are copies, made anew at each call

    // Returns null for strangers.
    Relation GetRelation(int64_t id) const;
    bool IsOnline(int64_t id) const;
    bool IsFriend(int64_t id) const { return HasRelation(id, RELATION_TYPE_FRIEND); }
    bool IsEnemy(int64_t id) const { return HasRelation(id, RELATION_TYPE_ENEMY); }
    bool IsInBlackList(int64_t id) const { return HasRelation(id, RELATION_TYPE_BLACK); }
    static bool CheckRelation(int8_t flags, int32_t type);
    static int8_t RemoveRelation(int8_t flags, int32_t type);

    // Returns the players with this relation, in the order in which the main player has got to know them.
    Relations GetRelationList(int32_t type) const;
    Relations FriendList() const;  // players who are online first, then by level
    Relations EnemyList() const;   // the latest fight first
    Relations BlackList() const { return GetRelationList(RELATION_TYPE_BLACK); }
    Relations RecentList() const { return GetRelationList(RELATION_TYPE_RECENT); }
    static int32_t CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b);
    static int32_t GetOnlineNumber(const Relations& list);

    // --- Players who may become friends

    std::vector<engine::Ptr<MsgData_sFriendRecommendVO>> RecommendList;
    // Removes the players who have become friends from RecommendList.
    void CheckRecommendList();
    Role FindRole = engine::New<RoleSimpleInfo>();  // the player who was last found by his name

    // Returns the player with this id if he asks to become a friend, else null.
    Role GetAddApplyInfo(int64_t id) const;
    // Returns the player who was the first to ask to become a friend, and still waits for an answer; null if nobody
    // waits.
    Role GetFirstAddApplyInfo() const { return m_addApplyList.empty() ? nullptr : m_addApplyList.front(); }
    void RemoveFirstAddApplyInfo();

    std::vector<Role> HaveReward;                                   // friends who have a reward for the player
    std::vector<engine::Ptr<MsgData_sFriendReward>> FriendRewards;  // always empty

    // --- Requests

    // Searches for a player. Returns false if the name is too long; the player is told so.
    bool SendFindRequest(const std::string& name);
    void SendApproveRequest(const std::vector<engine::Ptr<MsgData_cFriendApproveVO>>& list);
    // Each answer is a record, or a table: `{Agree = 1, RoleID = id}`.
    void SendApproveRequestForLua(const std::vector<engine::Value>& list);
    void SendApproveOnRequest(int64_t role, int32_t agree);
    void SendAddBlackRequest(int64_t role) { Send<MsgData_cAddBlackList>(role); }
    void SendRemoveRelationRequest(int64_t role, int32_t type) { Send<MsgData_cRemoveRelation>(role, type); }
    void SendAddFriendRequest(int64_t id) { SendAddRecommendRequest({id}); }
    void SendAddRecommendRequest(const std::vector<int64_t>& ids);
    void SendAskRecommendListRequest();
    void SendFriendInfoRequest() { Send<MsgData_cRelationChangeList>(); }
    void SendGetRewardRequest() { Send<MsgData_cFriendRewardGet>(); }

    // --- Messages of the server

    void AddOrUpdateRelations(MsgData_sRelationList& msg);
    void OnRecommendList(MsgData_sFriendRecommendList& msg);
    void OnFind(MsgData_sFindFriendTarget& msg);
    void OnOnlineStatus(MsgData_sRelationOnLineStatus& msg);
    void OnHaveReward(MsgData_sFriendReward& msg);
    void OnGetReward(MsgData_sFriendRewardGet& msg);
    void OnRemoveRelation(MsgData_sRemoveRelation& msg);
    void OnAddApply(MsgData_sAddFriendApply& msg);

private:
    bool HasRelation(int64_t id, int32_t type) const;

    engine::OrderedMap<int64_t, Relation> m_RelationInfo;
    std::vector<Role> m_addApplyList;
};

}  // namespace QEND
