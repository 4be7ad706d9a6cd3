// Prepares the bodies of the monsters that a dungeon will bring, so that its later waves load nothing. Reached through
// CoreEntry::gMonsterPoolMgr.
#pragma once

#include <vector>

#include "engine/type/Type.h"

namespace QEND {

// The kinds of dungeons, as t_map calls them.
enum ESceneMonsterType : int32_t {
    MONSTER_TYPE_NONE = 0,
    MONSTER_TYPE_COMMON = 1,
    MONSTER_TYPE_HUANLINGXIANYU = 2,
    MONSTER_TYPE_DUNGEON_QUEST = 3,
    MONSTER_TYPE_RESOURCES_FB = 4,
    MONSTER_TYPE_LINGSHOUMUDI = 5,
    MONSTER_TYPE_LEVEL_FB = 6,
    MONSTER_TYPE_EXP_FB = 7,
    MONSTER_TYPE__PERSONAL_BOSS = 8,
    MONSTER_TYPE_SECRECT_FB = 9,
    MONSTER_TYPE_GOLD_BOSS = 10,
    MONSTER_TYPE_TREASURE_FB = 11,
    MONSTER_TYPE_ARENA = 12,
    MONSTER_TYPE_WORLD_BOSS = 13,
    MONSTER_TYPE_SECRECT_TEAM_FB = 14,
    MONSTER_TYPE_CROWN_BOSS = 15
};

class MonsterPoolMgr : public engine::Record {
public:
    static void Describe(engine::Type<MonsterPoolMgr>& type) {
        type.Methods<&MonsterPoolMgr::InitMonterPool>()
            .Constant("MAX_POOL_NUM", MAX_POOL_NUM)
            .Statics<&MonsterPoolMgr::MonstersOf>();
    }

    static constexpr int32_t MAX_POOL_NUM = 20;  // idle instances of each model

    // Fills the pools for the map that is being entered.
    void InitMonterPool();

    // Returns the monsters that a dungeon of this kind brings now, each once, in the order of its table.
    static std::vector<int32_t> MonstersOf(ESceneMonsterType dungeonType);
};

}  // namespace QEND
