#include "actor/ActorEventDispatcher.h"

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

enum class Recipient : uint8_t {
    Himself,  // who is named by his object
    Id,       // who is named by his EntityID
    All
};

constexpr std::pair<GameEvent, Recipient> dispatchedEvents[] = {
    {GE_ACTOR_MOVE_STOP, Recipient::Himself},  {GE_ACTOR_MOVE_END, Recipient::Himself},
    {GE_PLAYER_MOVE_STOP, Recipient::Himself}, {GE_PLAYER_MOVE_END, Recipient::Himself},
    {GE_ACTOR_CAN_BEHIT, Recipient::Id},       {GE_PVP_PLAYER_RECOVER, Recipient::Id},
    {GE_PLAYER_MOVE_BEGIN, Recipient::All},    {GE_PLAYER_DEATH, Recipient::All},
    {GE_MONSTER_DEATH, Recipient::All},        {GE_CC_GameGraphicSetting, Recipient::All},
};

}  // namespace

ActorEventDispatcher::ActorEventDispatcher() {
    for (const auto& [event, concerns] : dispatchedEvents)
        CoreEntry::gEventMgr()->AddListener(event, {this, &ActorEventDispatcher::OnEvent}, false);
}

void ActorEventDispatcher::Add(ActorObj& actor) { m_actors[actor.EntityID] = &actor; }

void ActorEventDispatcher::Remove(const ActorObj& actor) {
    auto known = m_actors.find(actor.EntityID);
    if (known != m_actors.end() && known->second == &actor) m_actors.erase(known);
}

void ActorEventDispatcher::OnEvent(GameEvent ge, EventParameter* parameter) {
    auto tell = [&](int32_t id) {
        engine::Ref<ActorObj> actor = engine::Find(m_actors, id);
        if (actor) engine::RunAndLogFailure("what a character hears", [&] { actor->EventFunction(ge, parameter); });
    };
    const Recipient whom = std::ranges::find(dispatchedEvents, ge, &std::pair<GameEvent, Recipient>::first)->second;
    if (whom == Recipient::All) {
        std::vector<int32_t> now;
        for (const auto& [id, actor] : m_actors) now.push_back(id);
        std::ranges::sort(now);  // in the order in which they came
        for (int32_t id : now) tell(id);
    } else if (parameter && whom == Recipient::Id) {
        tell(parameter->intParameter);
    } else if (parameter && parameter->goParameter) {
        if (auto* actor = parameter->goParameter->GetComponent<ActorObj>()) tell(actor->EntityID);
    }
}

}  // namespace QEND
