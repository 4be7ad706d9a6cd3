// The dungeons of the dungeon quests.
#pragma once

#include <algorithm>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/SceneObject.h"

namespace QEND {

class DungeonMgr : public DataMgr<DungeonMgr> {
public:
    static void Describe(engine::Type<DungeonMgr>& type) {
        type.StaticProperty("Instance", &DungeonMgr::Instance)
            .State("curFbId", &DungeonMgr::curFbId)
            .State("monsterList", &DungeonMgr::monsterList)
            .Method("AddMonster", &DungeonMgr::AddMonster)
            .State("bLoadFirstUI", &DungeonMgr::bLoadFirstUI);
    }

    // The monsters that the dungeon's script lets in, each once.
    std::vector<engine::Ptr<MsgData_sSceneObjectEnterMonster>> monsterList;
    void AddMonster(const engine::Ptr<MsgData_sSceneObjectEnterMonster>& monster) {
        if (monster && std::ranges::find(monsterList, monster) == monsterList.end()) monsterList.push_back(monster);
    }

    int32_t curFbId = 0;        // the one that the player is in
    bool bLoadFirstUI = false;  // fight mode has begun, and no dungeon has answered to that yet
};

}  // namespace QEND
