// Passes the server's messages about the places and the walks of characters on to their ServerMoveAgents.
#pragma once

#include <unordered_map>

#include "engine/object/Runtime.h"
#include "motion/ServerMoveAgent.h"

namespace QEND {

struct MsgData_sChangePos;
struct MsgData_sMonsterMoveTo;
struct MsgData_sOtherChangeDir;
struct MsgData_sOtherMoveStop;
struct MsgData_sOtherMoveTo;

class MoveDispatcher : public engine::Record {
public:
    static void Describe(engine::Type<MoveDispatcher>& type);
    static MoveDispatcher& Instance() { return engine::Shared<MoveDispatcher>(); }

    // Called before each map.
    void Init();

    // Whether a teleport is under way: the server has not answered yet. After five seconds it no longer counts.
    bool IsTeleporting() const;
    void SetTeleporting(bool teleports);

    // Registers an agent for the messages about this server id. An earlier agent stays, unless its character is dead or
    // gone.
    void AddMoveHandler(int64_t id, ServerMoveAgent& handler);
    void RemoveHandler(int64_t id) { mMoveHandlerDict.erase(id); }
    // Removes this agent, unless another one has taken its place.
    void RemoveHandler(int64_t id, const ServerMoveAgent& handler);

    // Puts a character to a place that the server has named. Nothing that moved it before goes on.
    void PutAtServerPosition(ActorObj& actor, const engine::Vec2& worldPosition);

private:
    void OnMoveTo(const MsgData_sOtherMoveTo& move);
    void OnChangeDir(const MsgData_sOtherChangeDir& turn);
    void OnMoveStop(const MsgData_sOtherMoveStop& stop);
    void OnMonsterMoveTo(const MsgData_sMonsterMoveTo& move);
    void OnChangePos(const MsgData_sChangePos& change);
    ServerMoveAgent* Find(int64_t id) const;

    double m_teleportEnd = 0;
    std::unordered_map<int64_t, engine::Ref<ServerMoveAgent>> mMoveHandlerDict;
};

}  // namespace QEND
