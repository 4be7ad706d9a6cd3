// The people whom one can talk to, and the routes of those who patrol.
//
// A route is a column of t_npc, "10,20#15.5,20": x and z of each point. It is kept under the row's id, so one row has
// one route and one patrolling NPC.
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

    // Returns whether the main player is at most 1.4 times `radius` away from `center`. Heights do not count.
    bool bInArea(const engine::Vec3& center, float radius) const;
    // Stops the main player, and opens the panel for a talk with this NPC.
    void OpenNpcTk(int32_t npcId);
    // Returns the main player's state; AS_NONE without him.
    static ACTOR_STATE PlayerState();

    // --- Patrols

    static bool isAutoMove(int32_t configId);
    // Reads a route from the text of its column, and keeps it under the id of the NPC's row.
    void GetConfigPathData(const std::string& str, int64_t id);
    // Sends the NPC to the next point of his route, and to the first one again after the last. Returns false if he has
    // none, or can't go there. `Init` is for the beginning.
    bool SetAutoMovePos(int32_t configId, int64_t RoleID, bool Init);
    bool NpcAutoMoveToPos(int32_t configId, int64_t RoleID, const engine::Vec3& end);

    // The points that are left of the present lap. InitMovePath and AddNpcMovePath add a whole lap, AddQueneMovePath
    // does so only if nothing is left, and GetMovePath takes the next point.
    void InitMovePath(int64_t id);
    void AddNpcMovePath(int64_t id);
    void AddQueneMovePath(int64_t id);
    engine::Vec3 GetMovePath(int64_t id);

    // Notes the body of the NPC of this row, if he patrols.
    void AdddicNpc(int32_t id, engine::SceneObject* obj);
    // Returns whether the NPC of this row patrols here already, and lives.
    bool IsHaveNpc(int32_t id) const;
    // Forgets the NPC with this body and his route: the body may be somebody else's soon.
    void ForgetPatrolOf(const engine::SceneObject& body);

    // Forgets them all.
    void Clear();

private:
    std::map<int64_t, std::deque<engine::Vec3>> npcMovePath;
    std::map<int64_t, std::vector<engine::Vec3>> dicNpcMovePath;
    std::map<int32_t, engine::Ref<engine::SceneObject>> dicNpc;
};

}  // namespace QEND
