// The players whose statues stand in the hall of heroes: who they are, as the server tells, and which stand already.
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

    // The first one of a type is the one until the player leaves the server.
    void SetMsgData(const Data& data);
    Data GetStatueData(int32_t type) const;
    bool IsHaveStatue(int32_t type) const { return dicStatueData.contains(type); }
    int32_t DicStatueCount() const { return static_cast<int32_t>(dicStatueData.size()); }
    // In the order in which they were told of.
    const std::vector<int32_t>& GetLsStatueType() const { return lsStatueId; }

    // --- Those that stand in this scene

    void AddLsStatue(int32_t type) { lsStatue.push_back(type); }
    int32_t GetStatueCount() const { return static_cast<int32_t>(lsStatue.size()); }
    bool Stands(int32_t type) const;
    void Clear() { lsStatue.clear(); }

private:
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    std::unordered_map<int32_t, Data> dicStatueData;
    std::vector<int32_t> lsStatueId, lsStatue;
};

}  // namespace QEND
