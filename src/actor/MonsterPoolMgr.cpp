/*
 * Fills the object pools with the models and skills of the monsters that the entered map will
 * need. InitMonterPool reads the kind of dungeon from the map's row, MonstersOf turns that kind
 * into a list of monster ids, and each id then gets its pools. Which table, row and columns hold
 * the ids is data in DungeonTables, so a new kind of dungeon usually needs one more entry there.
 * The managers that know the current dungeon must have its id before this runs.
 */
#include "actor/MonsterPoolMgr.h"
#include "actor/IdList.h"
#include "actor/ObjectPoolManager.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "data/ActivityMgr.h"
#include "data/BossFuBenDataMgr.h"
#include "data/CrownData.h"
#include "data/DungeonMgr.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/PlayerData.h"
#include "data/ResLevelData.h"
#include "data/SecretDuplDataMgr.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

enum class Format : uint8_t {
    Ids,     // "1001,1002"
    Groups,  // "1001,5#1002,3": monsters with how many of them
};

// The table and the columns that list the monsters of a kind of dungeon.
struct DungeonTable {
    ESceneMonsterType type;
    const char* table;
    int32_t (*row)();  // null: every row
    std::vector<const char*> columns;
    Format format;
};

// The lambdas capture nothing, so they fit the plain function pointer in DungeonTable. They are
// called only when MonstersOf needs a row, which is why the table can be built once while the
// current ids go on changing.
const std::vector<DungeonTable>& DungeonTables() {
    auto questID = [] { return DungeonMgr::Instance().curFbId; };
    auto resourcesID = [] { return ResLevelData::Instance().mCurID; };
    auto routeID = [] { return LevelFuBenDataMgr::Instance().EnterId; };
    // The row of this dungeon is chosen by the player's level and not by the id of a dungeon.
    auto level = [] { return PlayerData::Instance().BaseAttr->Level(); };
    auto bossID = [] { return BossFuBenDataMgr::Instance().EnterId; };
    auto secretID = [] { return SecretDuplDataMgr::Instance().EnterID; };
    auto secretTeamID = [] { return SecretDuplDataMgr::Instance().EnterTeamID; };
    auto activityID = [] { return ActivityMgr::Instance().CurActiveId; };
    auto crownMapID = [] { return CrownData::Instance().CurCrownMapID(); };
    // Monsters and boss alternate wave by wave, and MonstersOf keeps this order in its result.
    static const std::vector<const char*> waveColumns = {
        "water_monster1", "water_boss1",    "water_monster2", "water_boss2",    "water_monster3",
        "water_boss3",    "water_monster4", "water_boss4",    "water_monster5", "water_boss5"};
    static const std::vector<const char*> rankColumns = {"normolMonsterIDList", "eliteMonsterIDList", "bossIDList"};
    // MONSTER_TYPE_NONE, MONSTER_TYPE_COMMON and MONSTER_TYPE_ARENA have no entry, so MonstersOf
    // gives an empty list for them.
    static const std::vector<DungeonTable> tables = {
        {MONSTER_TYPE_HUANLINGXIANYU, "t_hunlingxianyu", nullptr, {"monster"}, Format::Groups},
        {MONSTER_TYPE_DUNGEON_QUEST, "t_dungeon_quest", questID, {"monster"}, Format::Groups},
        {MONSTER_TYPE_RESOURCES_FB, "t_zhiyuanfb", resourcesID, {"monster", "boss"}, Format::Groups},
        {MONSTER_TYPE_LINGSHOUMUDI, "t_lingshoumudi", nullptr, {"monster"}, Format::Groups},
        {MONSTER_TYPE_LEVEL_FB, "t_zhuzairoad", routeID, {"monster", "boss"}, Format::Groups},
        {MONSTER_TYPE_EXP_FB, "t_liushuifuben", level, waveColumns, Format::Groups},
        {MONSTER_TYPE__PERSONAL_BOSS, "t_personalboss", bossID, {"boosId"}, Format::Ids},
        {MONSTER_TYPE_SECRECT_FB, "t_secretAreaDupl", secretID, rankColumns, Format::Ids},
        {MONSTER_TYPE_GOLD_BOSS, "t_fieldboss", activityID, {"bossId"}, Format::Ids},
        {MONSTER_TYPE_TREASURE_FB, "t_treasureDulp", secretID, {"bossId"}, Format::Ids},
        {MONSTER_TYPE_WORLD_BOSS, "t_worldboss", activityID, {"monster"}, Format::Ids},
        {MONSTER_TYPE_SECRECT_TEAM_FB, "t_secretAreaTeamDupl", secretTeamID, rankColumns, Format::Ids},
        {MONSTER_TYPE_CROWN_BOSS, "t_crownboss", crownMapID, {"bossId"}, Format::Ids},
    };
    return tables;
}

