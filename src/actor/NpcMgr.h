// The people whom one can talk to, and the rounds of those who patrol.
//
// A round is a column of t_npc, "10,20#15.5,20": x and z of each point. Everything about it goes by the row's id, so
// one row has one round and one patrolling NPC.
#pragma once

#include <deque>
#include <map>

#include "engine/object/Runtime.h"

namespace QEND {

enum ACTOR_STATE : int32_t;

class NpcMgr : public engine::Record {
public:
    static void Describe(engine::Type<NpcMgr>& type);
    static NpcMgr& Instance() { return engine::Shared<NpcMgr>(); }

    // Whether the main player stands there, up to a diagonal of `r` away.
    bool bInArea(const engine::Vec3& tt, float r) const;
    // Stops the main player and opens the panel of this one.
    void OpenNpcTk(int32_t npcId);
    // Of the main player.
    static ACTOR_STATE PlayerState();

    // --- Patrols

    static bool isAutoMove(int32_t configId);
    // Learns a round.
    void GetConfigPathData(const std::string& str, int64_t id);
    // Sends him to the next point of his round, and to the first one again after the last; false when he has none, or
    // cannot go there. `Init` is for the beginning.
    bool SetAutoMovePos(int32_t configId, int64_t RoleID, bool Init);
    bool NpcAutoMoveToPos(int32_t configId, int64_t RoleID, const engine::Vec3& end);

    // The points that are left of the present lap.
    void InitMovePath(int64_t id);
    void AddNpcMovePath(int64_t id);
    void AddQueneMovePath(int64_t id);
    engine::Vec3 GetMovePath(int64_t id);

    // The body of the one of this row, if he patrols.
    void AdddicNpc(int32_t id, engine::SceneObject* obj);
    // Whether the one of this row patrols here already, and lives.
    bool IsHaveNpc(int32_t id) const;
    // His body is free for somebody else.
    void Forget(const engine::SceneObject& body);

    // Forgets them all.
    void Clear();

private:
    std::map<int64_t, std::deque<engine::Vec3>> npcMovePath;
    std::map<int64_t, std::vector<engine::Vec3>> dicNpcMovePath;
    std::map<int32_t, engine::Ref<engine::SceneObject>> dicNpc;
};

}  // namespace QEND
