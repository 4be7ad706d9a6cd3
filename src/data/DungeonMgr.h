// The dungeons of the dungeon quests.
#pragma once

#include "engine/object/Runtime.h"
#include "net/msg/SceneObject.h"

namespace QEND {

class DungeonMgr : public engine::Record {
public:
    static void Describe(engine::Type<DungeonMgr>& type) {
        type.StaticProperty("Instance", &DungeonMgr::Instance)
            .State("curFbId", &DungeonMgr::curFbId)
            .State("bLoadFirstUI", &DungeonMgr::bLoadFirstUI);
    }

    static DungeonMgr& Instance() { return engine::Shared<DungeonMgr>(); }

    // One of the monsters that its script lets in.
    void AddMonster(const engine::Ptr<MsgData_sSceneObjectEnterMonster>& monster) { (void)monster; }

    int32_t curFbId = 0;        // the one that the player is in
    bool bLoadFirstUI = false;  // fight mode has begun, and no dungeon has answered to that yet
};

}  // namespace QEND
