// The tables of the scripts as the game reads them: rows, constants, and what is worked out from several tables.
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "config/ShopConfig.h"
#include "config/SkillConfig.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "engine/text/Text.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Optional;

// Defines the game's tables as a short Lua script and reads them through the config classes.
// DefineTables must come before the first access to a config, because a config picks up its tables
// when it is first asked for. RunScript changes the Lua state afterwards, which shows what is read
// live and what was settled at loading. Most lookups are given hits, misses and competing rows, to
// fix which row wins and which value stands for "not found".
class Tables : public PackedContent {
protected:
    // Scripts in the tests reach the configs by name through Native.QEND, for which the types have
    // to be added first.
    Tables() { AddConfigTypes(runtime.Types()); }
    void DefineTables(const std::string& script) { Pack({{"Lua/main.lua", script}}); }
    static void RunScript(const std::string& script) { CoreEntry::gLuaMgr()->DoString(script); }

    // Taken before the tables exist. That works because the manager loads nothing by itself;
    // Actor(), Consts() and the others do so on first use.
    ConfigManager& config = ConfigManager::Instance();
};

TEST_F(Tables, RowsAreLiveAndReadOnce) {
    // Two of the six entries are rows. A text key, a key of 2.5 and a value that is no table don't
    // count. The key 1 << 32 | 7 would turn into 7 if it were cut to 32 bits, and the ghost would
    // take the place of the wolf.
    DefineTables(
        "t_monster = {[7] = {name = 'wolf', level = 3}, [9] = {name = 'bear'}, note = {}, [2.5] = {}, [8] = 'text', "
        "[1 << 32 | 7] = {name = 'ghost'}}");
    ActorConfig& actors = config.Actor();
    EXPECT_EQ(&config.Actor(), &actors);
    EXPECT_EQ(actors.MonsterConfig().size(), 2u);
    ConfigRow wolf = actors.GetMonsterConfig(7);
    // The set of rows is fixed at loading, while the rows are the Lua tables themselves. So the
    // new level 4 is seen through the old handle, row 10 is not found, and row 9 lives on after
    // the script has let go of it.
    RunScript("t_monster[7].level = 4; t_monster[10] = {}; t_monster[9] = nil");
    EXPECT_EQ(wolf->Get<int32_t>("level"), 4);
    EXPECT_FALSE(actors.GetMonsterConfig(10));
    EXPECT_EQ(actors.GetMonsterConfig(9)->Get<std::string>("name"), "bear");
    // t_npc is not defined: the lookup gives an empty row, and the log names the table.
    EXPECT_FALSE(actors.GetNPCConfig(7));
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("t_npc")));
    // Lua compares tables by identity, so this holds just when the script gets the very same table
    // and no copy.
    RunScript("assert(Native.QEND.ConfigManager.Instance.Actor:GetMonsterConfig(7) == t_monster[7])");
}

TEST_F(Tables, FindConstantsByIdAndName) {
    DefineTables(
        "t_consts = {[3] = {fval = 1.5, param = 'a,b'}, [4] = {name = 'far', val1 = 20}, [5] = {name = 'far'}, "
        "[6] = {name = 6}, [7] = {name = 'near', val1 = 2}}");
    ConstsConfig& consts = config.Consts();
    // The name "far" comes twice and the second is reported. The name 6 is refused, though Lua
    // itself would turn the number into a string. Row 3 has no name and is fine without one.
    EXPECT_THAT(Problems(), ElementsAre("E Config:t_consts: repeated name:far", HasSubstr("name: expected string")));
    EXPECT_EQ(consts.GetLuaTable("far"), consts.GetLuaTable(4));
    EXPECT_EQ(consts.GetValue<float>(3, "fval"), 1.5f);
    EXPECT_EQ(consts.GetValue<std::string>(3, "param"), "a,b");
    EXPECT_EQ(consts.GetValue<int32_t>("near", "val1"), 2);
    // An unknown id or name gives the zero value of the type asked for, 0 or an empty string.
    EXPECT_EQ(consts.GetValue<float>(99, "fval"), 0);
    EXPECT_EQ(consts.GetValue<std::string>("none", "param"), "");
    RunScript(
        "local consts = Native.QEND.ConfigManager.Instance.Consts "
        "assert(consts:GetValue(3, 'fval') == 1.5 and consts:GetValue('far', 'val1') == 20)");
}

