/*
 * Brings game events to the characters that are registered here by EntityID. The constructor adds
 * one listener for each event in `heard`, and OnEvent uses the same table to pick out one
 * character, by object or by id, or all of them. Events that name somebody are dropped if they
 * come without a parameter.
 */
#include "actor/ActorEvents.h"

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

enum class Concerns : uint8_t {
    Himself,  // who is named by his object
    Id,       // who is named by his EntityID
    All
};

// Both the listening and the choice of whom to tell rest on this table. OnEvent uses the entry it
// finds unchecked, so nothing else may be routed to it.
constexpr std::pair<GameEvent, Concerns> heard[] = {
    {GE_ACTOR_MOVE_STOP, Concerns::Himself},  {GE_ACTOR_MOVE_END, Concerns::Himself},
    {GE_PLAYER_MOVE_STOP, Concerns::Himself}, {GE_PLAYER_MOVE_END, Concerns::Himself},
    {GE_ACTOR_CAN_BEHIT, Concerns::Id},       {GE_PVP_PLAYER_RECOVER, Concerns::Id},
    {GE_PLAYER_MOVE_BEGIN, Concerns::All},    {GE_PLAYER_DEATH, Concerns::All},
    {GE_MONSTER_DEATH, Concerns::All},        {GE_CC_GameGraphicSetting, Concerns::All},
};

}  // namespace

ActorEvents::ActorEvents() {
    for (const auto& [event, concerns] : heard)
        CoreEntry::gEventMgr()->AddListener(event, {this, &ActorEvents::OnEvent}, false);
}

// A second character with the same EntityID takes the place of the first.
void ActorEvents::Add(ActorObj& actor) { m_actors[actor.EntityID] = &actor; }

void ActorEvents::Remove(const ActorObj& actor) {
    auto known = m_actors.find(actor.EntityID);
    // After such a replacement, removing the old character must leave the new one registered,
    // hence the comparison.
    if (known != m_actors.end() && known->second == &actor) m_actors.erase(known);
}

void ActorEvents::OnEvent(GameEvent ge, EventParameter* parameter) {
    auto tell = [&](int32_t id) {
        engine::Ref<ActorObj> actor = engine::Find(m_actors, id);
        if (actor) engine::Guard("what a character hears", [&] { actor->EventFunction(ge, parameter); });
    };
    const Concerns whom = std::ranges::find(heard, ge, &std::pair<GameEvent, Concerns>::first)->second;
    if (whom == Concerns::All) {
        // What a character does on hearing an event may change `m_actors`. The loop therefore runs
        // over copied ids: those who leave meanwhile are skipped, and those who join don't hear
        // this event.
        std::vector<int32_t> now;
        for (const auto& [id, actor] : m_actors) now.push_back(id);
        std::ranges::sort(now);  // in the order in which they came
        for (int32_t id : now) tell(id);
    } else if (parameter && whom == Concerns::Id) {
        tell(parameter->intParameter);
    } else if (parameter && parameter->goParameter) {
        // `tell` finds only registered characters, even if the object has an ActorObj.
        if (auto* actor = parameter->goParameter->GetComponent<ActorObj>()) tell(actor->EntityID);
    }
}

}  // namespace QEND
