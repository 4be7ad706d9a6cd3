// Whom the main player knows, and how he stands to them: friends, enemies, those he does not want to hear of.
#pragma once

#include <vector>

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Social.h"

namespace QEND {

// The bit of each stands one lower in a relation's flag.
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
    void Forget() { DataMgr::Forget<&FriendData::FindRole>(); }

    // --- Relations. The lists are copies, made anew for each who asks.

    // None for strangers.
    Relation GetRelation(int64_t id) const;
    bool IsOnline(int64_t id) const;
    bool IsFriend(int64_t id) const { return Is(id, RELATION_TYPE_FRIEND); }
    bool IsEnemy(int64_t id) const { return Is(id, RELATION_TYPE_ENEMY); }
    bool IsInBlackList(int64_t id) const { return Is(id, RELATION_TYPE_BLACK); }
    static bool CheckRelation(int8_t flag, int32_t type);
    static int8_t RemoveRelation(int8_t flag, int32_t type);

    // In the order in which he has got to know them.
    Relations GetRelationList(int32_t type) const;
    Relations FriendList() const;  // who is there, then by level
    Relations EnemyList() const;   // the latest fight first
    Relations BlackList() const { return GetRelationList(RELATION_TYPE_BLACK); }
    Relations RecentList() const { return GetRelationList(RELATION_TYPE_RECENT); }
    static int32_t CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b);
    static int32_t GetOnlineNumber(const Relations& list);

    // --- Those who may become friends

    std::vector<engine::Ptr<MsgData_sFriendRecommendVO>> RecommendList;
    // Takes out who has become one.
    void CheckRecommendList();
    Role FindRole = engine::New<RoleSimpleInfo>();  // the last one found by his name

    // Who asks him, the oldest first.
    Role GetAddApplyInfo(int64_t id) const;
    Role GetFirstAddApplyInfo() const { return m_addApplyList.empty() ? nullptr : m_addApplyList.front(); }
    void RemoveFirstAddApplyInfo();

    // Friends who have something for him. The second list stays empty.
    std::vector<Role> HaveReward;
    std::vector<engine::Ptr<MsgData_sFriendReward>> FriendRewards;

    // --- Requests

    // False for a name that is too long: the player has been told.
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

    // --- What the server tells

    void OnRelations(MsgData_sRelationList& msg);
    void OnRecommendList(MsgData_sFriendRecommendList& msg);
    void OnFind(MsgData_sFindFriendTarget& msg);
    void OnOnlineStatus(MsgData_sRelationOnLineStatus& msg);
    void OnHaveReward(MsgData_sFriendReward& msg);
    void OnGetReward(MsgData_sFriendRewardGet& msg);
    void OnRemoveRelation(MsgData_sRemoveRelation& msg);
    void OnAddApply(MsgData_sAddFriendApply& msg);

private:
    bool Is(int64_t id, int32_t type) const;

    engine::OrderedMap<int64_t, Relation> m_RelationInfo;
    std::vector<Role> m_addApplyList;
};

}  // namespace QEND
