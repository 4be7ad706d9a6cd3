// Takes the server's word on where characters are and where they go, and hands it to those who walk them.
#pragma once

#include <unordered_map>

#include "core/EventMgr.h"
#include "engine/object/Runtime.h"
#include "motion/ServerMoveAgent.h"

namespace QEND {

class MoveDispatcher : public engine::Record {
public:
    static void Describe(engine::Type<MoveDispatcher>& type);
    static MoveDispatcher& Instance() { return engine::Shared<MoveDispatcher>(); }

    // Before each map.
    void Init();

    // A teleport is under way: the server has not answered yet. It does so within a few seconds, or never.
    bool IsTeleporting() const;
    void SetTeleporting(bool teleports);

    // By server id. The first one stays, unless its character is dead or gone.
    void AddMoveHandler(int64_t id, ServerMoveAgent& handler);
    void RemoveHandler(int64_t id) { mMoveHandlerDict.erase(id); }
    // Unless another one has taken its place.
    void RemoveHandler(int64_t id, const ServerMoveAgent& handler);

    // The server puts somebody there at once: nothing that moved him before goes on.
    void Put(ActorObj& actor, const engine::Vec2& place);

private:
    void OnMoveTo(GameEvent ge, EventParameter* parameter);
    void OnChangeDir(GameEvent ge, EventParameter* parameter);
    void OnMoveStop(GameEvent ge, EventParameter* parameter);
    void OnMonsterMoveTo(GameEvent ge, EventParameter* parameter);
    void OnChangePos(GameEvent ge, EventParameter* parameter);
    ServerMoveAgent* Find(int64_t id) const;

    double m_teleportEnd = 0;
    std::unordered_map<int64_t, engine::Ref<ServerMoveAgent>> mMoveHandlerDict;
};

}  // namespace QEND
