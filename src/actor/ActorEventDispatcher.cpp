/*
 * Listens once to each event of a fixed table and hands it to the registered characters whom it
 * concerns. The table decides whether a recipient is found by the object in the parameter, by the
 * id in it, or whether all are meant. Characters must be registered with Add under their EntityID
 * to hear anything, and Remove ends that.
 */
#include "actor/ActorEventDispatcher.h"

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

enum class Recipient : uint8_t {
    ByObject,    // who is named by his object
    ByEntityID,  // who is named by his EntityID
    All
};

// The constructor listens to exactly these events, and OnEvent looks up the recipient here without
// checking that it found one. An event must therefore stand in this table to be handled.
constexpr std::pair<GameEvent, Recipient> dispatchedEvents[] = {
    {GE_ACTOR_MOVE_STOP, Recipient::ByObject},   {GE_ACTOR_MOVE_END, Recipient::ByObject},
    {GE_PLAYER_MOVE_STOP, Recipient::ByObject},  {GE_PLAYER_MOVE_END, Recipient::ByObject},
    {GE_ACTOR_CAN_BEHIT, Recipient::ByEntityID}, {GE_PVP_PLAYER_RECOVER, Recipient::ByEntityID},
    {GE_PLAYER_MOVE_BEGIN, Recipient::All},      {GE_PLAYER_DEATH, Recipient::All},
    {GE_MONSTER_DEATH, Recipient::All},          {GE_CC_GameGraphicSetting, Recipient::All},
};

}  // namespace

ActorEventDispatcher::ActorEventDispatcher() {
    for (const auto& [event, recipient] : dispatchedEvents)
        CoreEntry::gEventMgr()->AddListener(event, {this, &ActorEventDispatcher::OnEvent}, false);
}

void ActorEventDispatcher::Add(ActorObj& actor) { m_actors[actor.EntityID] = &actor; }

void ActorEventDispatcher::Remove(const ActorObj& actor) {
    auto entry = m_actors.find(actor.EntityID);
    // Erases the entry only if it still belongs to this character: another one may have been added
    // under the same id since.
    if (entry != m_actors.end() && entry->second == &actor) m_actors.erase(entry);
}

void ActorEventDispatcher::OnEvent(GameEvent ge, EventParameter* parameter) {
    auto dispatch = [&](int32_t id) {
        engine::Ref<ActorObj> actor = engine::Find(m_actors, id);
        if (actor) engine::RunAndLogFailure("what a character hears", [&] { actor->EventFunction(ge, parameter); });
    };
    const Recipient recipient =
        std::ranges::find(dispatchedEvents, ge, &std::pair<GameEvent, Recipient>::first)->second;
    if (recipient == Recipient::All) {
        // Works on a copy of the ids, because a handler may add or remove characters, which would
        // upset a loop over the map. `dispatch` looks each id up again and so passes over those
        // removed meanwhile.
        std::vector<int32_t> ids;
        for (const auto& [id, actor] : m_actors) ids.push_back(id);
        std::ranges::sort(ids);  // in the order in which they came
        for (int32_t id : ids) dispatch(id);
    } else if (parameter && recipient == Recipient::ByEntityID) {
        dispatch(parameter->intParameter);
    } else if (parameter && parameter->goParameter) {
        // Goes through the id instead of calling the character directly, so that one who isn't
        // registered hears nothing.
        if (auto* actor = parameter->goParameter->GetComponent<ActorObj>()) dispatch(actor->EntityID);
    }
}

}  // namespace QEND
