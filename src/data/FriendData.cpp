#include "data/FriendData.h"

#include "data/Tell.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {
namespace {

uint8_t BitOf(int32_t type) { return type >= 1 && type <= 8 ? static_cast<uint8_t>(1 << (type - 1)) : 0; }

}  // namespace

void FriendData::Describe(engine::Type<FriendData>& type) {
    type.StaticProperty("Instance", &FriendData::Instance)
        .Method("GetRelation", &FriendData::GetRelation)
        .Method("IsFriend", &FriendData::IsFriend)
        .Method("IsEnemy", &FriendData::IsEnemy)
        .Method("IsInBlackList", &FriendData::IsInBlackList)
        .Static("CheckRelation", &FriendData::CheckRelation)
        .Static("RemoveRelation", &FriendData::RemoveRelation);
}

void FriendData::RegisterNetMsg() {
    Hear<&FriendData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    Hear<&FriendData::OnRelations>(NetMsgDef::S_FRIEND_RELATION_LIST);
    Hear<&FriendData::OnRemoveRelation>(NetMsgDef::S_FRIEND_REMOVE_RELATION);
}

FriendData::Relation FriendData::GetRelation(int64_t id) const {
    auto found = m_RelationInfo.find(id);
    return found == m_RelationInfo.end() ? nullptr : found->second;
}

bool FriendData::Is(int64_t id, int32_t type) const {
    Relation relation = GetRelation(id);
    return relation && CheckRelation(relation->RelationFlag, type);
}

bool FriendData::CheckRelation(int8_t flag, int32_t type) { return (static_cast<uint8_t>(flag) & BitOf(type)) != 0; }

int8_t FriendData::RemoveRelation(int8_t flag, int32_t type) {
    return static_cast<int8_t>(static_cast<uint8_t>(flag) & ~BitOf(type));
}

void FriendData::OnRelations(MsgData_sRelationList& msg) {
    for (const auto& relation : msg.RelationList) m_RelationInfo[relation->RoleID] = relation;
    Tell(GE_FRIEND_INFO);
}

void FriendData::OnRemoveRelation(MsgData_sRemoveRelation& msg) {
    for (const auto& removed : msg.RemoveList) {
        if (Relation relation = GetRelation(removed->RoleID))
            relation->RelationFlag = RemoveRelation(relation->RelationFlag, removed->RelationType);
    }
    Tell(GE_FRIEND_REMOVE_RELATION);
}

}  // namespace QEND
