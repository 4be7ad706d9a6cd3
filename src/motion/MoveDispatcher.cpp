#include "motion/MoveDispatcher.h"

#include <cmath>

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "data/Tell.h"
#include "net/msg/SceneObject.h"

namespace QEND {

void MoveDispatcher::Init() {
    CoreEntry::gEventMgr()->AddListener(GE_CHANGE_POS, {this, &MoveDispatcher::OnChangePos});
}

void MoveDispatcher::OnChangePos(GameEvent, EventParameter* parameter) {
    bFly = false;
    auto place = MessageOf<MsgData_sChangePos>(parameter);
    if (!place || !std::isfinite(place->PosX) || !std::isfinite(place->PosY)) return;
    ActorObj* actor = CoreEntry::gActorMgr()->GetActorByServerID(place->RoleID);
    if (!actor) return;
    actor->StopMove(false);
    actor->SetPosition(static_cast<float>(place->PosX), static_cast<float>(place->PosY));
}

}  // namespace QEND
