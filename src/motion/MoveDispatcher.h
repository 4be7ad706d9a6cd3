// Takes the server's word on where characters are and where they go, and hands it to those who walk them.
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
    void OnMoveTo(const MsgData_sOtherMoveTo& move);
    void OnChangeDir(const MsgData_sOtherChangeDir& turn);
    void OnMoveStop(const MsgData_sOtherMoveStop& stop);
    void OnMonsterMoveTo(const MsgData_sMonsterMoveTo& move);
    void OnChangePos(const MsgData_sChangePos& place);
    ServerMoveAgent* Find(int64_t id) const;

    double m_teleportEnd = 0;
    std::unordered_map<int64_t, engine::Ref<ServerMoveAgent>> mMoveHandlerDict;
};

}  // namespace QEND
