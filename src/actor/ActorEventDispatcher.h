// Passes events on to characters. One listener hears them for all, and calls ActorObj::EventFunction only for those
// whom an event concerns, so that a crowd costs nothing.
#pragma once

#include <unordered_map>

#include "core/EventMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

class ActorObj;

// Empty arguments, for scripts.
struct ActorEventArgs : engine::Record {
    static void Describe(engine::Type<ActorEventArgs>& type) { type.Constructor<>(); }
};

class ActorEventDispatcher : public engine::Record {
public:
    static ActorEventDispatcher& Instance() { return engine::Shared<ActorEventDispatcher>(); }
    ActorEventDispatcher();

    // Registers a character for one stay in the world, by its EntityID.
    void Add(ActorObj& actor);
    void Remove(const ActorObj& actor);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);

    std::unordered_map<int32_t, engine::Ref<ActorObj>> m_actors;
};

}  // namespace QEND
