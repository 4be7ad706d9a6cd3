#include "scene/StatueMgr.h"

#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {

void StatueMgr::Describe(engine::Type<StatueMgr>& type) {
    type.StaticProperty("Instance", &StatueMgr::Instance)
        .Property("GetLsStatueType", &StatueMgr::GetLsStatueType)
        .Method("SetMsgData", &StatueMgr::SetMsgData)
        .Method("GetStatueData", &StatueMgr::GetStatueData)
        .Method("IsHaveStatue", &StatueMgr::IsHaveStatue)
        .Method("DicStatueCount", &StatueMgr::DicStatueCount)
        .Method("AddLsStatue", &StatueMgr::AddLsStatue)
        .Method("GetStatueCount", &StatueMgr::GetStatueCount)
        .Method("Clear", &StatueMgr::Clear);
}

StatueMgr::StatueMgr() {
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, {this, &StatueMgr::OnCleanupUserData}, false);
}

void StatueMgr::SetMsgData(const Data& data) {
    if (data && dicStatueData.try_emplace(data->Type, data).second) lsStatueId.push_back(data->Type);
}

StatueMgr::Data StatueMgr::GetStatueData(int32_t type) const { return engine::Find(dicStatueData, type); }

bool StatueMgr::Stands(int32_t type) const { return engine::Contains(lsStatue, type); }

// Another server has other heroes.
void StatueMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    dicStatueData.clear();
    lsStatueId.clear();
}

}  // namespace QEND