TEST_F(Tables, RawTablesAreFoundByName) {
    DefineTables("");
    RawLuaConfig& raw = RawLuaConfig::Instance();
    // A failed lookup is not remembered: the table defined in the next line is found. A successful
    // one is, so row 5 can still be read after the script has set t_title to nil.
    EXPECT_EQ(raw.LoadConfig("t_title"), nullptr);
    RunScript("t_title = {[5] = {icon = 'crown'}}");
    EXPECT_EQ(raw.GetRowData("t_title", 5)->Get<std::string>("icon"), "crown");
    EXPECT_FALSE(raw.GetRowData("t_title", 6));
    RunScript("t_title = nil");
    EXPECT_TRUE(raw.GetRowData("t_title", 5));
}

TEST_F(Tables, FindNamesOfActorsAndMaps) {
    // A world boss leads to a monster; boss 2 points to monster 5, which has no row. In the magic
    // garden the type picks the table: type 1 looks in t_monster, type 2 in t_collection, so the
    // same id 1 gives "wolf" or "flower".
    DefineTables(R"(
        t_monster = {[1] = {name = 'wolf'}}
        t_collection = {[1] = {name = 'flower'}}
        t_worldboss = {[1] = {monster = 1}, [2] = {monster = 5}}
        t_magicgarden = {[1] = {type = 1, id = 1}, [2] = {type = 2, id = 1}, [3] = {type = 2, id = 9}}
        t_map = {[30] = {name = 'field'}, [20] = {name = 'field'}, [10] = {}}
    )");
    EXPECT_EQ(config.Actor().GetWorldBossName(1), "wolf");
    EXPECT_EQ(config.Actor().GetWorldBossName(2), "");
    EXPECT_EQ(config.Actor().GetWorldBossName(3), "");
    EXPECT_EQ(config.Actor().GetMagicGardenName(1), "wolf");
    EXPECT_EQ(config.Actor().GetMagicGardenName(2), "flower");
    EXPECT_EQ(config.Actor().GetMagicGardenName(3), "");
    EXPECT_EQ(config.Actor().GetMagicGardenName(4), "");
    EXPECT_EQ(config.Map().GetMapName(30), "field");
    EXPECT_EQ(config.Map().GetMapName(10), "");
    // Map 30 is written first, but rows go by id, so 20 comes before it.
    EXPECT_EQ(config.Map().GetMapID("field"), 20) << "the first of two in the table's order";
    // Map 10 has no name, yet an empty name must not find it.
    EXPECT_EQ(config.Map().GetMapID(""), 0);
    RunScript("t_map[30].name = 'Feld'");  // as after a change of the language
    // The name is looked up in the rows as they are now, not in an index made at loading.
    EXPECT_EQ(config.Map().GetMapID("Feld"), 30);
}

TEST_F(Tables, FindSkillsOfEachProfession) {
    DefineTables(R"(
        t_skill = {[1] = {group_id = 11}, [2] = {group_id = 0}, [3] = {}}
        t_passiveskill = {[1] = {group_id = 21}, [2] = {group_id = 22}, [4] = {group_id = 24}}
        ConfigData = {SkillConfig = {
            NormalAttack = {{{id = 101}, {id = 102}}, {}, {{id = 301}}},
            SkillList = {{{group_id = 11}}},
        }}
    )");
    SkillConfig& skills = config.Skill();
    // The group in t_skill goes first, so skill 1 gives 11 and not 21. Where it is 0 or not given,
    // t_passiveskill is asked: skill 2 gives 22 and skill 4, which is just there, 24. Skills 3 and
    // 5 end with 0.
    const std::pair<int32_t, int32_t> groups[] = {{1, 11}, {2, 22}, {3, 0}, {4, 24}, {5, 0}};
    for (auto [skill, group] : groups) EXPECT_EQ(skills.GetSkillGroup(skill), group) << skill;
    EXPECT_THAT(skills.GetNormalAttack(1), Optional(ElementsAre(101, 102)));
    // Profession 2 has an entry with nothing in it and gives an empty list; a profession without
    // an entry, such as 0, gives no list. Callers can tell the two apart.
    EXPECT_THAT(skills.GetNormalAttack(2), Optional(IsEmpty()));
    EXPECT_THAT(skills.GetNormalAttack(3), Optional(ElementsAre(301)));
    EXPECT_EQ(skills.GetNormalAttack(0), std::nullopt);
    EXPECT_THAT(skills.GetSkillList(1), Optional(ElementsAre(11)));
    EXPECT_EQ(skills.GetSkillList(3), std::nullopt);
}

