// What characters hear of. One listener hears it for all of them and asks only those whom it concerns, so that a crowd
// costs nothing. ActorObj::EventFunction is what they do about it.
#pragma once

#include <unordered_map>

#include "core/EventMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

class ActorObj;

// Nothing to tell; for scripts that pass arguments along.
struct ActorEventArgs : engine::Record {
    static void Describe(engine::Type<ActorEventArgs>& type) { type.Constructor<>(); }
};

class ActorEvents : public engine::Record {
public:
    static ActorEvents& Instance() { return engine::Shared<ActorEvents>(); }
    ActorEvents();

    // For one stay in the world: he is known by his EntityID.
    void Add(ActorObj& actor);
    void Remove(const ActorObj& actor);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);

    std::unordered_map<int32_t, engine::Ref<ActorObj>> m_actors;
};

}  // namespace QEND
