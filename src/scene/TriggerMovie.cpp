#include "scene/TriggerMovie.h"

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"

namespace QEND {

void TriggerMovie::Describe(engine::Type<TriggerMovie>& type) {
    type.Base<engine::Component>()
        .Fields<&TriggerMovie::m_showObject, &TriggerMovie::IsUseTiggerTimer, &TriggerMovie::TiggerTimer>()
        .Methods<&TriggerMovie::TimeOut, &TriggerMovie::OnPlayerEnter>();
}

void TriggerMovie::OnCreated() {
    if (m_showObject) m_showObject->SetActive(false);
    if (IsUseTiggerTimer)
        CoreEntry::gEventMgr()->AddListener(GE_FuBen_loading_end, {this, &TriggerMovie::OnLoadingEnd});
}

void TriggerMovie::OnLoadingEnd(GameEvent, EventParameter*) {
    Schedule<&TriggerMovie::TimeOut>(TiggerTimer);
    CoreEntry::gEventMgr()->RemoveListener(GE_FuBen_loading_end, {this, &TriggerMovie::OnLoadingEnd});
}

void TriggerMovie::TimeOut() {
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) OnPlayerEnter(&player->Owner());
}

void TriggerMovie::OnTriggerEnter(engine::Collider& other) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!IsUseTiggerTimer && player && &other.Owner() == &player->Owner()) OnPlayerEnter(&player->Owner());
}

}  // namespace QEND