// Some tables hold a single id as a number.
std::string ListText(const ConfigRow& row, const char* column) {
    // The value is read without a fixed type, so that the number 1001 and the text "1001" both end
    // as the same text. A missing value becomes an empty text, which yields no ids.
    auto value = row->Get<engine::Value>(column);
    return value.IsNone() ? std::string() : value.ToText();
}

}  // namespace

std::vector<int32_t> MonsterPoolMgr::MonstersOf(ESceneMonsterType dungeonType) {
    std::vector<int32_t> monsters;
    const DungeonTable* dungeon = engine::Find(DungeonTables(), dungeonType, &DungeonTable::type);
    if (!dungeon) return monsters;

    // Adds the ids of one row to the result; it serves the single row and the whole table alike.
    auto read = [&](const ConfigRow& row) {
        for (const char* column : dungeon->columns) {
            std::vector<int32_t> ids;
            std::string text = ListText(row, column);
            if (dungeon->format == Format::Ids) {
                ids = ParseIds(text);
            } else {
                for (std::string_view group : engine::Split(text, '#')) {
                    // Keeps the id and drops the count: "1001,5#1002,3" is split into "1001,5" and
                    // "1002,3" and gives 1001 and 1002. A group without a comma is taken whole,
                    // and one without an id is passed over.
                    if (auto id = ParseIds(group.substr(0, group.find(','))); !id.empty()) ids.push_back(id.front());
                }
            }
            for (int32_t id : ids) {
                // An id that stands in several columns or rows is kept once, at its first place.
                // The search is linear, which suits lists as short as these.
                if (!engine::Contains(monsters, id)) monsters.push_back(id);
            }
        }
    };
    // With a row function only the current row counts, and if the table doesn't have it the result
    // stays empty. Without one, all rows are read.
    if (dungeon->row) {
        if (auto row = RawLuaConfig::Instance().GetRowData(dungeon->table, dungeon->row())) read(row);
    } else if (const ConfigRows* rows = RawLuaConfig::Instance().LoadConfig(dungeon->table)) {
        for (const auto& [id, row] : *rows) read(row);
    }
    return monsters;
}

void MonsterPoolMgr::InitMonterPool() {
    const ConfigRow& map = ConfigManager::Instance().Map().GetMapConfig(CurrentMap::Instance().EnterMapId);
    int32_t mapType = Column<int32_t>(map, "type");
    // Other types of maps get no pools; they leave before the list of monsters is worked out.
    if (mapType != SCENE_TYPE_WORLD && mapType != SCENE_TYPE_INSTANCE) return;
    auto pools = CoreEntry::gObjPoolMgr();
    for (int32_t id : MonstersOf(static_cast<ESceneMonsterType>(map->Get<int32_t>("monsterType")))) {
        const ConfigRow& monster = ConfigManager::Instance().Actor().GetMonsterConfig(id);
        // An id in a dungeon's table may have no monster row; it is skipped and the rest still get
        // their pools.
        if (!monster) continue;
        // Each monster is guarded on its own, so one that fails is logged and doesn't keep the
        // following ones from being prepared. If the first call fails, the skills of that monster
        // are left out too.
        engine::RunAndLogFailure("pool of a monster", [&] {
            pools->PushToPool(monster->Get<int32_t>("modelId"), MAX_POOL_NUM);
            pools->initMonsterSkillPool(id);
        });
    }
}

}  // namespace QEND