TEST_F(Tables, FindModelsOfClothesAndMounts) {
    DefineTables(R"(
        t_newwingskin = {[1] = {modelID = 51}}
        t_newwing = {[1001] = {modelID = 61}, [1005] = {modelID = 65}}
        t_item = {[8] = {link_param = 1005}}
        t_fashions = {[4] = {vmesh3 = 43, vmesh3_light2 = 432}}
        t_equipstarup = {[1] = {fashions_effectlv = 0}, [12] = {fashions_effectlv = 2}}
        t_horse = {[1] = {name = 'mare', model3 = 71, modelui3 = 72}}
        t_horseskn = {[1] = {name = 'wrong'}, [2] = {name = 'stag', model3 = 73}}
        ConfigData = {
            ItemConfig = {BagInitSize = 30, StorageInitSize = 20},
            NpcConfig = {Model = {[71] = {skl = 'ride/mare'}, [72] = {skl = 'ride/mare_ui'}}},
            ConstsConfig = {NameToValue = {mountDistance = {val1 = 15}}},
        }
    )");
    // Mount models depend on the player's profession: with 3, the columns model3 and modelui3 are
    // read, so this comes before the mounts are asked for.
    PlayerData::Instance().BaseAttr->SetProf(3);
    BagItemConfig& items = config.BagItem();
    EXPECT_EQ(items.m_BagInitSize, 30);
    EXPECT_EQ(items.m_DepotInitSize, 20);
    // Wing 1 is in both tables, and t_newwingskin wins with 51 over the 61 of row 1001. Wing 5 is
    // just in t_newwing, under 1000 + 5 = 1005.
    EXPECT_EQ(items.GetWingModelID(1), 51);
    EXPECT_EQ(items.GetWingModelID(5), 65);
    EXPECT_EQ(items.GetWingModelID(6), 0);
    EXPECT_EQ(items.GetWingIdFromItem(8), 1005);
    // The column is put together from profession and star level. Level 12 has effect level 2, so
    // vmesh3_light2 gives 432. Level 1 has effect level 0, and level 99 has no row; both fall back
    // to vmesh3 with 43.
    EXPECT_EQ(items.GetFashionModelID(4, 3, 12), 432);
    EXPECT_EQ(items.GetFashionModelID(4, 3, 1), 43);
    EXPECT_EQ(items.GetFashionModelID(4, 3, 99), 43);
    EXPECT_EQ(items.GetFashionModelID(5, 3, 12), 0);
    // Colors end at quality 7 and frames at 8. Beyond that, a color is white and a frame is that
    // of quality 0.
    for (int32_t unknown : {-1, 8, 100}) EXPECT_EQ(items.GetQualityColor(unknown), "FFFFFF");
    EXPECT_EQ(items.GetQualityColor(7), "FF0000");
    EXPECT_EQ(items.GetQualityFrame(8), "CommonFZ:ImgBg_kuang_Platomu");
    EXPECT_EQ(items.GetQualityFrame(9), items.GetQualityFrame(0));

    RideConfig& rides = config.Ride();
    EXPECT_EQ(rides.AutoMountDistance(), 15);
    // Mount 1 is in both tables and t_horse wins, so the row named "wrong" is not used. Mount 2 is
    // found in t_horseskn.
    EXPECT_EQ(rides.GetModelID(1), 71);
    EXPECT_EQ(rides.GetModelID(2), 73);
    EXPECT_EQ(rides.GetModelID(3), 0);
    EXPECT_EQ(rides.GetRideName(2), "stag");
    // The skin takes two steps, from the mount to a model id and from there to the model's skl.
    // The flag picks modelui3, here 72, in place of model3, here 71.
    EXPECT_EQ(rides.GetRideSkin(1, false), "ride/mare");
    EXPECT_EQ(rides.GetRideSkin(1, true), "ride/mare_ui");
    EXPECT_EQ(rides.GetRideSkin(2, false), "") << "its model has no row";
}

