#include "actor/NpcMgr.h"

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/LogMgr.h"
#include "data/Tell.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

void NpcMgr::Describe(engine::Type<NpcMgr>& type) {
    type.StaticProperty("Instance", &NpcMgr::Instance)
        .Method("bInArea", &NpcMgr::bInArea)
        .Method("OpenNpcTk", &NpcMgr::OpenNpcTk)
        .Method("SetAutoMovePos", &NpcMgr::SetAutoMovePos);
}

bool NpcMgr::bInArea(const engine::Vec3& tt, float r) const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return false;
    engine::Vec3 way = player->GetPosition() - tt;
    return way.x * way.x + way.z * way.z <= 2 * r * r;
}

void NpcMgr::OpenNpcTk(int32_t npcId) {
    constexpr const char* panel = "NPCCommonTkPanel";
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) player->StopMove(true);
    engine::Ref<MainPanelMgr> panels = CoreEntry::gMainPanelMgr();
    if (panels->IsShow(panel)) return LogMgr::ErrorLog("isShow");
    panels->ShowPanel(panel, true, [npcId] {
        auto parameter = EventParameter::Get(npcId);
        parameter->objParameter = engine::ToValue(CoreEntry::gActorMgr()->GetActorByConfigID(npcId));
        Tell(GE_CC_OPENTONPCMSG, parameter);
    });
}

}  // namespace QEND
