// Whom the main player knows, and how he stands to them.
#pragma once

#include <unordered_map>

#include "data/DataMgr.h"
#include "net/msg/Social.h"

namespace QEND {

// The bit of each stands one lower in a relation's flag.
struct RelationType {
    enum : int32_t {
        RELATION_TYPE_FRIEND = 1,
        RELATION_TYPE_ENEMY,
        RELATION_TYPE_BLACK,
        RELATION_TYPE_RECENT,
        RELATION_TYPE_MARRY,
        RELATION_TYPE_MENTOR
    };
};

class FriendData : public DataMgr<FriendData> {
public:
    using Relation = engine::Ptr<MsgData_sRelationVO>;

    static void Describe(engine::Type<FriendData>& type);

    void RegisterNetMsg();

    // None for strangers.
    Relation GetRelation(int64_t id) const;
    bool IsFriend(int64_t id) const { return Is(id, RelationType::RELATION_TYPE_FRIEND); }
    bool IsEnemy(int64_t id) const { return Is(id, RelationType::RELATION_TYPE_ENEMY); }
    bool IsInBlackList(int64_t id) const { return Is(id, RelationType::RELATION_TYPE_BLACK); }
    static bool CheckRelation(int8_t flag, int32_t type);
    static int8_t RemoveRelation(int8_t flag, int32_t type);

private:
    void OnRelations(MsgData_sRelationList& msg);
    void OnRemoveRelation(MsgData_sRemoveRelation& msg);
    bool Is(int64_t id, int32_t type) const;

    std::unordered_map<int64_t, Relation> m_RelationInfo;
};

}  // namespace QEND
