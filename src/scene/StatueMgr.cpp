#include "scene/StatueMgr.h"

#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {

void StatueMgr::Describe(engine::Type<StatueMgr>& type) {
    using Self = StatueMgr;
    type.StaticProperties<&Self::Instance>()
        .Properties<&Self::GetLsStatueType>()
        .Methods<&Self::SetMsgData, &Self::GetStatueData, &Self::IsHaveStatue, &Self::DicStatueCount,
                 &Self::AddLsStatue, &Self::GetStatueCount, &Self::Clear>();
}

StatueMgr::StatueMgr() {
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, {this, &StatueMgr::OnCleanupUserData}, false);
}

void StatueMgr::SetMsgData(const Data& data) {
    if (data && dicStatueData.try_emplace(data->Type, data).second) lsStatueId.push_back(data->Type);
}

StatueMgr::Data StatueMgr::GetStatueData(int32_t type) const { return engine::Find(dicStatueData, type); }

bool StatueMgr::IsPlaced(int32_t type) const { return engine::Contains(lsStatue, type); }

// Another server has other heroes.
void StatueMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    dicStatueData.clear();
    lsStatueId.clear();
}

}  // namespace QEND