TEST_F(Tables, ItemLookupFindsFirstShopEntry) {
    DefineTables("t_shop = {[3] = {id = 3, itemId = 50}, [2] = {id = 2, itemId = 50}, [4] = {id = 4, itemId = 51}}");
    // Entries 2 and 3 both sell item 50. The lower id wins, although 3 is written first.
    EXPECT_EQ(config.Shop().GetShopIDFromItem(50), 2);
    EXPECT_EQ(config.Shop().GetShopIDFromItem(51), 4);
    EXPECT_EQ(config.Shop().GetShopIDFromItem(52), 0);
}

TEST_F(Tables, InvalidEntriesAreReportedAndSkipped) {
    // Each wrong value sits next to good ones, and a good one follows 'x' and 'y', to show that
    // reading goes on after an error. A defaultOpen of 1 is refused, because it has to be true or
    // false.
    DefineTables(R"(
        t_skill = 'none'
        t_npc = {[1] = {}, [2] = 5}
        ConfigData = {
            CommonConfig = {FuncOrder = {3, 'x', 2, 'z'}, FuncOpen = {[1] = {defaultOpen = 1}, [2] = {defaultOpen = true}}},
            SkillConfig = {NormalAttack = {{{id = 101}, 'y', {id = 102}, 'z'}, 5}},
        }
    )");
    CommonConfig& common = config.Common();
    EXPECT_THAT(common.FuncOpenOrder(), ElementsAre(3, 2));
    EXPECT_TRUE(common.IsDefaultOpen(2));
    EXPECT_EQ(config.Actor().NPCConfig().size(), 1u);
    EXPECT_THAT(config.Skill().GetNormalAttack(1), Optional(ElementsAre(101, 102)));
    EXPECT_FALSE(config.Skill().GetSkillConfig(1));
    // Read after the lookups, because a config reports its problems when it is first used.
    std::string problems = engine::Join(Problems(), "\n");
    for (const char* place : {"FuncOrder[2]", "FuncOrder[4]", "FuncOpen[1]: defaultOpen", "t_npc[2]", "NormalAttack[2]",
                              "NormalAttack[4]", "t_skill"})
        EXPECT_THAT(problems, HasSubstr(place));
}

TEST_F(Tables, FunctionsOpenByDefaultOrByLevel) {
    DefineTables(R"(
        ConfigData = {
            CommonConfig = {
                FuncOrder = {3, 1, 2},
                FuncOpen = {[1] = {defaultOpen = true}, [2] = {defaultOpen = false, open_level = 5}},
                LevelFuncOpen = {[2] = {open_type = 2, open_level = 1}, [3] = {open_type = 1, open_level = 30}},
            },
            ChatConfig = {Emoji = {[1] = ':)', [2] = 5}},
            ActivityConfig = {Activity = {[1] = {name = 'race'}}},
        }
    )");
    CommonConfig& common = config.Common();
    EXPECT_THAT(common.FuncOpenOrder(), ElementsAre(3, 1, 2));
    EXPECT_TRUE(common.IsDefaultOpen(1));
    EXPECT_FALSE(common.IsDefaultOpen(2));
    for (int32_t level : {29, 30}) {
        PlayerData::Instance().BaseAttr->SetLevel(level);
        EXPECT_EQ(common.IsLevelOpen(3), level == 30);
        // Function 2 asks for just level 1 in LevelFuncOpen, but its open_type is 2; the level
        // counts for type 1.
        EXPECT_FALSE(common.IsLevelOpen(2)) << "opened by other means";
        // Function 1 is open by default and has no row in LevelFuncOpen, so the check by level
        // alone denies it.
        EXPECT_FALSE(common.IsLevelOpen(1));
    }
    // Function 2 has a level in both tables, and FuncOpen wins with 5 over 1. Function 3 is just
    // in LevelFuncOpen.
    EXPECT_EQ(common.GetLevelOpen(2)->Get<int32_t>("open_level"), 5);
    EXPECT_EQ(common.GetLevelOpen(3)->Get<int32_t>("open_level"), 30);
    EXPECT_EQ(common.GetEmoji(1), ":)");
    // Emoji 2 is a number, not text, and counts as not there.
    EXPECT_EQ(common.GetEmoji(2), std::nullopt);
    EXPECT_EQ(common.GetActivityName(1), "race");
    EXPECT_EQ(common.GetActivityName(2), "");
}

}  // namespace
}  // namespace QEND
