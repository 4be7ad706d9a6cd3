// The sample world has every table and data file that the game reads, and they fit together.
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/BeautyWomanConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/GameDBMgr.h"
#include "config/GuildConfig.h"
#include "config/HeroConfig.h"
#include "config/JingJieConfig.h"
#include "config/MapConfig.h"
#include "config/RideConfig.h"
#include "config/ShopConfig.h"
#include "config/SkillConfig.h"
#include "config/StatueConfig.h"
#include "config/TaskConfig.h"
#include "res/PackedContent.h"
#include "server/WorldData.h"

namespace QEND {
namespace {

// Packs the scripts and data files of the sample content and reads them back through the game's
// own config classes and database. The constructor must fill the pack before the test touches a
// config. The test then follows ids from one table into the next: maps to their entities, skills
// and monsters to their display rows. The files' own world data, read straight from disk, says
// which maps hold monsters and which skills need a display.
class SampleTables : public PackedContent {
protected:
    SampleTables() {
        std::vector<Text> texts;
        for (const char* part : {"Lua/", "Lua/Config/", "Data/skill/", "Data/MapData/"}) {
            for (const std::string& name : engine::files::List(std::string("sample/content/") + part)) {
                std::string path = part + name;
                // A listed name can be a folder, such as Config inside Lua/, which has no text to
                // pack.
                if (engine::files::IsFile("sample/content/" + path))
                    texts.push_back({path, engine::files::ReadText("sample/content/" + path)});
            }
        }
        Pack(texts);
    }
};

TEST_F(SampleTables, AreCompleteAndFitTogether) {
    ConfigManager& config = ConfigManager::Instance();
    // Reading a property runs its getter, which makes that config load its tables. Whatever is
    // wrong in them is logged here and found by the last check.
    for (const auto& member : engine::TypeOf<ConfigManager>().Members()) {
        if (member->kind == engine::Member::Kind::Property) member->Read(static_cast<engine::Record*>(&config));
    }
    GameDBMgr& db = *CoreEntry::gGameDBMgr();
    for (const auto& [id, map] : config.Map().Maps()) {
        const auto& sets = db.GetEnityConfigInfo(id);
        ASSERT_TRUE(sets) << id;
        for (const auto& set : *sets) {
            // An entity with modelID 0 needs no model row; other ids must lead to one.
            for (const auto& entity : set->entityList)
                EXPECT_TRUE(entity->modelID == 0 || config.Common().GetModelConfig(entity->modelID)) << id;
        }
    }
    const sample::WorldData world = sample::WorldData::Read("sample/content");
    for (const sample::MapData& map : world.maps) {
        if (!engine::Contains(map.things, EnEntType_Monster, &sample::ThingData::kind)) continue;
        EXPECT_TRUE(engine::Contains(*db.GetEnityConfigInfo(map.start.map), ECT_MONSTER, &SceneEntitySet::type))
            << map.start.map << ": the automatic fight finds no monster from afar";
    }
    db.loadWayPoints(1001);
    EXPECT_TRUE(db.PlayerSpawnPoint());
    for (const auto& [id, skill] : world.skills) {
        // A skill with gains is found through its group. It needs neither a row from
        // GetSkillConfig nor a display, so the checks below are skipped for it.
        if (!skill.gains.empty()) {
            EXPECT_GT(config.Skill().GetSkillGroup(id), 0) << id;
            continue;
        }
        const ConfigRow& row = config.Skill().GetSkillConfig(id);
        ASSERT_TRUE(row) << id;
        EXPECT_TRUE(db.GetSkillClassDisplayDesc(row->Get<int32_t>("skillDisplayID"))) << id;
    }
    for (const auto& [id, monster] : config.Actor().MonsterConfig()) {
        EXPECT_TRUE(config.Common().GetModelConfig(monster->Get<int32_t>("modelId"))) << id;
        const ConfigRow& skill = config.Skill().GetSkillConfig(monster->Get<int32_t>("default_skill_id"));
        // ASSERT and not EXPECT, because the next lines read through this row.
        ASSERT_TRUE(skill) << id;
        EXPECT_TRUE(db.GetSkillClassDisplayDesc(skill->Get<int32_t>("skillDisplayID"))) << id;
        EXPECT_TRUE(config.Skill().GetEffectConfig(skill->Get<int32_t>("effect_1"))) << id;
    }
    // Stays last, since the reads above are what log the problems.
    EXPECT_THAT(Problems(), testing::IsEmpty());
}

}  // namespace
}  // namespace QEND
