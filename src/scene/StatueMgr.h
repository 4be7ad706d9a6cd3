// Keeps the server's records of the players whose statues stand in the hall of heroes, and which of the statues are
// there already.
#pragma once

#include <unordered_map>
#include <vector>

#include "core/EventMgr.h"
#include "engine/object/Runtime.h"
#include "net/msg/Arena.h"

namespace QEND {

class StatueMgr : public engine::Record {
public:
    using Data = engine::Ptr<MsgData_sSceneStatueData>;

    static void Describe(engine::Type<StatueMgr>& type);
    static StatueMgr& Instance() { return engine::Shared<StatueMgr>(); }
    StatueMgr();

    // Keeps the first record of each type. Later ones of that type are ignored until the player leaves the server.
    void SetMsgData(const Data& data);
    Data GetStatueData(int32_t type) const;
    bool IsHaveStatue(int32_t type) const { return dicStatueData.contains(type); }
    int32_t DicStatueCount() const { return static_cast<int32_t>(dicStatueData.size()); }
    // Returns the types, in the order of their records.
    const std::vector<int32_t>& GetLsStatueType() const { return lsStatueId; }

    // --- Statues in this scene

    void AddLsStatue(int32_t type) { lsStatue.push_back(type); }
    int32_t GetStatueCount() const { return static_cast<int32_t>(lsStatue.size()); }
    bool IsPlaced(int32_t type) const;
    void Clear() { lsStatue.clear(); }

private:
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    std::unordered_map<int32_t, Data> dicStatueData;
    std::vector<int32_t> lsStatueId, lsStatue;
};

}  // namespace QEND
